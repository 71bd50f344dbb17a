/*
 * Shows a player's saved decks as one group of radio buttons and blocks a deck that repeats a part
 * within itself. For each deck the clashes are found first; their part keys become a set that
 * disables the radio, marks the card and, handed down to the combo lines, underlines the repeated
 * parts. The choice isn't held here: the parent passes in the chosen id and hears of a press
 * through the callback. While the decks are unread, or when there are none, a note or the read's
 * trouble takes the place of the list.
 */
import { useId } from 'react';
import type { Deck } from '../../backend/players/playerDecks';
import type { DeckCombo } from '../../engine/model/event';
import { comboSlots, slotValue } from '../../gear/comboSlots';
import { deckPartErrors, summarizeDeckClashes } from '../../gear/findDeckPartClashes';
import { canonicalPart, type PartsIndex } from '../../gear/partsIndex';
import type { Read } from '../../kit/hooks/useRead';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { classNames } from '../../kit/style/classNames';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';

const SHEET = `
.kvt-deckpick { display: grid; gap: var(--space-2); min-width: 0; margin: 0; padding: 0; border: 0; }
.kvt-deckpick__deck {
  display: grid; grid-template-columns: 20px minmax(0, 1fr); gap: 2px 10px; padding: 12px; cursor: pointer;
  border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--surface-card); line-height: 1.45;
}
.kvt-deckpick__deck--here { border-color: var(--accent); }
.kvt-deckpick__deck--clash { border-color: var(--loss); cursor: not-allowed; }
.kvt-deckpick__deck input { width: 20px; height: 20px; margin: 0; }
.kvt-deckpick__deck strong { overflow-wrap: anywhere; }
.kvt-deckpick__deck > span { grid-column: 2; color: var(--text-2); font-size: var(--text-sm); overflow-wrap: anywhere; }
.kvt-deckpick__deck mark { background: none; color: var(--blade-300); font-weight: 700; text-decoration: underline; }
.kvt-deckpick__deck > small { grid-column: 2; padding-top: 4px; color: var(--loss-300); font-size: var(--text-xs); }
`;

type DeckComboLineProps = { combo: DeckCombo; idx: PartsIndex; bad: ReadonlySet<string> };

/** One bey as text; the parts that the deck repeats stand out. */
export function DeckComboLine({ combo, idx, bad }: DeckComboLineProps) {
  // Slots without a value drop out before anything is numbered, so the separator lands between
  // filled slots alone: with the middle one of three slots empty, the line reads "a · c". A combo
  // with nothing filled in becomes a dash.
  const parts = comboSlots(combo, idx.integrated)
    .map(({ key, type }) => ({ key, type, value: slotValue(combo, key) }))
    .filter(({ value }) => value);
  if (parts.length === 0) return '—';
  // Parts are matched by canonical key, not by the written value, because the clash set holds
  // keys. The lookup may find no part, hence the fallback.
  return parts.map(({ key, type, value }, at) => (
    <span key={key}>
      {at > 0 && ' · '}
      {bad.has(canonicalPart(idx.canon, type, value)?.key ?? '') ? <mark>{value}</mark> : value}
    </span>
  ));
}

type TeamDeckChoiceProps = {
  decks: Read<Deck[]>;
  value: string | null;
  onChange: (deckId: string) => void;
  idx: PartsIndex;
};

/** The one deck that a player plays at a team event. */
export function TeamDeckChoice({ decks, value, onChange, idx }: TeamDeckChoiceProps) {
  injectStyleOnce('kvt-deckpick-style', SHEET);
  // Radios with the same name exclude each other, so a generated name keeps two pickers on one
  // page from acting as one group.
  const group = useId();
  // Data is tested before the error, so a list that was read stays usable even if the read also
  // carries an error. An empty list is truthy and goes on to the next check.
  if (!decks.data) {
    if (decks.error) return <ReadTrouble read={decks} text="Couldn't read your decks — check your connection." />;
    return <p className="kvt-formnote">Loading your decks…</p>;
  }
  if (decks.data.length === 0) {
    return <p className="kvt-formnote">No saved decks yet — build one in Profile → Builds, then come back.</p>;
  }
  return (
    <fieldset className="kvt-deckpick" aria-label="Your deck for this event">
      {decks.data.map((deck) => {
        const clashes = deckPartErrors(deck.combos, idx);
        const bad = new Set(clashes.map(({ key }) => key));
        // The chosen deck can clash as well. It then stays checked but disabled, and carries both
        // styles.
        const isHere = value === deck.id;
        return (
          <label
            key={deck.id}
            className={classNames(
              'kvt-deckpick__deck',
              isHere && 'kvt-deckpick__deck--here',
              bad.size > 0 && 'kvt-deckpick__deck--clash',
            )}
          >
            <input
              type="radio"
              name={group}
              disabled={bad.size > 0}
              checked={isHere}
              onChange={() => onChange(deck.id)}
            />
            <strong>{deck.name}</strong>
            {deck.combos.map((combo, bey) => (
              <span key={bey}>
                {bey + 1}. <DeckComboLine combo={combo} idx={idx} bad={bad} />
              </span>
            ))}
            {bad.size > 0 && (
              <small>
                ✗ {summarizeDeckClashes(clashes, [deck.name])} Fix it in your builds to pick it. (Teammates may share
                parts — only your own deck must not repeat.)
              </small>
            )}
          </label>
        );
      })}
    </fieldset>
  );
}
