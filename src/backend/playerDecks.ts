import type { EntryDeck } from '../engine/model/event';
import { currentUserId } from './backendClient';
import { rememberedRead } from './rememberedRead';
import { listOf, numberOf, readRpc, rowsOf, textOf } from './request';

export type PlayerDeck = EntryDeck & { loadoutSlot?: 1 | 2 | null };

/** The one or two decks that the player brings, slot 1 first. */
export const listPlayerLoadout = async (handle: string) =>
  listOf<EntryDeck>(await readRpc('player_loadout_by_handle', { p_handle: handle }));

/** The player's public saved decks. */
export const listPlayerDecks = async (handle: string) =>
  listOf<PlayerDeck>(await readRpc('player_decks_by_handle', { p_handle: handle }));

/** A deck of the signed-in player. */
export type Deck = EntryDeck & { id: string; isPublic: boolean; loadoutSlot: 1 | 2 | null };

const myDecks = rememberedRead(async (): Promise<Deck[]> => {
  if (!currentUserId()) return [];
  return rowsOf(await readRpc('my_decks')).map((row) => {
    const slot = numberOf(row.loadout_slot);
    return {
      id: String(row.id),
      name: textOf(row.name) ?? '',
      combos: listOf(row.combos),
      isPublic: Boolean(row.is_public),
      loadoutSlot: slot === 1 || slot === 2 ? slot : null,
    };
  });
});

export const listMyDecks = myDecks.read;
export const peekMyDecks = myDecks.peek;
/** After every write that changes a deck or the loadout. */
export const invalidateMyDecks = myDecks.drop;
