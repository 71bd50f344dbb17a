/*
 * Shows which decks a player has declared for an event and offers to swap them for the current
 * loadout. DeckLines only draws decks it is given, while BroughtDecks reads the player's own decks
 * and splits them into those declared and those now in the loadout. When the two have drifted
 * apart and the entry can still be changed, a button sends the loadout's ids through the rsvp
 * passed in, then either tells the parent or reads the decks again.
 */
import { canPreregister, type EventFeedItem } from '../../backend/events/eventFeed';
import type { Deck } from '../../backend/players/playerDecks';
import { ComboThumbs } from '../../gear/ComboThumbs';
import { findDeckPartClashes } from '../../gear/findDeckPartClashes';
import { usePartsIndex } from '../../gear/usePartsIndex';
import { Button } from '../../kit/controls/Button';
import { loadoutOf } from '../builds/loadout';
import { useMyDecks } from '../builds/useMyDecks';
import { maxDecksOf } from './preregState';
import type { Rsvp } from './useRsvp';

export function DeckLines({ label = 'Bringing:', decks }: { label?: string; decks: readonly Deck[] }) {
  const index = usePartsIndex();
  return (
    <div className="bx-stack bx-stack--tight">
      <span className="kvt-prereg__note">{label}</span>
      <ul className="kvt-decks">
        {decks.map((deck) => (
          <li key={deck.id}>
            <span>🧩 {deck.name}</span>
            {deck.combos.map((combo, at) => (
              <ComboThumbs key={at} idx={index} combo={combo} size={24} />
            ))}
          </li>
        ))}
      </ul>
    </div>
  );
}

type BroughtDecksProps = { item: EventFeedItem; rsvp: Rsvp; onUpdated: () => void };

/** What the desk expects the player with, and a way to follow a loadout that has changed since. */
export function BroughtDecks({ item, rsvp, onUpdated }: BroughtDecksProps) {
  const { data: decks, reload } = useMyDecks();
  const index = usePartsIndex();
  // Nothing is drawn until the decks are read, nor for an entry that names no decks.
  if (!decks || item.myDeckIds.length === 0) return null;
  // A declared deck that has since been deleted drops out here, so this can be empty although ids
  // were declared.
  const brought = decks.filter(({ id }) => item.myDeckIds.includes(id));
  // Never offers more decks than were declared: with a limit of 2, one declared deck and three in
  // the loadout, only the first is sent.
  const loadout = loadoutOf(decks).slice(0, Math.min(maxDecksOf(item), item.myDeckIds.length));
  // Compared with the whole loadout, not the cut one, so merely reordering it counts as no change.
  const hasDrifted = item.myDeckIds.some((id) => !loadoutOf(decks).some((deck) => deck.id === id));
  const clashes = findDeckPartClashes(
    loadout.map(({ combos }) => combos),
    index,
  );
  return (
    <>
      {brought.length > 0 && <DeckLines decks={brought} />}
      {hasDrifted && !item.myCheckedInAt && canPreregister(item) && (
        <>
          <p className="kvt-prereg__note">
            {brought.length > 0
              ? `Your loadout changed — you're still entered with ${brought.map(({ name }) => name).join(' + ')}.`
              : 'The deck you registered with is no longer in your loadout.'}
          </p>
          <Button
            size="sm"
            variant="outline"
            disabled={rsvp.busy !== null || loadout.length === 0 || clashes.length > 0}
            onClick={() =>
              void rsvp
                .confirm(
                  item,
                  loadout.map(({ id }) => id),
                )
                // A deck of it may have been deleted on another device.
                .then((done) => (done ? onUpdated() : void reload()))
            }
          >
            ↻ Use my current loadout
          </Button>
        </>
      )}
    </>
  );
}
