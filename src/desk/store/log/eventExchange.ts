import { errorCode, isContentRefused } from '../../../backend/client/backendErrors';
import { newPullMemory, type PullMemory } from '../../../backend/events/opLog';
import type { EventHeader } from '../../../engine/model/event';
import type { Op } from '../../../engine/ops/op';
import type { DeskContext } from '../context/deskContext';
import type { EventLog } from './eventLog';
import type { EventOwner } from './eventOwner';

const HOLE_CHECK_INTERVAL_MS = 60_000;
const DELETION_CHECK_INTERVAL_MS = 60_000;

export type ExchangeOptions = {
  log: EventLog;
  owner: EventOwner;
  context: DeskContext;
  /** A pass ended well; `pulledNew` tells whether it brought ops that this desk did not hold. */
  onPulled: (result: { pulledAny: boolean; pulledNew: boolean }) => void;
};

type PassEvents = {
  /** The backend refused an op for its content. */
  onRefused: () => void;
  /** This pass showed that another one must follow. */
  onMoreToSend: () => void;
};

/** What one pass sends to the backend and takes from it, and what is known of both sides since. */
export function createEventExchange({
  log,
  owner,
  context,
  onPulled,
  onRefused,
  onMoreToSend,
}: ExchangeOptions & PassEvents) {
  const { time, cloud, account } = context;
  const eventId = log.getRecord().base.id;

  /** Own ops that the backend holds; whatever is not in it is sent (again, which is harmless). */
  let pushed = new Set<string>();
  /** Own ops whose content the backend refuses. They count here, hold up nothing, and are named on the screen. */
  const refused = new Map<string, Op>();
  let savedHeader: EventHeader | null = null;
  let slugWanted = false;
  let memory: { cursor: number; pull: PullMemory } | null = null;
  let lastPull = 0;
  let lastHoleCheck = -Infinity;
  /** A hole was found that could not be filled yet. */
  let isHoleLeft = false;
  let lastDeletionCheck = -Infinity;

  const unsentOps = () => log.getRecord().ops.filter(({ opId }) => !pushed.has(opId) && !refused.has(opId));

  async function findOrg(): Promise<string | null> {
    const { base } = log.getRecord();
    if (base.orgId !== 'local') return base.orgId;
    const orgId = await account.ensureOrg();
    if (!orgId) return null;
    log.setHeader({ ...log.getRecord().base, orgId });
    log.setUser(account.getState().userId);
    return orgId;
  }

  async function saveHeader(orgId: string) {
    const header = log.getRecord().base;
    if (header !== savedHeader) {
      await cloud.upsertTournament(orgId, header);
      savedHeader = header;
    }
    if (slugWanted) {
      slugWanted = false;
      await cloud.publishEventSlug(eventId).catch(() => {});
    }
  }

  /** One op that is refused for its content is found by halves; all others go out. */
  async function push(ops: Op[]): Promise<void> {
    if (ops.length === 0) return;
    try {
      await cloud.pushOpsToCloud(ops);
      for (const op of ops) pushed.add(op.opId);
    } catch (error) {
      if (!isContentRefused(error)) throw error;
      const [first] = ops;
      if (ops.length === 1) {
        refused.set(first!.opId, first!);
        return onRefused();
      }
      const half = Math.ceil(ops.length / 2);
      await push(ops.slice(0, half));
      await push(ops.slice(half));
    }
  }

  async function pull(isDeep: boolean) {
    const { ops: before, cursor = 0 } = log.getRecord();
    const known = new Set(before.map((op) => op.opId));
    // A copy: what a pull has noted counts only once its ops are in the log.
    const mem = memory?.cursor === cursor ? structuredClone(memory.pull) : newPullMemory(cursor);
    const pulling = cloud.pullOpsFromCloud(eventId, cursor, {
      mem,
      has: (opId) => known.has(opId),
      force: isDeep,
      now: time.now(),
    });
    const [pulled] = await Promise.all([pulling, checkDeletion()]);
    if (pulled.repaired > 0) {
      console.warn(`[sync] recovered ${pulled.repaired} op(s) the pull cursor had stepped over (committed late)`);
    }
    take(pulled.ops, pulled.maxSeq, mem);

    const isFilled = await fillHole(isDeep, pulled.maxSeq);
    lastPull = time.now();
    const pulledNew = isFilled || pulled.ops.some((op) => !known.has(op.opId));
    onPulled({ pulledAny: isFilled || pulled.ops.length > 0, pulledNew });
  }

  /** To a desk that only reads, a deleted event looks like one in which nothing happens. */
  async function checkDeletion() {
    if (time.now() - lastDeletionCheck < DELETION_CHECK_INTERVAL_MS) return;
    const deletedAt = await cloud.fetchTournamentDeletedAt(eventId).catch(() => null);
    if (deletedAt) throw new Error('TOURNAMENT_DELETED');
    lastDeletionCheck = time.now();
  }

  function take(ops: Op[], cursor: number, mem: PullMemory) {
    for (const op of ops) pushed.add(op.opId);
    log.merge(ops, cursor);
    memory = { cursor, pull: mem };
  }

  /** The server's count says whether either side misses something that no ordinary pass would ever bring. */
  async function fillHole(isDeep: boolean, upTo: number): Promise<boolean> {
    const { tournament, championId } = log.getFold();
    const roundsRun = tournament.rounds.length > 0 && !championId;
    if (!isDeep && !(roundsRun && time.now() - lastHoleCheck >= HOLE_CHECK_INTERVAL_MS)) return false;
    lastHoleCheck = time.now();
    const count = await cloud.countOpsUpToSeq(eventId, upTo).catch(() => null);
    const missing = count === null ? 0 : count - pushed.size;
    if (missing < 0) {
      // The event was deleted and restored meanwhile, by a desk that had not got everything.
      pushed = new Set();
      onMoreToSend();
    }
    isHoleLeft = missing > 0;
    if (!isHoleLeft) return false;
    const whole = await cloud.fetchAllOps(eventId);
    console.warn(`[sync] op_log hole: the server has ${missing} op(s) this laptop never received — full re-read`);
    const cursor = Math.max(upTo, whole.maxSeq);
    take(whole.ops, cursor, newPullMemory(cursor));
    isHoleLeft = false;
    return true;
  }

  return {
    /** False while there is no organization that the event could belong to. Deep: holes are looked for, too. */
    async pass(isDeep: boolean): Promise<boolean> {
      if (owner.whose() === 'unknown') await owner.ask();
      const orgId = owner.isCloudActive() ? await findOrg() : null;
      if (!orgId) return false;
      try {
        await saveHeader(orgId);
        await push(unsentOps());
        await pull(isDeep || isHoleLeft);
      } catch (error) {
        // The row that the ops belong to is gone or another organization's: write it again.
        if (['23503', '42501'].includes(errorCode(error))) savedHeader = null;
        throw error;
      }
      return true;
    },
    /** The next pass asks whether the event was deleted, however lately one did. */
    askForDeletion: () => void (lastDeletionCheck = -Infinity),
    /** Something of the event is not in the cloud yet. */
    isBehind: () => unsentOps().length > 0 || log.getRecord().base !== savedHeader,
    countUnsent: () => unsentOps().length + refused.size,
    getRefusedOps: () => [...refused.values()],
    isPushed: (opId: string) => pushed.has(opId),
    getLastPullAt: () => lastPull,
    /** After the event was undeleted: everything of it goes out again. */
    sendEverythingAgain({ withSlug }: { withSlug: boolean }) {
      pushed = new Set();
      savedHeader = null;
      memory = null;
      slugWanted = withSlug;
    },
  };
}
