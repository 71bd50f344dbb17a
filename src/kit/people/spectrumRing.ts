import { injectStyleOnce } from '../style/injectStyleOnce';

/** The five hues of the rainbow aura and where in its cycle they stand. */
export const SPECTRUM_HUES = [
  ['0%, 100%', '255, 60, 60'],
  ['20%', '255, 180, 40'],
  ['40%', '70, 220, 90'],
  ['60%', '40, 200, 235'],
  ['80%', '160, 90, 255'],
] as const;

const SHEET = `
.bx-aura-spectrum { animation: bx-spectrum-ring 4.5s linear infinite; }
@keyframes bx-spectrum-ring {
${SPECTRUM_HUES.map(([at, rgb]) => `  ${at} { box-shadow: 0 0 0 3px rgb(${rgb}), 0 0 20px 2px rgba(${rgb}, 0.5); }`).join('\n')}
}
/* Shadows that never rest make phones lag. */
@media (max-width: 640px), (prefers-reduced-motion: reduce) {
  .bx-aura-spectrum { animation: none; box-shadow: 0 0 0 3px #8a5cff; }
}
`;

/** For every avatar that may carry the rainbow aura: its class is bx-aura-spectrum. */
export function injectSpectrumRingStyle(): void {
  injectStyleOnce('bx-spectrum-ring-style', SHEET);
}
