/*
 * Holds the text about failed result writes together with the timer that tries them again. A call
 * of fail sets the text and plans a retry; a retry runs the callbacks given to onRetry, and clear
 * takes text, count and timer away. After ten timed retries the text changes to the one for giving
 * up, and a press or the page coming back online starts the count anew.
 */
import type { TimerHandle } from '../../../shared/timers';
import type { DeskContext } from '../context/deskContext';

export const STATS_RETRY_BASE_MS = 20_000;
export const STATS_RETRY_MAX_MS = 300_000;
export const STATS_RETRY_LIMIT = 10;

export const POINTS_LOCK_NOTE =
  'Season points lock 12 hours after this event’s points were first recorded (usually at the final) — get this laptop online and press Retry now before then; after that only an admin’s “Recalculate points” fixes them.';
export const STATS_RETRYING_TEXT = `Stats not saved to the cloud — points, career results or match history did not land. Retrying automatically; keep this tab open and online until this clears. ${POINTS_LOCK_NOTE}`;
export const STATS_GAVE_UP_TEXT = `Stats not saved to the cloud — automatic retries stopped after repeated failures. Check the connection, then retry (stats writes are safe to re-run). ${POINTS_LOCK_NOTE}`;
export const TOP_TEAMS_RETRYING_TEXT =
  'Vud Odiro results not saved to the cloud yet. Retrying automatically; keep this tab open until this clears.';
export const TOP_TEAMS_GAVE_UP_TEXT =
  'Vud Odiro results not saved to the cloud — automatic retries stopped after repeated failures. Check the connection, then press Retry now (safe to re-run). Results lock 12 hours after they were first recorded; after that only an admin can change them.';

/**
 * What the organizer reads while an event's results have not reached the cloud, and when to try again. Each event has
 * its own: only its own success clears it.
 */
export function createFailureBanner(context: DeskContext, gaveUpText: () => string, onChange: () => void) {
  const { time, page } = context;
  let text: string | null = null;
  let tries = 0;
  let timer: TimerHandle | null = null;
  const retries = new Set<() => void>();

  function cancelTimer() {
    if (timer !== null) time.clearTimer(timer);
    timer = null;
  }

  function schedule() {
    cancelTimer();
    if (tries >= STATS_RETRY_LIMIT) {
      text = gaveUpText();
      return;
    }
    // Tries 0 to 3 wait 20, 40, 80 and 160 seconds; from the fourth on, 320 and more are cut to
    // 300.
    timer = time.setTimer(
      () => {
        // Counted before retry, because the schedule inside it already takes its wait from the new
        // number.
        tries += 1;
        retry();
      },
      Math.min(STATS_RETRY_BASE_MS * 2 ** tries, STATS_RETRY_MAX_MS),
    );
  }

  function retry() {
    // Set again first: a retry that cannot even begin, because nobody is signed in, must not be the last one.
    if (text !== null) schedule();
    onChange();
    for (const run of retries) run();
  }

  function retryNow() {
    tries = 0;
    retry();
  }

  const unsubscribe = page.subscribe((signal) => {
    // Being online again matters only while a text stands; it then counts like a press and brings
    // back all ten tries.
    if (signal === 'online' && text) retryNow();
  });

  return {
    getText: () => text,
    /** Runs on every retry, timed or pressed. */
    onRetry: (run: () => void) => void retries.add(run),
    retryNow,
    fail(message: string) {
      // The text has to be set before schedule, which replaces it with the one for giving up once
      // the tries are used up.
      text = message;
      schedule();
      onChange();
    },
    clear() {
      // A success without an earlier failure ends here, so onChange is not called for nothing.
      if (text === null) return;
      text = null;
      tries = 0;
      cancelTimer();
      onChange();
    },
    stop() {
      cancelTimer();
      unsubscribe();
    },
  };
}

export type FailureBanner = ReturnType<typeof createFailureBanner>;
