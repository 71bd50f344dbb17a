import { useState } from 'react';
import { usePartsIndex } from '../../gear/usePartsIndex';
import { useMyDecks } from '../builds/useMyDecks';
import { defaultDeckId, isPlayableDeck } from './teamRules';

/**
 * The deck that a player is choosing for a team event. Until they touch it, it is the one they had (`usual`), else their
 * Deck 1.
 */
export function useDeckForEvent(usual: string | null = null) {
  const decks = useMyDecks();
  const idx = usePartsIndex();
  const [picked, setPicked] = useState<string | null>(null);
  const known = decks.data ?? [];
  const find = (id: string | null) => known.find((deck) => deck.id === id);
  const value = find(picked)?.id ?? find(usual)?.id ?? defaultDeckId(known, idx);
  const deck = find(value);
  return {
    decks,
    idx,
    value,
    onChange: setPicked,
    /** What may be sent; null while there is no such deck. */
    playable: isPlayableDeck(deck, idx) ? deck : null,
  };
}
