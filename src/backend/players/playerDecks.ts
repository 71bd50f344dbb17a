import type { DeckCombo, EntryDeck } from '../../engine/model/event';
import { compareTexts } from '../../shared/compareTexts';
import { currentUserId } from '../client/backendClient';
import { rememberedRead } from '../client/rememberedRead';
import { callRpc, isRow, listOf, numberOf, readRpc, rowsOf, textOf, type Row } from '../client/request';
import { notifyFeedChanged } from '../events/eventFeed';
import { invalidateMyTeam } from '../teams/myTeam';

export type PlayerDeck = EntryDeck & { loadoutSlot?: 1 | 2 | null };

/** The one or two decks that the player brings, slot 1 first. */
export const listPlayerLoadout = async (handle: string) =>
  listOf<EntryDeck>(await readRpc('player_loadout_by_handle', { p_handle: handle }));

/** The player's public saved decks. */
export const listPlayerDecks = async (handle: string) =>
  listOf<PlayerDeck>(await readRpc('player_decks_by_handle', { p_handle: handle }));

/** A deck of the signed-in player. */
export type Deck = EntryDeck & { id: string; isPublic: boolean; loadoutSlot: 1 | 2 | null };

function deckFromRow(row: Row): Deck {
  const slot = numberOf(row.loadout_slot);
  return {
    id: String(row.id),
    name: textOf(row.name) ?? '',
    combos: listOf(row.combos),
    isPublic: Boolean(row.is_public),
    loadoutSlot: slot === 1 || slot === 2 ? slot : null,
  };
}

const myDecks = rememberedRead(async () => (currentUserId() ? rowsOf(await readRpc('my_decks')).map(deckFromRow) : []));

export const listMyDecks = myDecks.read;
export const peekMyDecks = myDecks.peek;

/** A deck on the build wall, where everybody sees and likes it. */
export type GalleryDeck = {
  deckId: string;
  name: string;
  combos: DeckCombo[];
  handle: string;
  displayName: string;
  likes: number;
  /** The signed-in player likes it. */
  liked: boolean;
};

const buildWall = rememberedRead(async () =>
  rowsOf(await readRpc('get_build_gallery', { p_limit: 30 })).map((row): GalleryDeck => ({
    deckId: String(row.deck_id),
    name: textOf(row.name) ?? '',
    combos: listOf(row.combos),
    handle: textOf(row.handle) ?? '',
    displayName: textOf(row.display_name) ?? '',
    likes: numberOf(row.likes) ?? 0,
    liked: Boolean(row.liked),
  })),
);

export const listBuildGallery = buildWall.read;
export const peekBuildGallery = buildWall.peek;

/** Also after a failure: the server may have done it and only its answer got lost. */
async function changeDecks(procedure: string, args: Row): Promise<unknown> {
  try {
    return await callRpc(procedure, args);
  } finally {
    myDecks.drop();
    buildWall.drop();
    // It names the decks that the player picked.
    invalidateMyTeam();
  }
}

type DeckToSave = Pick<Deck, 'name' | 'combos' | 'isPublic'> & { id: string | null };

/** The server tidies names, and gives the parts back in an order of its own. */
const contentOf = ({ name, combos, isPublic }: Omit<DeckToSave, 'id'>) =>
  [
    name.trim().replace(/\s+/g, ' '),
    isPublic,
    ...combos.map((bey) => Object.entries(bey).map(String).sort(compareTexts).join()),
  ].join('\n');

/**
 * Saves the deck of one form; without an id it is a new one. Its answer may get lost: sent again, it is the deck that was
 * made then, and never one that another form has made.
 */
export function createDeckSaver() {
  let id: string | null = null;
  let sent = '';
  /** The player's decks before a new one was sent. */
  let before: string[] | null = null;
  const isSent = (deck: Deck) => contentOf(deck) === sent;
  const isOurs = (deck: Deck) => deck.id === id || (before !== null && !before.includes(deck.id) && isSent(deck));

  return {
    async save(deck: DeckToSave): Promise<Deck | null> {
      if (deck.id === null) {
        const decks = await listMyDecks({ fresh: true });
        id = decks.find(isOurs)?.id ?? null;
        before ??= decks.map((other) => other.id);
      } else {
        id = deck.id;
      }
      sent = contentOf(deck);
      const args = { p_id: id, p_name: deck.name, p_combos: deck.combos, p_public: deck.isPublic };
      const saved = await changeDecks('upsert_deck', args);
      return isRow(saved) ? deckFromRow(saved) : null;
    },
    isSaved: (decks: readonly Deck[]) => decks.some((deck) => isOurs(deck) && isSent(deck)),
  };
}

export const publishDeck = (id: string) => changeDecks('publish_deck', { p_id: id });
export const unpublishDeck = (id: string) => changeDecks('unpublish_deck', { p_id: id });
/** A deck that is gone also leaves the sign-ups that named it. */
export const deleteDeck = (id: string) => changeDecks('delete_deck', { p_id: id }).finally(notifyFeedChanged);

/** The decks that the player brings to events; null leaves a slot empty. */
export const setMyLoadout = (slot1: string | null, slot2: string | null) =>
  changeDecks('set_my_loadout', { p_slot1: slot1, p_slot2: slot2 });

/** Answers with the deck's likes. */
export async function toggleDeckLike(deckId: string): Promise<number> {
  try {
    return numberOf(await callRpc('toggle_deck_like', { p_deck: deckId })) ?? 0;
  } finally {
    buildWall.drop();
  }
}
