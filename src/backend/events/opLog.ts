/*
 * Carries the operations of an event to and from the op_log table. Pushes go out in batches; full
 * reads and pulls page forward by seq, the number of the row on the server. A pull first recounts
 * a window below its cursor and fetches what is unknown there, then reads on from the cursor.
 * PullMemory is changed in place and carries the seen numbers from one pull to the next, so the
 * same object must be passed again for the same event.
 */
import type { Op } from '../../engine/ops/op';
import { getBackend } from '../client/backendClient';
import { answerOf, dataOf, isRow, requireBackend, rowsOf, type Row } from '../client/request';

export const PUSH_BATCH_SIZE = 500;
/**
 * A page shorter than this ends the reading, so the server must be willing to return that many
 * rows at once.
 */
export const PULL_PAGE_SIZE = 1000;
export const BY_IDS_CHUNK = 100;
/**
 * Not larger than PULL_PAGE_SIZE, because the ids of the window are read with a single query of
 * that limit.
 */
export const GAP_WINDOW_SEQS = 1000;
export const GAP_RECHECK_MS = 5000;
export const GAP_SETTLE_MS = 30_000;

const OP_LOG_COLUMNS = 'op_id,tournament_id,device_id,lamport,type,payload,wall_clock';

export type SeqOp = { op: Op; seq: number };
/**
 * Repaired ops come first in ops and repaired is their number, so the list as a whole is not in
 * the order of seq.
 */
export type PullResult = { ops: Op[]; maxSeq: number; repaired: number };

/** The reads that a pull needs, bound to one event. */
export type OpLogCursorSource = {
  after: (seq: number, limit: number) => Promise<SeqOp[]>;
  /**
   * The lower bound is excluded and the upper included, as in ids: 1000 and 2000 cover the numbers
   * 1001 to 2000.
   */
  count: (lo: number, hi: number) => Promise<number>;
  ids: (lo: number, hi: number) => Promise<{ opId: string; seq: number }[]>;
  byIds: (opIds: string[]) => Promise<SeqOp[]>;
};

/**
 * What pulls remember of one event. Rows that were numbered early can become visible late, below the cursor; so for
 * a while after new ops arrived the last thousand numbers are counted again.
 */
export type PullMemory = { floor: number; seen: Set<number>; settleAt: number; checkedAt: number };

/**
 * Numbers up to the floor are never recounted, since this memory did not see them arrive. A
 * settleAt of 0 means that no recount is pending.
 */
export function newPullMemory(floor: number): PullMemory {
  return { floor: Math.max(0, floor), seen: new Set(), settleAt: 0, checkedAt: 0 };
}

function opFromRow(row: Row): Op {
  return {
    opId: String(row.op_id),
    tournamentId: String(row.tournament_id),
    deviceId: String(row.device_id),
    lamport: Number(row.lamport),
    type: String(row.type),
    payload: isRow(row.payload) ? row.payload : {},
    wallClock: String(row.wall_clock),
  };
}

const seqOpFromRow = (row: Row): SeqOp => ({ op: opFromRow(row), seq: Number(row.seq) });

/** Sending an op again is harmless: the server keeps the first. */
export async function pushOpsToCloud(ops: Op[]): Promise<void> {
  const backend = await getBackend();
  if (!backend) return;
  // Batches go one after another. If one fails, the earlier ones stay stored, and the caller can
  // send the whole list again.
  for (let start = 0; start < ops.length; start += PUSH_BATCH_SIZE) {
    const rows = ops.slice(start, start + PUSH_BATCH_SIZE).map((op) => ({
      op_id: op.opId,
      tournament_id: op.tournamentId,
      device_id: op.deviceId,
      lamport: op.lamport,
      type: op.type,
      payload: op.payload,
      wall_clock: op.wallClock,
    }));
    await dataOf(backend.from('op_log').upsert(rows, { onConflict: 'op_id', ignoreDuplicates: true }));
  }
}

export async function countOpsUpToSeq(tournamentId: string, seq: number): Promise<number> {
  return (await getBackend()) ? countRows(tournamentId, 0, seq) : 0;
}

async function countRows(tournamentId: string, lo: number, hi?: number): Promise<number> {
  const backend = await requireBackend();
  // With head set the server returns just the count and no rows.
  let query = backend.from('op_log').select('op_id', { count: 'exact', head: true }).eq('tournament_id', tournamentId);
  query = query.gt('seq', lo);
  const { count } = await answerOf(hi === undefined ? query : query.lte('seq', hi));
  return count ?? 0;
}

async function readAfter(tournamentId: string, seq: number, limit: number): Promise<SeqOp[]> {
  const backend = await requireBackend();
  const query = backend.from('op_log').select(`${OP_LOG_COLUMNS},seq`).eq('tournament_id', tournamentId);
  // The order is what makes paging work: with a limit but no order, a page could skip rows below
  // its highest seq.
  return rowsOf(await dataOf(query.gt('seq', seq).order('seq').limit(limit))).map(seqOpFromRow);
}

export function opLogCursorSource(tournamentId: string): OpLogCursorSource {
  return {
    after: (seq, limit) => readAfter(tournamentId, seq, limit),
    count: (lo, hi) => countRows(tournamentId, lo, hi),
    async ids(lo, hi) {
      const backend = await requireBackend();
      const query = backend.from('op_log').select('op_id,seq').eq('tournament_id', tournamentId);
      const rows = rowsOf(await dataOf(query.gt('seq', lo).lte('seq', hi).order('seq').limit(PULL_PAGE_SIZE)));
      return rows.map((row) => ({ opId: String(row.op_id), seq: Number(row.seq) }));
    },
    async byIds(opIds) {
      const backend = await requireBackend();
      const found: SeqOp[] = [];
      for (let start = 0; start < opIds.length; start += BY_IDS_CHUNK) {
        const query = backend.from('op_log').select(`${OP_LOG_COLUMNS},seq`).eq('tournament_id', tournamentId);
        const rows = rowsOf(await dataOf(query.in('op_id', opIds.slice(start, start + BY_IDS_CHUNK))));
        found.push(...rows.map(seqOpFromRow));
      }
      return found;
    },
  };
}

/** The event's whole log. A log that came back short is refused: it would fold into a wrong event. */
export async function fetchAllOps(tournamentId: string): Promise<{ ops: Op[]; maxSeq: number }> {
  if (!(await getBackend())) return { ops: [], maxSeq: 0 };
  // Counted before the reading, so ops that arrive meanwhile only make the list longer than the
  // count. Counting afterwards could refuse a complete read.
  const counted = await countRows(tournamentId, 0);
  const ops: Op[] = [];
  let maxSeq = 0;
  let page: SeqOp[];
  do {
    // Continues after the highest seq so far. 2500 ops take pages of 1000, 1000 and 500; exactly
    // 2000 take a third, empty page.
    page = await readAfter(tournamentId, maxSeq, PULL_PAGE_SIZE);
    for (const { op, seq } of page) {
      ops.push(op);
      maxSeq = Math.max(maxSeq, seq);
    }
  } while (page.length === PULL_PAGE_SIZE);
  if (ops.length < counted) {
    throw new Error(
      `Cloud read incomplete — got ${ops.length} of ${counted} ops for this event. ` +
        'Refusing to open a truncated event (rounds/standings would be silently wrong). Try again.',
    );
  }
  return { ops, maxSeq };
}

export async function fetchAllOpsList(tournamentId: string): Promise<Op[]> {
  return (await fetchAllOps(tournamentId)).ops;
}

type PullOptions = { now?: number; page?: number; window?: number; force?: boolean };

/** The ops after the cursor, and those that became visible below it after it had passed. */
export async function pullOpsWithGapRepair(
  source: OpLogCursorSource,
  cursor: number,
  memory: PullMemory,
  has: (opId: string) => boolean,
  { now = Date.now(), page = PULL_PAGE_SIZE, window = GAP_WINDOW_SEQS, force = false }: PullOptions = {},
): Promise<PullResult> {
  const ops: Op[] = [];
  // Must run while ops is still empty, because repairWindow returns its length as the number of
  // repaired ops.
  const repaired = await repairWindow();
  let maxSeq = cursor;
  for (let more = true; more;) {
    const found = await source.after(maxSeq, page);
    const before = maxSeq;
    for (const { op, seq } of found) {
      ops.push(op);
      memory.seen.add(seq);
      maxSeq = Math.max(maxSeq, seq);
    }
    // The second condition ends the loop if a full page brings no higher seq.
    more = found.length === page && maxSeq > before;
  }
  if (maxSeq > cursor) memory.settleAt = now + GAP_SETTLE_MS;
  // Forgets what lies below the next window, which keeps the set small: at 5000 with a window of
  // 1000, numbers up to 4000 go. The bound must match lo in repairWindow, or the next count would
  // compare different ranges.
  for (const seq of memory.seen) if (seq <= Math.max(memory.floor, maxSeq - window)) memory.seen.delete(seq);
  return { ops, maxSeq, repaired };

  async function repairWindow(): Promise<number> {
    const lo = Math.max(memory.floor, cursor - window);
    const due = force || (memory.settleAt > 0 && now - memory.checkedAt >= GAP_RECHECK_MS);
    if (cursor <= lo || !due) return 0;
    // Set before the reads, so after a failed count the next try waits five seconds unless it is
    // forced.
    memory.checkedAt = now;
    const seen = [...memory.seen].filter((seq) => seq > lo && seq <= cursor).length;
    // If the server counts 700 rows in the window and 698 were seen, two became visible late, and
    // only then are the ids listed.
    if ((await source.count(lo, cursor)) > seen) {
      const listed = await source.ids(lo, cursor);
      // Ops that the caller already holds are not fetched again, but their numbers are still
      // marked as seen below, so the next count agrees.
      const unknown = listed.map(({ opId }) => opId).filter((opId) => !has(opId));
      if (unknown.length > 0) ops.push(...(await source.byIds(unknown)).map(({ op }) => op));
      // Seen only now: had the read failed, the next count must still miss them.
      for (const { seq } of listed) memory.seen.add(seq);
    }
    // Cleared after the count, so a pull that comes late still makes one last recount.
    if (now >= memory.settleAt) memory.settleAt = 0;
    return ops.length;
  }
}

export async function pullOpsFromCloud(
  tournamentId: string,
  cursor: number,
  options: { mem?: PullMemory; has?: (opId: string) => boolean } & Pick<PullOptions, 'force' | 'now'> = {},
): Promise<PullResult> {
  if (!(await getBackend())) return { ops: [], maxSeq: cursor, repaired: 0 };
  // Without a memory the floor equals the cursor, which leaves no window, so nothing is repaired
  // even with force.
  const { mem = newPullMemory(cursor), has = () => false, ...when } = options;
  return pullOpsWithGapRepair(opLogCursorSource(tournamentId), cursor, mem, has, when);
}
