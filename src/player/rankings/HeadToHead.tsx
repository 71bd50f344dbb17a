/*
 * Draws one line with two names, their wins in the middle and an optional note below the score.
 * The style sheet is put in place by the component itself, so a caller needs no setup.
 */
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';

const SHEET = `
.kvt-versus { display: grid; grid-template-columns: minmax(0, 1fr) auto minmax(0, 1fr); align-items: center; gap: var(--space-3); min-height: 52px; }
.kvt-versus + .kvt-versus { border-top: 1px solid var(--line); }
.kvt-versus > :first-child { text-align: right; }
.kvt-versus > span { overflow-wrap: anywhere; font-weight: 600; line-height: 1.3; }
.kvt-versus > div { text-align: center; font-family: var(--font-mono); font-weight: 600; }
.kvt-versus small { display: block; color: var(--text-quiet); font-family: var(--font-sans); font-size: 11px; font-weight: 500; }
`;

type Side = { name: string; wins: number; color?: string };

/** Two names with the wins of each between them; without colours of their own, the one ahead is brighter. */
export function HeadToHead({ a, b, note }: { a: Side; b: Side; note?: string }) {
  injectStyleOnce('kvt-versus-style', SHEET);
  // A side's own color always wins. Without one, 3–1 makes the first name bright and the second
  // quiet, and a draw such as 2–2 leaves both quiet, since neither has more wins.
  const colorOf = (side: Side, other: Side) =>
    side.color ?? (side.wins > other.wins ? 'var(--text-1)' : 'var(--text-quiet)');
  return (
    <div className="kvt-versus">
      <span style={{ color: colorOf(a, b) }}>{a.name}</span>
      <div>
        {a.wins}–{b.wins}
        {note && <small>{note}</small>}
      </div>
      <span style={{ color: colorOf(b, a) }}>{b.name}</span>
    </div>
  );
}
