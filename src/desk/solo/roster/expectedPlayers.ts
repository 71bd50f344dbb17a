import { OFFLINE } from '../../../backend/client/request';
import type { EventRegistration, PreregDeskStatus } from '../../../backend/events/registrations';
import { createListeners } from '../../../shared/createListeners';
import { errorMessageText } from '../../../shared/errorMessage';
import { inTime } from '../../../shared/inTime';
import type { TimerHandle, Timers } from '../../../shared/timers';
import type { TournamentSession } from '../../store/deskStore';

const LIST_EVERY_MS = 5 * 60_000;
const LIST_AGE_ON_RETURN_MS = 60_000;
const STATUS_EVERY_MS = { busy: 30_000, quiet: 5 * 60_000 };
const STATUS_AGE_ON_RETURN_MS = 30_000;

const LOCK_FAILED_TEXT = 'Could not change pre-registration — check your connection and try again.';

type ExpectedState = {
  rows: EventRegistration[];
  /** Pre-registrations that the server counts and the list doesn't hold yet. */
  newCount: number;
  status: PreregDeskStatus | null;
  busy: boolean;
  error: string | null;
};

type Calls = Pick<TournamentSession, 'listExpected' | 'preregStatus' | 'setPreregLock'>;

/**
 * Who pre-registered for the event, and whether phones still can. The small status is asked for often; the list, which
 * may hold hundreds of decks, only when the status shows that it changed.
 */
export function createExpectedPlayers(calls: Calls, time: Timers, isVisible: () => boolean) {
  const { notify, subscribe } = createListeners();
  let state: ExpectedState = { rows: [], newCount: 0, status: null, busy: false, error: null };
  /** Changes with each start: what an earlier one asked for is no longer wanted. */
  let run: symbol | null = null;
  let listTimer: TimerHandle | null = null;
  let statusTimer: TimerHandle | null = null;

  let listLoaded = false;
  let listAskedAt = -Infinity;
  let listUnderWay: Promise<void> | null = null;
  let statusAskedAt = -Infinity;
  let statusFailed = false;
  /** The signature of the registrations that the list is known to hold, and the newest one heard. */
  let listSignature: string | null = null;
  let signature: string | null = null;

  const going = () => state.rows.filter(({ droppedAt }) => !droppedAt).length;

  function set(change: Partial<ExpectedState>) {
    state = { ...state, ...change };
    state.newCount = listLoaded ? Math.max(0, (state.status?.going ?? 0) - going()) : 0;
    notify();
  }

  const pullList = () => (listUnderWay ??= readList());

  async function readList() {
    const asking = run;
    listAskedAt = time.now();
    const signatureThen = signature;
    try {
      const rows = await calls.listExpected();
      if (run !== asking) return;
      listLoaded = true;
      listSignature = signatureThen ?? listSignature;
      set({ rows });
    } catch {
      // The old list is still of use.
    } finally {
      if (run === asking) listUnderWay = null;
    }
  }

  function takeStatus(status: PreregDeskStatus | null, isForced: boolean) {
    statusFailed = false;
    set({ status });
    if (!status) return;
    signature = status.rsvpSig;
    listSignature ??= signature;
    const isChanged = signature !== listSignature || status.going !== going();
    const leastAge = Math.min(120_000, Math.max(30_000, 400 * state.rows.length));
    if (isChanged && (isForced || time.now() - listAskedAt >= leastAge)) void pullList();
  }

  async function askStatus({ isForced = false } = {}) {
    const asking = run;
    statusAskedAt = time.now();
    try {
      const status = await calls.preregStatus();
      if (run === asking) takeStatus(status, isForced);
    } catch {
      statusFailed = true;
    }
    if (run === asking) planStatus();
  }

  function pollList() {
    listTimer = time.setTimer(() => {
      if (isVisible()) void pullList();
      pollList();
    }, LIST_EVERY_MS);
  }

  /** A hidden page asks nothing; it catches up when it is looked at again. */
  function planStatus() {
    if (statusTimer !== null) time.clearTimer(statusTimer);
    if (!run) return;
    const isBusy = statusFailed || state.status?.accepting;
    const wait = isBusy ? STATUS_EVERY_MS.busy : STATUS_EVERY_MS.quiet;
    statusTimer = time.setTimer(() => (isVisible() ? void askStatus() : planStatus()), wait);
  }

  return {
    getState: () => state,
    subscribe,

    start() {
      run = Symbol('run');
      listUnderWay = null;
      void pullList();
      pollList();
      void askStatus();
      return () => {
        run = null;
        if (listTimer !== null) time.clearTimer(listTimer);
        if (statusTimer !== null) time.clearTimer(statusTimer);
      };
    },

    refresh: () => void pullList(),

    /** The page is looked at again. */
    lookAgain() {
      if (!run || !isVisible()) return;
      if (time.now() - listAskedAt > LIST_AGE_ON_RETURN_MS) void pullList();
      if (time.now() - statusAskedAt > STATUS_AGE_ON_RETURN_MS) void askStatus();
    },

    /** The player's pre-registration as it is now, since many sign up or change their decks on the way to the desk. */
    async find(isPlayer: (row: EventRegistration) => boolean): Promise<EventRegistration | undefined> {
      const known = state.rows.find(isPlayer);
      const renewed = askStatus({ isForced: true })
        .then(() => listUnderWay)
        .then(() => true);
      // Where nobody answers, only the first of a queue waits for it.
      if (known && statusFailed) return known;
      if (!(await inTime(renewed, false, undefined, time))) statusFailed = true;
      return state.rows.find(isPlayer);
    },

    async setLock(locked: boolean) {
      set({ busy: true, error: null });
      statusAskedAt = time.now();
      try {
        takeStatus(await calls.setPreregLock(locked), true);
      } catch (error) {
        const text = errorMessageText(error);
        set({ error: text && text !== OFFLINE ? text : LOCK_FAILED_TEXT });
      }
      set({ busy: false });
      planStatus();
    },

    /** What this desk knows at once, before the list is pulled again. */
    markCheckedIn(isPlayer: (row: EventRegistration) => boolean) {
      const checkedInAt = new Date(time.now()).toISOString();
      set({
        rows: state.rows.map((row) =>
          isPlayer(row)
            ? { ...row, checkedInAt: row.checkedInAt ?? checkedInAt, droppedAt: null, dropReason: null }
            : row,
        ),
      });
    },
  };
}

export type ExpectedPlayers = ReturnType<typeof createExpectedPlayers>;
