/*
 * Draws a minus button, a percentage and a plus button for a zoom that the caller owns. Nothing is
 * stored here: a press calls one of the callbacks, and the new figure shows once the caller
 * renders again with another zoom.
 */
import { injectStyleOnce } from '../style/injectStyleOnce';

/**
 * On a touch screen the ::after box widens each button's 26 × 24 px by 9 px at the sides and 10 px
 * above and below, which gives a finger 44 × 44 px.
 */
const SHEET = `
.bx-zoom {
  display: inline-flex; align-items: center; gap: 2px; min-width: 0; margin: 0; padding: 3px;
  border: 1px solid var(--line-strong); border-radius: var(--radius-pill); background: var(--surface-card);
}
.bx-zoom button {
  position: relative; width: 26px; height: 24px; padding: 0; cursor: pointer; border: 0; border-radius: var(--radius-pill);
  background: transparent; color: var(--text-1); font: var(--weight-semibold) 16px/1 var(--font-sans);
}
@media (hover: hover) { .bx-zoom button:hover:not(:disabled) { background: var(--ink-500); } }
.bx-zoom button:disabled { color: var(--text-quiet); cursor: not-allowed; }
.bx-zoom-pct {
  min-width: 40px; color: var(--text-quiet); cursor: pointer; text-align: center; user-select: none;
  font-family: var(--font-mono); font-size: 11px; font-variant-numeric: tabular-nums;
}
@media (pointer: coarse) { .bx-zoom button::after { content: ''; position: absolute; inset: -10px -9px; } }
`;

/**
 * zoom is a factor: 0.666 is shown as 67%. Minus is disabled from 0.35 down and plus from 1.4 up,
 * but the value itself is not clamped here.
 */
type ZoomControlProps = { zoom: number; onDec: () => void; onInc: () => void; onReset: () => void };

export function ZoomControl({ zoom, onDec, onInc, onReset }: ZoomControlProps) {
  injectStyleOnce('bx-zoom-style', SHEET);
  return (
    <fieldset className="bx-zoom" aria-label="Zoom the bracket">
      <button type="button" aria-label="Zoom out" onClick={onDec} disabled={zoom <= 0.35}>
        −
      </button>
      {/* A short cut for the mouse: the keyboard reaches the same zoom with the two buttons. */}
      {/* oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions */}
      <span className="bx-zoom-pct" title="Reset zoom" onClick={onReset}>
        {Math.round(zoom * 100)}%
      </span>
      <button type="button" aria-label="Zoom in" onClick={onInc} disabled={zoom >= 1.4}>
        +
      </button>
    </fieldset>
  );
}
