import { getBackend } from '../client/backendClient';
import { errorCode, errorMessage, isColumnMissing } from '../client/backendErrors';
import { dataOf, rowsOf, textOf, type Row } from '../client/request';
import {
  boardPostColumns,
  GRAND_OPTION_COLUMNS,
  normalizeEventFormat,
  TEAM_FORMAT_COLUMNS,
  updateBoardPost,
  writeForAnyServer,
  type BoardPostPatch,
  type EventFormat,
} from './boardPosts';
import { postDetailsFromRow, type PostDetails } from './postDetails';

/** A post on the events board as its organizer sees and edits it. */
export type BoardPost = PostDetails & {
  slug: string | null;
  published: boolean;
  eventFormat: EventFormat | null;
  reserveRequired: boolean;
};

export type BoardPostInput = BoardPostPatch & { title: string };

const NOT_VERIFIED_TEXT = 'You need a verified organization to post events.';

const BASE_COLUMNS =
  'id,slug,title,blurb,location,event_date,poster_url,tournament_id,status,published,decks_played'.split(',');
/** Each server generation knows one group more. */
const NEWER_COLUMNS = [GRAND_OPTION_COLUMNS, TEAM_FORMAT_COLUMNS, ['reserve_required']];

function boardPostFromRow(row: Row): BoardPost {
  return {
    ...postDetailsFromRow(row),
    slug: textOf(row.slug),
    published: Boolean(row.published),
    eventFormat: normalizeEventFormat(row.event_format),
    reserveRequired: Boolean(row.reserve_required),
  };
}

/** The organization's posts, the latest event first, those without a date last. */
export async function listOrgBoardPosts(orgId: string): Promise<BoardPost[]> {
  const backend = await getBackend();
  if (!backend) return [];
  const read = (generations: number): Promise<unknown> => {
    const columns = [...BASE_COLUMNS, ...NEWER_COLUMNS.slice(0, generations).flat()].join();
    const posts = backend.from('community_events').select(columns).eq('org_id', orgId);
    return dataOf(posts.order('event_date', { ascending: false, nullsFirst: false })).catch((error: unknown) => {
      if (generations > 0 && isColumnMissing(error, NEWER_COLUMNS.flat())) return read(generations - 1);
      throw error;
    });
  };
  return rowsOf(await read(NEWER_COLUMNS.length)).map(boardPostFromRow);
}

/** The posts of an event, as if this one were linked to it, too. The desk lists the sign-ups of the first, the oldest. */
export async function listPostsOfEvent(orgId: string, tournamentId: string, postId: string): Promise<string[]> {
  const backend = await getBackend();
  if (!backend) return [];
  const posts = backend.from('community_events').select('id,tournament_id').eq('org_id', orgId).order('created_at');
  return rowsOf(await dataOf(posts))
    .filter((post) => post.id === postId || post.tournament_id === tournamentId)
    .map(({ id }) => String(id));
}

/** With the same id, a second call after a lost answer leaves one post, as it was entered last. */
export async function createBoardPost(orgId: string, input: BoardPostInput, id: string): Promise<void> {
  const backend = await getBackend();
  if (!backend) return;
  const row = { id, org_id: orgId, ...boardPostColumns(input) };
  try {
    await writeForAnyServer(row, (columns) => dataOf(backend.from('community_events').insert(columns)));
  } catch (error) {
    if (errorCode(error) === '42501') throw new Error(NOT_VERIFIED_TEXT, { cause: error });
    if (errorCode(error) !== '23505' || !errorMessage(error).includes('community_events_pkey')) throw error;
    await updateBoardPost(id, input);
  }
}

export async function deleteBoardPost(postId: string): Promise<void> {
  const backend = await getBackend();
  if (backend) await dataOf(backend.from('community_events').delete().eq('id', postId));
}
