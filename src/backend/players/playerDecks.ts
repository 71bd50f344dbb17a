import type { DeckCombo, EntryDeck } from '../../engine/model/event';
import { compareTexts } from '../../shared/compareTexts';
import { errorMessageText } from '../../shared/errorMessage';
import { currentUserId } from '../client/backendClient';
import { rememberedRead } from '../client/rememberedRead';
import { callRpc, isRow, listOf, numberOf, OFFLINE, readRpc, rowsOf, textOf, type Row } from '../client/request';
import { notifyFeedChanged } from '../events/eventFeed';
import { authClient } from '../signIn/authClient';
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

/** The server gives the parts back in an order of its own. */
const contentOf = ({ name, combos }: EntryDeck) =>
  [name, ...combos.map((bey) => Object.entries(bey).map(String).sort(compareTexts).join())].join('\n');

/** The content of a new deck that was sent and got no answer: it may have been made. */
let unanswered: string | null = null;
authClient?.onUserChange(() => void (unanswered = null));

/** A deck without an id is a new one. Sent again after a lost answer, it is the one that was made then. */
export async function upsertDeck({ id, name, combos, isPublic }: DeckToSave): Promise<Deck | null> {
  const mayBeThere = id === null && unanswered !== null ? await listMyDecks({ fresh: true }) : [];
  const made = mayBeThere.find((deck) => contentOf(deck) === unanswered);
  const args = { p_id: id ?? made?.id ?? null, p_name: name, p_combos: combos, p_public: isPublic };
  try {
    const saved = await changeDecks('upsert_deck', args);
    unanswered = null;
    return isRow(saved) ? deckFromRow(saved) : null;
  } catch (error) {
    if (args.p_id === null && errorMessageText(error) === OFFLINE) unanswered = contentOf({ name, combos });
    throw error;
  }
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
