import { useState } from 'react';
import { refusalText } from '../../backend/client/refusalText';
import { listMyDecks, peekMyDecks, setMyLoadout, type Deck } from '../../backend/players/playerDecks';
import { useRead, type Read } from '../../kit/hooks/useRead';
import { loadoutWith, type LoadoutSlot } from './loadout';

export const useMyDecks = () => useRead(listMyDecks, peekMyDecks()?.value);

/** One change of the player's decks at a time; the screen then shows what the server has. */
export function useDeckChanges({ data, reload }: Read<Deck[]>) {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');

  async function change(work: () => Promise<unknown>, otherwise = 'That did not work'): Promise<void> {
    setBusy(true);
    setError('');
    await work().then(reload, (reason: unknown) => setError(refusalText(reason, otherwise)));
    setBusy(false);
  }

  return {
    isBusy,
    error,
    change,
    carry: (slot: LoadoutSlot, deckId: string | null) =>
      change(() => setMyLoadout(...loadoutWith(data ?? [], slot, deckId)), 'Could not save your loadout'),
  };
}
