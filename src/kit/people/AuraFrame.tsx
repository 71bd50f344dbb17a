/*
 * Lays a glowing layer over a row of content. The level picks blur, strength and pace from a
 * table, the colour picks the channels, and both reach one shared sheet as custom properties on
 * the glow layer.
 */
import type { CSSProperties, ReactNode } from 'react';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';
import { auraPalette, GOLD_AURA, isSpectrumAura } from './auraPalette';
import { SPECTRUM_HUES } from './spectrumRing';

/**
 * The pulse names only its 50% step, so it starts and ends at the element's own shadow, which is
 * also what remains when the animation is off. The glow lies above the row, and pointer-events:
 * none lets clicks through to it.
 */
const SHEET = `
.bx-fw { position: relative; border-radius: var(--bx-fw-r, 8px); }
.bx-fw__row { position: relative; z-index: 1; border-radius: inherit; }
.bx-fw__aura {
  position: absolute; inset: 0; z-index: 2; border-radius: inherit; pointer-events: none;
  box-shadow: inset 0 0 var(--i1) var(--c1), 0 0 var(--o1) var(--oc1);
  animation: bx-fw-aura var(--dur, 2.4s) ease-in-out infinite;
}
.bx-fw__aura--spectrum { animation: bx-fw-spectrum var(--dur, 4s) linear infinite; }
@keyframes bx-fw-aura { 50% { box-shadow: inset 0 0 var(--i2) var(--c2), 0 0 var(--o2) var(--oc2); } }
@keyframes bx-fw-spectrum {
${SPECTRUM_HUES.map(([at, rgb]) => `  ${at} { box-shadow: inset 0 0 var(--i1) rgba(${rgb}, 0.3), 0 0 var(--o1) rgba(${rgb}, 0.26); }`).join('\n')}
}
/* Shadows that never rest make phones lag. */
@media (max-width: 640px), (prefers-reduced-motion: reduce) { .bx-fw__aura { animation: none; } }
`;

/** The glow of levels 1 to 5: inner and outer blur in px and alpha at rest and at the peak, and the seconds of a pulse. */
export const AURA_FRAME_LEVELS = [
  { i1: 7, i2: 11, o1: 3, o2: 6, a1: 0.14, a2: 0.22, dur: 2.7 },
  { i1: 10, i2: 15, o1: 5, o2: 9, a1: 0.2, a2: 0.3, dur: 2.3 },
  { i1: 13, i2: 19, o1: 7, o2: 13, a1: 0.26, a2: 0.4, dur: 1.9 },
  { i1: 16, i2: 24, o1: 9, o2: 18, a1: 0.32, a2: 0.5, dur: 1.6 },
  { i1: 21, i2: 31, o1: 12, o2: 24, a1: 0.4, a2: 0.62, dur: 1.3 },
] as const;

type AuraFrameProps = { level: number; color?: string | null; radius?: number; children: ReactNode };

/** A glow around a whole row, from level 1 to 5; level 0 is the bare row. */
export function AuraFrame({ level, color = 'gold', radius = 8, children }: AuraFrameProps) {
  // Level 2.5 rounds to 3 and reads index 2, and 7 is capped to index 4. A level of 0.4 rounds to
  // 0 and reads index -1, which gives undefined and so the bare row.
  const look = AURA_FRAME_LEVELS[Math.min(5, Math.round(level)) - 1];
  // The bare row has no wrapper, so going between level 0 and 1 mounts the children anew and their
  // state is lost.
  if (!look) return <>{children}</>;

  injectStyleOnce('bx-fw-style', SHEET);
  // The default covers undefined only; null gets its gold here.
  const { rgb, hot } = auraPalette(color) ?? GOLD_AURA;
  // The outer glow has 85% of the inner alpha: at level 1, 0.14 becomes 0.119, written as 0.12.
  const glow = {
    '--c1': `rgba(${rgb}, ${look.a1})`,
    '--c2': `rgba(${hot}, ${look.a2})`,
    '--oc1': `rgba(${rgb}, ${(look.a1 * 0.85).toFixed(2)})`,
    '--oc2': `rgba(${hot}, ${(look.a2 * 0.85).toFixed(2)})`,
    '--i1': `${look.i1}px`,
    '--i2': `${look.i2}px`,
    '--o1': `${look.o1}px`,
    '--o2': `${look.o2}px`,
    '--dur': `${look.dur}s`,
  } as CSSProperties;
  return (
    <div className="bx-fw" style={{ '--bx-fw-r': `${radius}px` } as CSSProperties}>
      <div className="bx-fw__row">{children}</div>
      <div className={classNames('bx-fw__aura', isSpectrumAura(color) && 'bx-fw__aura--spectrum')} style={glow} />
    </div>
  );
}
