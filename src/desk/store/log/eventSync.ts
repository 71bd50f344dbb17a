import { errorCode, errorMessage } from '../../../backend/client/backendErrors';
import { createListeners } from '../../../shared/createListeners';
import type { TimerHandle } from '../../../shared/timers';
import { createEventExchange, type ExchangeOptions } from './eventExchange';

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

/** Full: there is no room on the disk of the laptop that runs Korvanta. */
export type SyncOutcome = 'ok' | 'fail' | 'full' | 'slow';

/** Brings one event to what the other desks know, and them to what this one knows. One pass at a time. */
export function createEventSync({ log, owner, context, onPulled }: ExchangeOptions) {
  const { time, page } = context;
  const { notify, subscribe } = createListeners();

  /** The pass under way; it tells whether it ended well. */
  let running: Promise<boolean> | null = null;
  let deepNext = false;
  let lastStart = -Infinity;
  let lastOkStart = -Infinity;
  let lastOkEnd = 0;
  let lastFailure = -Infinity;
  let isDiskFull = false;
  let lastWake = -Infinity;
  let trouble: { since: number; fails: number; raised: boolean } | null = null;

  let scheduled: TimerHandle | null = null;
  let debounce: TimerHandle | null = null;
  let wanted = false;
  let isOpen = false;
  let stopped = false;

  function setTrouble(next: typeof trouble) {
    const before = trouble?.raised;
    trouble = next;
    if (before !== next?.raised) notify();
  }

  const exchange = createEventExchange({
    log,
    owner,
    context,
    onPulled,
    onRefused: notify,
    onMoreToSend: () => void (wanted = true),
  });

  function fail(error: unknown, isDeep: boolean) {
    lastFailure = time.now();
    isDiskFull = errorCode(error) === '53100';
    if (errorMessage(error).includes('TOURNAMENT_DELETED')) {
      log.setDeletedAt(new Date(context.clock()).toISOString());
      return setTrouble(null);
    }
    if (isDeep) deepNext = true;
    if (!page.isOnline()) return setTrouble(null);
    const { since, fails, raised } = trouble ?? { since: time.now(), fails: 0, raised: false };
    const isLong = fails + 1 >= SYNC_TROUBLE_FAILS && time.now() - since >= SYNC_TROUBLE_SPAN_MS;
    setTrouble({ since, fails: fails + 1, raised: raised || isLong });
  }

  /** One pass; a call while one runs changes nothing. Never rejects. */
  function sync(): Promise<boolean> {
    if (running) return running;
    if (log.isDeleted() || stopped || !owner.isCloudActive()) return Promise.resolve(false);
    const isDeep = deepNext;
    deepNext = false;
    lastStart = time.now();
    const started = lastStart;
    running = waitUntil(started + PASS_LIMIT_MS, exchange.pass(isDeep))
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
    exchange.askForDeletion();
    let started = false;
    for (;;) {
      if (lastOkStart >= since) return 'ok';
      if (lastFailure >= since) return isDiskFull ? 'full' : 'fail';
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
    subscribe,
    getLastOkAt: () => lastOkEnd,
    getTroubleSince: () => (trouble?.raised ? trouble.since : null),
    /** Something of the event is not in the cloud yet, or a pass is still under way. */
    isBehind: () => running !== null || exchange.isBehind(),
    countUnsent: exchange.countUnsent,
    getRefusedOps: exchange.getRefusedOps,
    isPushed: exchange.isPushed,
    getLastPullAt: exchange.getLastPullAt,
    sendEverythingAgain: exchange.sendEverythingAgain,
    setOpen(open: boolean) {
      if (open && !isOpen) void sync();
      isOpen = open;
      schedule();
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
