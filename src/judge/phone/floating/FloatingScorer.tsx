/*
 * Ties the floating scorer's life to the judging screen. One effect starts it while the switch is
 * on and ends it on cleanup, one hands it fresh session data after each render, and one tells it
 * whether a match is open and the page visible. They share the `floating` ref and run in the order
 * written, so the scorer exists before `follow` is first called.
 */
import { useEffect, useRef } from 'react';
import { floatingScorerApi } from '../../../platform/floatingScorer';
import { steadyNow } from '../../../shared/timers';
import { isPairLost, type Judging, type JudgingState } from '../judging';
import { onBubbleScreen } from './bubbleScreen';
import { directSendTargets } from './directSend';
import type { BubbleSession } from './finishBubble';
import { startFloatingScorer, type FloatingScorer as Floating } from './startFloatingScorer';

type FloatingScorerProps = {
  isOn: boolean;
  judging: Judging;
  state: JudgingState;
  /** A match is open. */
  isScoring: boolean;
};

/** Shows nothing here: it floats over the phone's camera. */
export function FloatingScorer({ isOn, judging, state, isScoring }: FloatingScorerProps) {
  const floating = useRef<Floating | null>(null);
  const session = useRef(sessionOf(judging, state));
  // Has no dependency list on purpose: it runs after each render, and stores the session before
  // pushing so that the push reads the new one.
  useEffect(() => {
    session.current = sessionOf(judging, state);
    floating.current?.push();
  });

  useEffect(() => {
    // One that an earlier page left running.
    if (!isOn) return floatingScorerApi.stop();
    const started = startFloatingScorer({
      judging,
      // Read through the ref, so a state change does not restart the scorer.
      session: () => session.current,
      targets: () => directSendTargets(judging.link.pathStatus(), steadyNow()),
    });
    floating.current = started;
    const stopListening = onBubbleScreen(started.push);
    return () => {
      // Unsubscribed first, so that no screen change can push into a scorer that has ended.
      stopListening();
      started.end();
      floating.current = null;
    };
  }, [judging, isOn]);

  // Depends on `judging` and `isOn` too, because a newly started scorer has to be told the current
  // situation.
  useEffect(() => {
    const follow = () => void floating.current?.follow(isScoring, document.visibilityState === 'visible');
    follow();
    document.addEventListener('visibilitychange', follow);
    return () => document.removeEventListener('visibilitychange', follow);
  }, [judging, isOn, isScoring]);
  return null;
}

/**
 * A phone without a token counts as denied and never as `wrongKey`. `voided` is the label of the
 * newest unread note, or null when there is none.
 */
function sessionOf({ judge }: Judging, state: JudgingState): BubbleSession {
  const { status, hasDesk, isDenied, wrongLaptop, delivery } = state;
  const hasKey = judge.token !== '';
  return {
    conn: status,
    orgPresent: hasDesk,
    denied: isDenied || !hasKey,
    wrongKey: wrongLaptop !== null && hasKey,
    delivery: delivery.state,
    voided: delivery.notes.findLast(({ isRead }) => !isRead)?.label ?? null,
    undoChip: delivery.undoChip,
    lostPair: isPairLost(state),
  };
}
