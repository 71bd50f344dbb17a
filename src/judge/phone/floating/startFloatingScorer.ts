/*
 * Keeps the platform's floating scorer in step with the open match and answers the presses made on
 * it. `push` builds the view and sends it out when it differs from the last one, while `hear`
 * filters a press, runs it through the open screen and replies with the outcome and the messages
 * it produced. `follow` starts and stops the scorer and must be told of changes in both match and
 * visibility. These closures share the variables at the top of the function, so `end` has to be
 * called to drop the listeners and the alarm.
 */
import { flushSync } from 'react-dom';
import { isRecord } from '../../../shared/isRecord';
import { resolveTimers, type Timers } from '../../../shared/timers';
import { floatingScorerApi, type PostTarget } from '../../../platform/floatingScorer';
import { createAlarms } from '../../channel/alarms';
import type { JudgeWire } from '../../channel/messages';
import type { Judging } from '../judging';
import { openBubbleScreen, type BubblePress, type BubbleScreen } from './bubbleScreen';
import type { ScreenView } from './bubbleView';
import { claimBeatMessage, directSendBundle, liveMessage } from './directSend';
import { bubbleAlertKey, bumpAlertCounter, finishBubbleView, type BubbleSession } from './finishBubble';
import { soloBubblePress, soloBubbleView } from './soloBubble';
import { teamBubblePress, teamBubbleView } from './teamBubble';

const PENDING_STALE_MS = 6000;
const MAX_AGE_MS = 1000;
const MAX_AHEAD_MS = 5000;
const KEPT_PRESSES = 64;

export type FloatingScorer = ReturnType<typeof startFloatingScorer>;

type Parts = Partial<Timers> & {
  judging: Judging;
  session: () => BubbleSession;
  /** Where the app posts by itself. */
  targets: () => PostTarget[];
};

/** The scorer over the camera, for as long as the judge has it switched on. */
export function startFloatingScorer({ judging, session, targets, ...given }: Parts) {
  const timers = resolveTimers(given);
  const { now } = timers;
  const api = floatingScorerApi;
  const { link } = judging;
  const alarms = createAlarms<'stale'>(timers);
  const seen = new Set<string>();
  /** Null: an earlier page may have left one running. */
  let isStarted: boolean | null = null;
  // Set by what `api.start()` reports. While it is false, no beat is handed over and answers carry
  // no messages to send.
  let isDirect = false;
  let pushed = '';
  let beaten: string | null = null;
  let pendingSince: number | null = null;
  let alert = { key: '', count: 0 };

  /** Whether taps have waited for too long; when they haven't yet, it looks again. */
  function isPendingStale(view: ScreenView | null): boolean {
    // Having nothing pending resets the clock, so a later wait is measured from its own beginning.
    if (!view?.pending) {
      pendingSince = null;
      alarms.cancel('stale');
      return false;
    }
    // Keeps the first moment of the wait. If that was 10000 and it is now 12000, 2000 ms have
    // passed and the alarm is set for 4050 ms; the extra 50 makes the next look land beyond the
    // 6000 limit.
    pendingSince ??= now();
    const waited = now() - pendingSince;
    if (waited >= PENDING_STALE_MS) return true;
    alarms.set('stale', PENDING_STALE_MS - waited + 50, push);
    return false;
  }

  function push() {
    const view = viewOf(openBubbleScreen());
    const about = session();
    const pendingStale = isPendingStale(view);
    const key = bubbleAlertKey(about, view);
    // Compares with the previous key, so it has to run before `alert` is replaced, and before the
    // view is finished, which carries the count.
    alert = { key, count: bumpAlertCounter(alert.key, alert.count, key) };
    const shown = finishBubbleView(about, view, { pendingStale, alert: alert.count, direct: isDirect });
    const text = JSON.stringify(shown);
    // Safe to call after any change: an identical view costs nothing beyond building it.
    if (text === pushed) return;
    pushed = text;
    api.push(shown);
  }

  // Skips a beat equal to the last one handed over, unless forced, as happens when the page goes
  // out of sight.
  function handOverBeat(isForced = false) {
    if (!isDirect) return;
    const beat = claimBeatMessage(link.claimBeat(), targets());
    const text = JSON.stringify(beat);
    if (!isForced && text === beaten) return;
    beaten = text;
    api.beat(beat);
  }

  /** What the judge's screen makes of a press, with every write that comes of it. */
  function take(press: BubblePress) {
    const wires: JudgeWire[] = [];
    const shown: JudgeWire[] = [];
    // Collects what is written while the press is handled. Live messages are kept apart because
    // the latest one is enough, whereas the others all go into the bundle.
    const stop = judging.onWire((wire, isLive) => void (isLive ? shown : wires).push(wire));
    try {
      // The screen changes before the answer is made: what it sends by itself belongs to this press.
      const answer = flushSync(() => answerOf(press, openBubbleScreen()));
      return { answer, wires, live: shown.at(-1) };
    } catch (error) {
      // Messages written before the failure are still returned, so they aren't lost to the answer.
      console.error('[judge]', error);
      return { answer: { ok: false, msg: 'Not counted — open Korvanta' }, wires, live: shown.at(-1) };
    } finally {
      // Without this the listener would go on collecting messages from later presses and taps.
      stop();
    }
  }

  function hear(detail: unknown) {
    link.wake();
    if (!isRecord(detail)) return;
    const { sid, seq, at } = detail;
    const key = `${String(sid)}:${String(seq)}`;
    // A repeat of a press already heard gets no second answer and no second tap. The key is
    // remembered before the age check, so a repeated stale press is dropped as well.
    if (seen.has(key)) return;
    seen.add(key);
    // A Set iterates in insertion order, so the first value is the oldest: the 65th key pushes out
    // the first.
    if (seen.size > KEPT_PRESSES) seen.delete(seen.values().next().value!);
    if (isStalePress(at, Date.now())) return api.answer({ seq, ok: false, msg: 'Not counted — tap again' });
    const { answer, wires, live } = take(detail as BubblePress);
    const to = isDirect ? targets() : [];
    const send = isDirect && wires.length > 0 ? directSendBundle(wires, link.unackedWires(), to) : undefined;
    const shown = liveMessage(live, to);
    api.answer({ seq, ...answer, ...(send && { send }), ...(shown && { live: shown }) });
    handOverBeat();
  }

  const stopHearing = [api.onPress(hear), api.onWake(() => link.wake())];

  return {
    push,
    /** A match was opened or closed, or the page came into view or went behind the camera. */
    async follow(isScoring: boolean, isVisible: boolean) {
      if (!isVisible) return handOverBeat(true);
      // The initial null equals neither true nor false, so the first visible call goes through,
      // and with no match open it stops a scorer left over from before.
      if (isScoring === isStarted) return;
      isStarted = isScoring;
      beaten = null;
      if (!isScoring) {
        isDirect = false;
        return api.stop();
      }
      // Forgetting the last view makes `push` send one even if it is unchanged, so that the scorer
      // has something to show when it starts.
      pushed = '';
      push();
      const { started, direct } = await api.start();
      // The match may have been closed during the wait. Applying the result then would mark a
      // stopped scorer as running.
      if (!isStarted) return;
      // A start that didn't succeed leaves this false, so the next `follow` with an open match
      // tries again.
      isStarted = started;
      isDirect = direct;
      // If the page was hidden during the wait, that call to `follow` handed over nothing, as
      // `isDirect` was still false.
      if (document.visibilityState !== 'visible') handOverBeat(true);
    },
    end() {
      alarms.cancelAll();
      stopHearing.forEach((stop) => stop());
      api.stop();
    },
  };
}

/** A press that was held up may belong to a battle long decided. */
export function isStalePress(at: unknown, now: number): boolean {
  // Written as a negation so that a missing time or NaN counts as stale. With `now` at 11000, a
  // press from 10000 passes and one from 9999 doesn't; a time ahead by up to 5000 ms is tolerated.
  return !(typeof at === 'number' && now - at <= MAX_AGE_MS && at - now <= MAX_AHEAD_MS);
}

function viewOf(screen: BubbleScreen | null): ScreenView | null {
  if (!screen) return null;
  return screen.kind === 'solo' ? soloBubbleView(screen.input) : teamBubbleView(screen.input);
}

function answerOf(press: BubblePress, screen: BubbleScreen | null): { ok: boolean; msg: string } {
  if (press.act === 'undoConfirm') return { ok: false, msg: 'Undo it in Korvanta' };
  if (!screen) return { ok: false, msg: 'Open Korvanta to pick a match' };
  const result = screen.kind === 'solo' ? soloBubblePress(press, screen.input) : teamBubblePress(press, screen.input);
  if ('no' in result) return { ok: false, msg: result.no };
  // Carries out the accepted action on the screen. The `kind` checks narrow the type, as board
  // actions exist on the team screen alone; a falsy result is reported as not counted.
  const done = () => {
    switch (result.do) {
      case 'tap':
      case 'battle':
        return screen.tap(result.side, result.kind);
      case 'undo':
      case 'undoBattle':
        return screen.undo();
      case 'board':
        return screen.kind === 'team' && screen.confirmBoard(result.side);
      case 'undoBoard':
        return screen.kind === 'team' && screen.undoBoard(result.n);
    }
  };
  return done() ? { ok: true, msg: result.msg } : { ok: false, msg: 'Not counted — open Korvanta' };
}
