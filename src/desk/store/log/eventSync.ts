import { errorCode, errorMessage, isContentRefused } from '../../../backend/client/backendErrors';
import { newPullMemory, type PullMemory } from '../../../backend/events/opLog';
import type { EventHeader } from '../../../engine/model/event';
import type { Op } from '../../../engine/ops/op';
import type { TimerHandle } from '../../../shared/timers';
import type { DeskContext } from '../context/deskContext';
import type { EventLog } from './eventLog';

export const HOLE_CHECK_INTERVAL_MS = 60_000;
const DELETION_CHECK_INTERVAL_MS = 60_000;
export const HEARTBEAT_SYNC_GAP_MS = 15_000;
export const SYNC_TROUBLE_FAILS = 3;
export const SYNC_TROUBLE_SPAN_MS = 25_000;
const SYNC_DEBOUNCE_MS = 1500;
const SYNC_NOW_MS = 8000;
/** A connection that died without a word would otherwise hold every later pass for many minutes. */
const PASS_LIMIT_MS = 60_000;
const ROSTER_SYNC_MS = 4000;
const ROUNDS_SYNC_MS = 15_000;
const WAKE_GAP_MS = 5000;

export type SyncOutcome = 'ok' | 'fail' | 'slow';

type SyncOptions = {
  log: EventLog;
  context: DeskContext;
  /** A pass ended well; `pulledNew` tells whether it brought ops that this desk did not hold. */
  onPulled: (result: { pulledAny: boolean; pulledNew: boolean }) => void;
};

/** Brings one event to what the other desks know, and them to what this one knows. One pass at a time. */
export function createEventSync({ log, context, onPulled }: SyncOptions) {
  const { time, cloud, account, page } = context;
  const eventId = log.getRecord().base.id;
  const listeners = new Set<() => void>();

  /** The pass under way; it tells whether it ended well. */
  let running: Promise<boolean> | null = null;
  let deepNext = false;
  let lastStart = -Infinity;
  let lastOkStart = -Infinity;
  let lastOkEnd = 0;
  let lastFailure = -Infinity;
  let lastPull = 0;
  let lastHoleCheck = -Infinity;
  let lastDeletionCheck = -Infinity;
  let lastWake = -Infinity;

  /** Own ops that the backend holds; whatever is not in it is sent (again, which is harmless). */
  let pushed = new Set<string>();
  /** Own ops whose content the backend refuses. They count here, hold up nothing, and are named on the screen. */
  const refused = new Map<string, Op>();
  let savedHeader: EventHeader | null = null;
  let slugWanted = false;
  let memory: { cursor: number; pull: PullMemory } | null = null;
  let trouble: { since: number; fails: number; raised: boolean } | null = null;

  let scheduled: TimerHandle | null = null;
  let debounce: TimerHandle | null = null;
  let wanted = false;
  let isOpen = false;
  let stopped = false;

  const notify = () => listeners.forEach((listener) => listener());

  function setTrouble(next: typeof trouble) {
    const before = trouble?.raised;
    trouble = next;
    if (before !== next?.raised) notify();
  }

  const unsentOps = () => log.getRecord().ops.filter(({ opId }) => !pushed.has(opId) && !refused.has(opId));

  async function findOrg(): Promise<string | null> {
    const { base } = log.getRecord();
    if (base.orgId !== 'local') return base.orgId;
    const orgId = await account.ensureOrg();
    if (orgId) log.setHeader({ ...log.getRecord().base, orgId });
    return orgId;
  }

  /** False while there is no organization that the event could belong to. */
  async function exchange(isDeep: boolean): Promise<boolean> {
    const orgId = await findOrg();
    if (!orgId) return false;
    const header = log.getRecord().base;
    if (header !== savedHeader) {
      await cloud.upsertTournament(orgId, header);
      savedHeader = header;
    }
    if (slugWanted) {
      slugWanted = false;
      await cloud.publishEventSlug(eventId).catch(() => {});
    }

    await push(unsentOps());

    const { ops: before, cursor = 0 } = log.getRecord();
    const known = new Set(before.map((op) => op.opId));
    // A copy: what a pull has noted counts only once its ops are in the log.
    const pull = memory?.cursor === cursor ? structuredClone(memory.pull) : newPullMemory(cursor);
    const pulling = cloud.pullOpsFromCloud(eventId, cursor, {
      mem: pull,
      has: (opId) => known.has(opId),
      force: isDeep,
      now: time.now(),
    });
    const [pulled] = await Promise.all([pulling, checkDeletion()]);
    if (pulled.repaired > 0) {
      console.warn(`[sync] recovered ${pulled.repaired} op(s) the pull cursor had stepped over (committed late)`);
    }
    take(pulled.ops, pulled.maxSeq, pull);

    const isFilled = await fillHole(isDeep, pulled.maxSeq);
    lastPull = time.now();
    const pulledNew = isFilled || pulled.ops.some((op) => !known.has(op.opId));
    onPulled({ pulledAny: isFilled || pulled.ops.length > 0, pulledNew });
    return true;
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
        return notify();
      }
      const half = Math.ceil(ops.length / 2);
      await push(ops.slice(0, half));
      await push(ops.slice(half));
    }
  }

  /** To a desk that only reads, a deleted event looks like one in which nothing happens. */
  async function checkDeletion() {
    if (time.now() - lastDeletionCheck < DELETION_CHECK_INTERVAL_MS) return;
    const deletedAt = await cloud.fetchTournamentDeletedAt(eventId).catch(() => null);
    if (deletedAt) throw new Error('TOURNAMENT_DELETED');
    lastDeletionCheck = time.now();
  }

  function take(ops: Op[], cursor: number, pull: PullMemory) {
    for (const op of ops) pushed.add(op.opId);
    log.merge(ops, cursor);
    memory = { cursor, pull };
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
      wanted = true;
    }
    if (missing <= 0) return false;
    const whole = await cloud.fetchAllOps(eventId).catch((error: unknown) => {
      deepNext = true;
      throw error;
    });
    console.warn(`[sync] op_log hole: the server has ${missing} op(s) this laptop never received — full re-read`);
    const cursor = Math.max(upTo, whole.maxSeq);
    take(whole.ops, cursor, newPullMemory(cursor));
    return true;
  }

  function fail(error: unknown, isDeep: boolean) {
    lastFailure = time.now();
    if (errorMessage(error).includes('TOURNAMENT_DELETED')) {
      log.setDeletedAt(new Date(context.clock()).toISOString());
      return setTrouble(null);
    }
    // The row that the ops belong to is gone or another organization's: write it again.
    if (['23503', '42501'].includes(errorCode(error))) savedHeader = null;
    if (isDeep) deepNext = true;
    if (!page.isOnline()) return setTrouble(null);
    const { since, fails, raised } = trouble ?? { since: time.now(), fails: 0, raised: false };
    const isLong = fails + 1 >= SYNC_TROUBLE_FAILS && time.now() - since >= SYNC_TROUBLE_SPAN_MS;
    setTrouble({ since, fails: fails + 1, raised: raised || isLong });
  }

  /** One pass; a call while one runs changes nothing. Never rejects. */
  function sync(): Promise<boolean> {
    if (running) return running;
    if (log.isDeleted() || stopped || !account.getState().cloudActive) return Promise.resolve(false);
    const isDeep = deepNext;
    deepNext = false;
    lastStart = time.now();
    const started = lastStart;
    running = waitUntil(started + PASS_LIMIT_MS, exchange(isDeep))
      .then(
        (isDone) => {
          if (isDone === null) fail(new Error('no answer'), isDeep);
          if (!isDone) return false;
          lastOkEnd = time.now();
          lastOkStart = started;
          setTrouble(null);
          return true;
        },
        (error: unknown) => {
          fail(error, isDeep);
          return false;
        },
      )
      .finally(() => {
        running = null;
        notify();
        runWanted();
      });
    return running;
  }

  function runWanted() {
    if (!wanted || running) return;
    wanted = false;
    void sync();
  }

  /** The promise's answer, or null when the deadline comes first. */
  const waitUntil = (deadline: number, promise: Promise<boolean>) =>
    new Promise<boolean | null>((resolve, reject) => {
      const timer = time.setTimer(() => resolve(null), Math.max(0, deadline - time.now()));
      void promise.then(resolve, reject).finally(() => time.clearTimer(timer));
    });

  /** True when a pass that began after this call ended well within eight seconds. */
  async function syncNow({ deep = false } = {}): Promise<boolean> {
    const deadline = time.now() + SYNC_NOW_MS;
    if (deep) deepNext = true;
    // The pass under way may have passed by what the caller wants to know.
    if (running && (await waitUntil(deadline, running)) === null) return false;
    return (await waitUntil(deadline, sync())) === true;
  }

  async function syncOutcome(since: number, waitMs: number): Promise<SyncOutcome> {
    const deadline = time.now() + waitMs;
    lastDeletionCheck = -Infinity;
    let started = false;
    for (;;) {
      if (lastOkStart >= since) return 'ok';
      if (lastFailure >= since) return 'fail';
      if (time.now() >= deadline) return running ? 'slow' : 'fail';
      if (!running && started) return 'fail';
      started ||= !running;
      await waitUntil(deadline, running ?? sync());
    }
  }

  function clearDebounce() {
    if (debounce !== null) time.clearTimer(debounce);
    debounce = null;
  }

  /** After an op: at once when other desks must not act on an older view, else when the tapping pauses. */
  function syncSoon(isUrgent: boolean) {
    if (stopped) return;
    if (isUrgent) {
      clearDebounce();
      if (!wanted && !running) void Promise.resolve().then(runWanted); // with what the same action still appends
      wanted = true;
      return;
    }
    if (wanted) return;
    clearDebounce();
    debounce = time.setTimer(() => {
      debounce = null;
      if (running) wanted = true;
      else void sync();
    }, SYNC_DEBOUNCE_MS);
  }

  /** While the event is open: every few seconds; once left, only until everything is out. */
  function schedule() {
    if (scheduled !== null) time.clearTimer(scheduled);
    scheduled = null;
    if (stopped) return;
    const hasRounds = log.getEvent().rounds.length > 0;
    scheduled = time.setTimer(
      () => {
        if (!isOpen || page.isVisible() || context.judges.isServingJudges()) void sync();
        schedule();
      },
      isOpen && !hasRounds ? ROSTER_SYNC_MS : ROUNDS_SYNC_MS,
    );
  }

  const unsubscribePage = page.subscribe((signal) => {
    const now = time.now();
    if (signal === 'online' || signal === 'offline') setTrouble(null);
    if (signal === 'heartbeat') {
      const isDue = !page.isVisible() && context.judges.isServingJudges() && now - lastStart >= HEARTBEAT_SYNC_GAP_MS;
      if (isOpen && isDue) void sync();
    } else if ((signal === 'online' || signal === 'visible') && now - lastWake >= WAKE_GAP_MS) {
      lastWake = now;
      void sync();
    }
  });

  return {
    sync,
    syncNow,
    syncOutcome,
    syncSoon,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    getLastOkAt: () => lastOkEnd,
    getLastPullAt: () => lastPull,
    getTroubleSince: () => (trouble?.raised ? trouble.since : null),
    /** Something of the event is not in the cloud yet, or a pass is still under way. */
    isBehind: () => running !== null || unsentOps().length > 0 || log.getRecord().base !== savedHeader,
    countUnsent: () => unsentOps().length + refused.size,
    getRefusedOps: () => [...refused.values()],
    isPushed: (opId: string) => pushed.has(opId),
    setOpen(open: boolean) {
      if (open && !isOpen) void sync();
      isOpen = open;
      schedule();
    },
    /** After the event was undeleted: everything of it goes out again. */
    sendEverythingAgain({ withSlug }: { withSlug: boolean }) {
      pushed = new Set();
      savedHeader = null;
      memory = null;
      slugWanted = withSlug;
    },
    stop() {
      stopped = true;
      clearDebounce();
      if (scheduled !== null) time.clearTimer(scheduled);
      unsubscribePage();
    },
  };
}

export type EventSync = ReturnType<typeof createEventSync>;
