import { useChange } from '../../backend/client/useChange';
import { listMyDecks, peekMyDecks, setMyLoadout, type Deck } from '../../backend/players/playerDecks';
import { useRead, type Read } from '../../kit/hooks/useRead';
import { deckInSlot, LOADOUT_SLOTS, loadoutWith, type LoadoutSlot } from './loadout';

export const useMyDecks = () => useRead(listMyDecks, peekMyDecks()?.value);

/** What the player does with the decks that a screen shows; `decks` are those to show. */
export function useDeckChanges(read: Read<Deck[]>) {
  const { data: decks, busy, refusal, change } = useChange(read);

  const carry = (slot: LoadoutSlot, deckId: string | null) =>
    change(
      // Both slots are written: the other one may have been filled on another device.
      async () => setMyLoadout(...loadoutWith(await listMyDecks({ fresh: true }), slot, deckId)),
      {
        of: `slot ${slot}`,
        isDone: (all) => (deckInSlot(all, slot)?.id ?? null) === deckId,
        shown: (all) => {
          const carried = loadoutWith(all, slot, deckId);
          return all.map((deck) => ({ ...deck, loadoutSlot: LOADOUT_SLOTS[carried.indexOf(deck.id)] ?? null }));
        },
        otherwise: 'Could not save your loadout',
        atOnce: true,
      },
    );

  return { decks, isBusy: busy !== null, error: refusal?.text, change, carry };
}
