/*
 * Reads and writes the board posts of events in community_events, and copes with servers whose
 * table lacks newer columns. A patch becomes a row of columns and passes through
 * writeForAnyServer, which drops unknown columns or refuses with a text for the user; reads try
 * the full column list first and then a shorter one. Linking is a conditional update, followed by
 * a read when it touched nothing. Completing and resuming a post depend on each other through the
 * ended_by_event column.
 */
import { asTeamSize } from '../../engine/team/teamFormatPreset';
import { teamSizeLabel } from '../../engine/team/teamSizeLabel';
import { getBackend } from '../client/backendClient';
import { errorCode, errorMessage, isColumnMissing } from '../client/backendErrors';
import { columnsOf, dataOf, firstRow, isRow, numberOf, rowsOf, textOf, type Row } from '../client/request';

export const EVENT_FORMATS = ['swiss', 'swiss_only', 'groups', 'groups_only', 'single', 'double'] as const;
export type EventFormat = (typeof EVENT_FORMATS)[number];

/**
 * An unknown text gives null just as an empty column does, so callers cannot tell the two apart.
 */
export const normalizeEventFormat = (value: unknown): EventFormat | null =>
  EVENT_FORMATS.find((format) => format === value) ?? null;

export type PostStatus = 'upcoming' | 'live' | 'completed';

/** The post of an event as its desk sees it; team size and format are absent on a server without those columns. */
export type BoardPostLink = {
  id: string;
  status: PostStatus;
  teamSize?: number | null;
  eventFormat?: EventFormat | null;
  /** With how many decks each player plays. */
  decksPlayed?: number | null;
  /** Players may pre-register now; null while that is not known. */
  accepting: boolean | null;
};

export type BoardPostFormat = {
  teamSize: number | null;
  eventFormat: EventFormat | null;
  tournamentId: string | null;
  status: string | null;
};

export type BoardPostPatch = {
  title?: string;
  blurb?: string;
  location?: string;
  eventDate?: string;
  posterUrl?: string;
  tournamentId?: string | null;
  status?: PostStatus;
  decksPlayed?: number | null;
  downpaymentRequired?: boolean;
  receiptRequired?: boolean;
  preregOpensAt?: string | null;
  preregClosesAt?: string | null;
  callTimeDisplay?: string | null;
  startTimeDisplay?: string | null;
  teamSize?: number | null;
  eventFormat?: EventFormat | null;
  reserveRequired?: boolean;
};

export const BOARD_POST_SAVE_FAILED_TEXT =
  "Couldn't save that event — it may have been deleted, or you no longer have permission to edit it.";
export const RESERVE_MISSING_TEXT =
  '“Reserve: Mandatory” is not on the server yet (it ships with team pre-registration) — leave it Optional for now.';
export const TEAM_MISSING_TEXT =
  '3v3 team events and the event format are not on the server yet (they ship with the next update) — post it as Solo for now.';
export const GRAND_OPTIONS_MISSING_TEXT =
  'Grand Tournament options are not on the server yet (they ship with the post-event update) — post it as a Casual event for now.';
export const FORMAT_ONLY_MISSING_TEXT =
  '“Swiss rounds only” and “Round robin only” are not on the server yet (they ship with the next update) — pick a second phase of single elimination for now.';
/**
 * A function, unlike the fixed texts above, because the message names the size that was asked for.
 */
const sizeMissingText = (size: unknown) =>
  `${teamSizeLabel(asTeamSize(size))} isn't on the server yet (it ships with the next update) — post it as 3v3 teams for now.`;

/**
 * These stand or fall together: when one of them is reported missing, the write drops or refuses
 * the whole group.
 */
export const GRAND_OPTION_COLUMNS = [
  'downpayment_required',
  'receipt_required',
  'prereg_opens_at',
  'prereg_closes_at',
  'call_time_display',
  'start_time_display',
];
/**
 * Shared by the write rule and the fallback reads, so a column added here changes when both of
 * them give way.
 */
export const TEAM_FORMAT_COLUMNS = ['team_size', 'event_format'];

/**
 * The test in uses says whether leaving the columns out would lose something that was asked for;
 * refusal is the text thrown in that case.
 */
type OldServerRule = { columns: string[]; uses: (row: Row) => boolean; refusal: string };

/** Columns that an older server lacks: left out when that changes nothing that was asked for, else refused. */
const OLD_SERVER_RULES: OldServerRule[] = [
  {
    columns: ['reserve_required'],
    uses: (row) => row.reserve_required === true,
    refusal: RESERVE_MISSING_TEXT,
  },
  {
    columns: TEAM_FORMAT_COLUMNS,
    // Swiss does not count as a use. A row with no team size and 'swiss' is written without both
    // columns, while 'single' is refused.
    uses: (row) => Boolean(row.team_size) || (row.event_format != null && row.event_format !== 'swiss'),
    refusal: TEAM_MISSING_TEXT,
  },
  {
    columns: GRAND_OPTION_COLUMNS,
    // Null and false ask for nothing; any other value counts as a use, even an empty text.
    uses: (row) => GRAND_OPTION_COLUMNS.some((column) => row[column] != null && row[column] !== false),
    refusal: GRAND_OPTIONS_MISSING_TEXT,
  },
];

/** Writes the row, without the columns that this server does not know. */
export async function writeForAnyServer(row: Row, write: (row: Row) => Promise<unknown>): Promise<unknown> {
  // A copy, because columns are deleted below and the caller's row must stay whole.
  const left = { ...row };
  // Each retry takes a whole group of columns out of the row, and a group matches only while one
  // of its columns is still there, so three rules allow three retries at most.
  for (;;) {
    try {
      // An update without columns is not sent. The null tells updateBoardPost that no write took
      // place, as opposed to one that matched no row.
      return Object.keys(left).length === 0 ? null : await write(left);
    } catch (error) {
      // The check against the remaining row is what ends the loop: without it, an error that named
      // a column already removed would be retried forever.
      const rule = OLD_SERVER_RULES.find(
        ({ columns }) => isColumnMissing(error, columns) && columns.some((column) => column in left),
      );
      if (rule) {
        // Must run before the columns are deleted, since it looks at their values.
        if (rule.uses(left)) throw new Error(rule.refusal, { cause: error });
        for (const column of rule.columns) delete left[column];
        continue;
      }
      // PostgreSQL's code for a failed check constraint: here the column exists but does not allow
      // the value. The constraint's name in the message decides which text the user gets.
      if (errorCode(error) === '23514') {
        const refused = errorMessage(error);
        if (refused.includes('community_events_event_format_ck'))
          throw new Error(FORMAT_ONLY_MISSING_TEXT, { cause: error });
        if (refused.includes('community_events_team_size_ck'))
          throw new Error(sizeMissingText(left.team_size), { cause: error });
      }
      throw error;
    }
  }
}

/**
 * Typed over the keys of BoardPostPatch, so a new patch field does not compile until it has a
 * column here.
 */
const PATCH_COLUMNS: Record<keyof BoardPostPatch, string> = {
  title: 'title',
  blurb: 'blurb',
  location: 'location',
  eventDate: 'event_date',
  posterUrl: 'poster_url',
  tournamentId: 'tournament_id',
  status: 'status',
  decksPlayed: 'decks_played',
  downpaymentRequired: 'downpayment_required',
  receiptRequired: 'receipt_required',
  preregOpensAt: 'prereg_opens_at',
  preregClosesAt: 'prereg_closes_at',
  callTimeDisplay: 'call_time_display',
  startTimeDisplay: 'start_time_display',
  teamSize: 'team_size',
  eventFormat: 'event_format',
  reserveRequired: 'reserve_required',
};

export const boardPostColumns = (patch: BoardPostPatch) => columnsOf(PATCH_COLUMNS, patch, ['title']);

export async function updateBoardPost(postId: string, patch: BoardPostPatch): Promise<void> {
  const backend = await getBackend();
  if (!backend) return;
  // The ids are asked back because an update that matches no row is not an error by itself; it
  // just returns an empty list, which is checked below.
  const saved = await writeForAnyServer(boardPostColumns(patch), (columns) =>
    dataOf(backend.from('community_events').update(columns).eq('id', postId).select('id')),
  );
  // Null: nothing was left to write for this server.
  if (saved !== null && rowsOf(saved).length === 0) throw new Error(BOARD_POST_SAVE_FAILED_TEXT);
}

export async function fetchBoardPostFormat(postId: string): Promise<BoardPostFormat | null> {
  const backend = await getBackend();
  // Without a backend the answer is a record of nulls; a plain null is kept for a post that was
  // not found.
  if (!backend) return { teamSize: null, eventFormat: null, tournamentId: null, status: null };
  const read = (columns: string) =>
    dataOf(backend.from('community_events').select(columns).eq('id', postId).maybeSingle());
  // One unknown column makes the whole read fail, so the second try leaves out team size and
  // format, and the format then comes out as null.
  const row = await read('team_size,event_format,tournament_id,status').catch((error: unknown) => {
    if (isColumnMissing(error, TEAM_FORMAT_COLUMNS)) return read('tournament_id,status');
    throw error;
  });
  if (!isRow(row)) return null;
  return {
    teamSize: numberOf(row.team_size),
    eventFormat: normalizeEventFormat(row.event_format),
    tournamentId: textOf(row.tournament_id),
    status: textOf(row.status),
  };
}

/** Links the post only where it has no event yet, so that two desks never link one post to two events. */
export async function linkBoardPost(
  postId: string,
  tournamentId: string,
  goLive: boolean,
): Promise<'ok' | { linkedTo: string }> {
  const backend = await getBackend();
  if (!backend) return 'ok';
  // Without goLive the spread adds nothing and the status stays as it is.
  const change = { tournament_id: tournamentId, ...(goLive && { status: 'live' }) };
  const posts = () => backend.from('community_events');
  // The test for an empty link is part of the update itself. Reading first and writing afterwards
  // would leave a gap in which a second desk could link the post.
  const linked = await dataOf(posts().update(change).eq('id', postId).is('tournament_id', null).select('id'));
  if (rowsOf(linked).length > 0) return 'ok';

  // No row was touched: the post may be gone, out of reach, linked to another event or already
  // linked to this one. This read tells these cases apart.
  const row = await dataOf(posts().select('tournament_id').eq('id', postId).maybeSingle());
  const linkedTo = isRow(row) ? textOf(row.tournament_id) : null;
  if (!linkedTo) throw new Error(BOARD_POST_SAVE_FAILED_TEXT);
  if (linkedTo !== tournamentId) return { linkedTo };
  // Linking the same event again is a success, but the update above skipped the post, so its
  // status still has to be set.
  if (goLive) await updateBoardPost(postId, { status: 'live' });
  return 'ok';
}

/**
 * When several posts are linked to one event, the one created first is taken. Errors are passed
 * on; the callers decide whether a failed read may look like no post.
 */
async function readPostOf(tournamentId: string): Promise<BoardPostLink | null> {
  const backend = await getBackend();
  if (!backend) return null;
  const read = (columns: string) =>
    dataOf(
      backend.from('community_events').select(columns).eq('tournament_id', tournamentId).order('created_at').limit(1),
    );
  const rows = await read('id,status,decks_played,team_size,event_format').catch((error: unknown) => {
    if (isColumnMissing(error, TEAM_FORMAT_COLUMNS)) return read('id,status,decks_played');
    throw error;
  });
  const row = firstRow(rows);
  if (!row) return null;
  // The team keys are added only if the row has those columns, so their absence stays distinct
  // from null. This read does not ask whether sign-up is open, hence the null for accepting.
  return {
    id: String(row.id),
    status: (textOf(row.status) ?? 'upcoming') as PostStatus,
    decksPlayed: numberOf(row.decks_played),
    ...('team_size' in row && { teamSize: numberOf(row.team_size) }),
    ...('event_format' in row && { eventFormat: normalizeEventFormat(row.event_format) }),
    accepting: null,
  };
}

/** The first post linked to the event; null also when it cannot be read. */
export const findBoardPost = (tournamentId: string) => readPostOf(tournamentId).catch(() => null);

/**
 * For callers that must not mistake a failed read for an event without a post.
 */
export async function findBoardPostStrict(tournamentId: string): Promise<BoardPostLink | null> {
  try {
    return await readPostOf(tournamentId);
  } catch (error) {
    throw new Error(`Couldn't read the event's board post: ${errorMessage(error)}`, { cause: error });
  }
}

/**
 * Null here can also mean that the read failed, as in findBoardPost.
 */
export const firstBoardPostId = async (tournamentId: string) => (await findBoardPost(tournamentId))?.id ?? null;

/** An older server doesn't note that a post ended with its event. */
const isNoteMissing = (error: unknown) => isColumnMissing(error, ['ended_by_event']);

/** May touch no row: many events have no post. */
export async function markBoardPostCompleted(tournamentId: string): Promise<void> {
  const backend = await getBackend();
  if (!backend) return;
  const end = (change: Row) => {
    const posts = backend.from('community_events').update(change);
    // Posts that are already completed are skipped, so one finished by hand does not get the
    // ended_by_event note and is not reopened by markBoardPostResumed.
    return dataOf(posts.eq('tournament_id', tournamentId).neq('status', 'completed'));
  };
  await end({ status: 'completed', ended_by_event: true }).catch((error: unknown) => {
    if (isNoteMissing(error)) return end({ status: 'completed' });
    throw error;
  });
}

/** The event goes on. A post that somebody finished by hand stays finished. */
export async function markBoardPostResumed(tournamentId: string): Promise<void> {
  const backend = await getBackend();
  if (!backend) return;
  const posts = backend.from('community_events').update({ status: 'live' });
  await dataOf(posts.eq('tournament_id', tournamentId).eq('ended_by_event', true)).catch((error: unknown) => {
    // Without the note there is no telling who finished the post, so on such a server it stays
    // completed and no error is raised.
    if (!isNoteMissing(error)) throw error;
  });
}
