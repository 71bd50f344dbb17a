import type { EntryDeck } from '../engine/model/event';
import { listOf, readRpc } from './request';

export type PlayerDeck = EntryDeck & { loadoutSlot?: 1 | 2 | null };

/** The one or two decks that the player brings, slot 1 first. */
export const listPlayerLoadout = async (handle: string) =>
  listOf<EntryDeck>(await readRpc('player_loadout_by_handle', { p_handle: handle }));

/** The player's public saved decks. */
export const listPlayerDecks = async (handle: string) =>
  listOf<PlayerDeck>(await readRpc('player_decks_by_handle', { p_handle: handle }));
