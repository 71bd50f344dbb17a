import { currentUserId } from '../client/backendClient';
import { keepKnownRows } from '../client/keepKnownRows';
import { rememberedRead } from '../client/rememberedRead';
import { isRow, listOf, numberOf, readRpc, rowsOf, textOf, type Row } from '../client/request';
import { parseEventTeamStatus, type EventTeamStatus } from '../teams/eventTeamStatus';
import { postDetailsFromRow, type PostDetails } from './postDetails';

/** An event on the board as the signed-in player sees it, with their own sign-up. */
export type EventFeedItem = PostDetails & {
  orgName: string | null;
  goingCount: number;
  amGoing: boolean;
  myDecks: number;
  myDeckIds: string[];
  myReceiptAt: string | null;
  myDroppedAt: string | null;
  /** The player cancelled; a drop without it was the organizer's. */
  myDropSelf: boolean;
  myCheckedInAt: string | null;
  preregLockedAt: string | null;
  preregOpen?: boolean;
  /** The rest only on a team event whose server signs teams up. */
  teamPreregOpen?: boolean;
  teamsCount?: number;
  reserveRequired?: boolean;
  myTeam?: EventTeamStatus | null;
};

function feedItemFromRow(row: Row): EventFeedItem {
  const details = postDetailsFromRow(row);
  return {
    ...details,
    orgName: textOf(row.org_name),
    goingCount: numberOf(row.going_count) ?? 0,
    amGoing: Boolean(row.am_going),
    myDecks: numberOf(row.my_decks) || 1,
    myDeckIds: listOf(row.my_deck_ids),
    myReceiptAt: textOf(row.my_receipt_at),
    myDroppedAt: textOf(row.my_dropped_at),
    myDropSelf: Boolean(row.my_drop_self),
    myCheckedInAt: textOf(row.my_checked_in_at),
    preregLockedAt: textOf(row.prereg_locked_at),
    ...(typeof row.prereg_open === 'boolean' && { preregOpen: row.prereg_open }),
    ...(details.teamSize &&
      row.team_prereg_open != null && {
        teamPreregOpen: Boolean(row.team_prereg_open),
        teamsCount: numberOf(row.teams_count) ?? 0,
        reserveRequired: Boolean(row.reserve_required),
        myTeam: isRow(row.my_team) ? parseEventTeamStatus(row.my_team) : null,
      }),
  };
}

let lastItems: EventFeedItem[] = [];

const feed = rememberedRead(async () => {
  // A guest has no sign-ups; the public board shows them the events.
  const rows = currentUserId() ? rowsOf(await readRpc('player_event_feed')) : [];
  return (lastItems = keepKnownRows(lastItems, rows.map(feedItemFromRow)));
});

export const listPlayerEventFeed = feed.read;
export const invalidateEventFeed = feed.drop;

/** Tells the app that the player's place at an event is another one now. */
export function notifyFeedChanged(): void {
  invalidateEventFeed();
  window.dispatchEvent(new Event('kvt:feed-changed'));
}

/** A second call changes the decks. */
export async function registerForEvent(postId: string, deckCount = 1, deckIds: string[] | null = null): Promise<void> {
  try {
    await readRpc('register_for_event', { p_event: postId, p_deck_count: deckCount, p_deck_ids: deckIds });
  } finally {
    invalidateEventFeed();
  }
}

export async function unregisterFromEvent(postId: string): Promise<void> {
  try {
    await readRpc('unregister_from_event', { p_event: postId });
  } finally {
    invalidateEventFeed();
  }
}

type Opening = Pick<Partial<EventFeedItem>, 'status' | 'preregOpen'>;

export function isPreregOpen({ status = 'upcoming', preregOpen }: Opening): boolean {
  return status !== 'completed' && (preregOpen ?? status === 'upcoming');
}

/** Players change their decks themselves only until the event runs. */
export const canPreregister = (post: Opening) => isPreregOpen(post) && (post.status ?? 'upcoming') === 'upcoming';

/** Signed up, and neither cancelled nor taken off the list. */
export const isGoing = (item: EventFeedItem) => item.amGoing && !item.myDropSelf && !item.myDroppedAt;

/** The organizer took the player off the list: only the organizer can put them back. */
export const wasTakenOff = (item: EventFeedItem) => Boolean(item.myDroppedAt) && !item.myDropSelf;

export const TAKEN_OFF_TEXT = 'The organizer took you off the list — ask them.';

export const teamEventNote = (size = 3) =>
  `${size}v${size} team event — teams register at the desk (online team sign-up coming soon)`;
export const nowTeamEventNote = (size = 3) =>
  `Now a ${size}v${size} team event — teams register at the desk. A solo pre-registration does not put you on a team.`;
