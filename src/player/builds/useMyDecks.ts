import { useState } from 'react';
import { refusalText } from '../../backend/client/refusalText';
import { listMyDecks, peekMyDecks, setMyLoadout, type Deck } from '../../backend/players/playerDecks';
import { useRead, type Read } from '../../kit/hooks/useRead';
import { LOADOUT_SLOTS, loadoutWith, type LoadoutSlot } from './loadout';

export const useMyDecks = () => useRead(listMyDecks, peekMyDecks()?.value);

/** One change of the player's decks at a time; the screen then shows what the server has. */
export function useDeckChanges({ data, reload, setData }: Read<Deck[]>) {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');

  async function change(work: () => Promise<unknown>, otherwise = 'That did not work'): Promise<void> {
    setBusy(true);
    setError('');
    await work().then(reload, (reason: unknown) => setError(refusalText(reason, otherwise)));
    setBusy(false);
  }

  /** Shown at once: with a slow answer the press would look lost. */
  function carry(slot: LoadoutSlot, deckId: string | null): Promise<void> {
    const decks = data ?? [];
    const carried = loadoutWith(decks, slot, deckId);
    setData(() => decks.map((deck) => ({ ...deck, loadoutSlot: LOADOUT_SLOTS[carried.indexOf(deck.id)] ?? null })));
    const save = () =>
      setMyLoadout(...carried).catch((reason: unknown) => {
        setData(() => decks);
        throw reason;
      });
    return change(save, 'Could not save your loadout');
  }

  return { isBusy, error, change, carry };
}
