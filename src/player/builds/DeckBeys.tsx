/*
 * Lists the combos of a deck as numbered rows, each with thumbnails and the names of its parts. A
 * bey has no id, so its position is its key, and the number comes from a counter in the style
 * sheet.
 */
import type { DeckCombo } from '../../engine/model/event';
import { comboText } from '../../gear/comboSlots';
import { ComboThumbs } from '../../gear/ComboThumbs';
import type { PartsIndex } from '../../gear/partsIndex';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';

/**
 * The padding on the left of a row is the room in which its absolutely placed number stands;
 * without it the number would cover the first thumbnail.
 */
const SHEET = `
.kvt-beys { display: grid; gap: 6px; margin: 0; padding: 0; list-style: none; counter-reset: bey; }
.kvt-beys li {
  display: flex; flex-wrap: wrap; align-items: center; gap: 4px 10px; padding-left: 22px; position: relative; min-width: 0;
  color: var(--text-2); font-size: var(--text-sm); line-height: 1.4; overflow-wrap: anywhere; counter-increment: bey;
}
.kvt-beys li::before {
  content: counter(bey) '.'; position: absolute; left: 0; color: var(--text-quiet); font-variant-numeric: tabular-nums;
}
.kvt-beys li > span:last-child { flex: 1 1 140px; min-width: 0; }
`;

/**
 * size goes on to ComboThumbs as it is, undefined included.
 */
type DeckBeysProps = { combos: readonly DeckCombo[]; idx: PartsIndex; size?: number };

/** What a deck is made of, bey by bey. */
export function DeckBeys({ combos, idx, size }: DeckBeysProps) {
  injectStyleOnce('kvt-beys-style', SHEET);
  return (
    <ol className="kvt-beys">
      {combos.map((combo, bey) => (
        <li key={bey}>
          <ComboThumbs idx={idx} combo={combo} size={size} />
          <span>{comboText(combo) || '—'}</span>
        </li>
      ))}
    </ol>
  );
}
