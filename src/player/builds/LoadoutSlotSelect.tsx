/*
 * Draws one loadout slot: a select over the player's decks, and under it the beys of the carried
 * deck or a note on what to do. It keeps no state: the carried deck comes in as `deck`, a pick
 * goes out through `onPick`, and the select shows the new deck once the parent passes it back.
 */
import type { Deck } from '../../backend/players/playerDecks';
import type { PartsIndex } from '../../gear/partsIndex';
import { SelectField } from '../../kit/fields/SelectField';
import { Badge } from '../../kit/layout/Badge';
import { DeckBeys } from './DeckBeys';
import type { LoadoutSlot } from './loadout';

type LoadoutSlotSelectProps = {
  n: LoadoutSlot;
  deck: Deck | null;
  decks: readonly Deck[];
  idx: PartsIndex;
  busy: boolean;
  /**
   * Gets null when the empty option is picked: that option's value is '', which `target.value ||
   * null` turns into null.
   */
  onPick: (deckId: string | null) => void;
  onNew: () => void;
};

export const WallBadge = ({ deck }: { deck: Pick<Deck, 'isPublic'> }) =>
  deck.isPublic ? <Badge tone="accent">On the wall</Badge> : <Badge>Private</Badge>;

/** Which deck the player carries in one slot. */
export function LoadoutSlotSelect({ n, deck, decks, idx, busy, onPick, onNew }: LoadoutSlotSelectProps) {
  const name = `Deck ${n}`;
  // Without decks the select is locked and its one option says why, so the note offers `onNew` as
  // the way on.
  const hasNone = decks.length === 0;
  return (
    <section className="kvt-slot">
      <div className="kvt-slot__head">
        <h4>{name}</h4>
        {deck && <WallBadge deck={deck} />}
      </div>
      <SelectField
        aria-label={`${name} — pick which deck you carry`}
        disabled={busy || hasNone}
        value={deck?.id ?? ''}
        onChange={({ target }) => onPick(target.value || null)}
        options={[
          { value: '', label: hasNone ? 'No decks saved yet' : `— not carrying a ${name.toLowerCase()} —` },
          ...decks.map(({ id, name: label }) => ({ value: id, label })),
        ]}
      />
      {deck ? (
        <DeckBeys combos={deck.combos} idx={idx} />
      ) : (
        <p className="kvt-slot__note">
          {hasNone ? (
            <>
              Build a deck first —{' '}
              <button type="button" className="kvt-textlink" onClick={onNew}>
                new deck ↓
              </button>
            </>
          ) : n === 2 ? (
            'Optional. Most events play one deck; pick a second if yours plays two.'
          ) : (
            'Pick the deck you bring to events.'
          )}
        </p>
      )}
    </section>
  );
}
