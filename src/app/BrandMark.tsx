/*
 * Draws the logo with the name in spaced capitals beneath it, and brings its own style sheet along
 * when it renders.
 */
import { injectStyleOnce } from '../kit/style/injectStyleOnce';

/**
 * The name's right margin of -0.32em takes back the 0.32em of tracking after its last letter, so
 * the two values have to change together. The light is fixed to the viewport, so it stays put when
 * the mark scrolls.
 */
const SHEET = `
.kvt-brand { display: inline-flex; flex-direction: column; align-items: center; gap: var(--space-3); }
.kvt-brand img { filter: drop-shadow(0 6px 28px rgb(245 181 36 / 28%)); }
/* The last letter's tracking would push the name off centre. */
.kvt-brand__name {
  margin-right: -0.32em; color: var(--accent-text); font-family: var(--font-display); font-size: var(--text-md);
  font-weight: var(--weight-bold); line-height: 1.4; letter-spacing: 0.32em; text-transform: uppercase;
}
/* A light from above, behind everything. */
.kvt-brand::before {
  content: ''; position: fixed; z-index: -1; inset: 0; pointer-events: none;
  background: radial-gradient(70rem 38rem at 50% -14rem, rgb(76 127 196 / 20%), transparent 72%);
}
`;

/** The mark with the product's name under it, above the first screen of every face. */
export function BrandMark({ size }: { size: number }) {
  injectStyleOnce('kvt-brand-style', SHEET);
  return (
    <span className="kvt-brand">
      <img src="/korvanta-mark.png" alt="Korvanta" width={size} height={size} />
      <span className="kvt-brand__name">Korvanta</span>
    </span>
  );
}
