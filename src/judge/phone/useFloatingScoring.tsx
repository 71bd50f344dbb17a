/*
 * Gives the match list a switch and the page a floating scorer, both loaded on demand and both
 * null where the platform has none. The switch's value lives in React state for drawing and is
 * also handed to the platform module.
 */
import { lazy, Suspense, useState, type ReactNode } from 'react';
import { floatingScorerAvailable, isFloatingScorerOn, setFloatingScorerOn } from '../../platform/floatingSwitch';
import type { Judging, JudgingState } from './judging';

/**
 * A failed load resolves to a component that draws nothing, so a missing chunk does not throw into
 * the judge's page.
 */
const FloatingScorer = lazy(() =>
  import('./floating/FloatingScorer').then(
    (loaded) => ({ default: loaded.FloatingScorer }),
    () => ({ default: () => null }),
  ),
);
const FloatingScorerCard = lazy(() =>
  import('./floating/FloatingScorerCard').then(
    (loaded) => ({ default: loaded.FloatingScorerCard }),
    () => ({ default: () => null }),
  ),
);

type Floating = { /** Its switch, for the match list. */ card: ReactNode; scorer: ReactNode };

/** The scorer that floats over the phone's camera. Only the app has it, and only there its code is loaded. */
export function useFloatingScoring(judging: Judging, state: JudgingState, isScoring: boolean): Floating {
  const [isAvailable] = useState(floatingScorerAvailable);
  const [isOn, setOn] = useState(isFloatingScorerOn);
  // Stands after both hooks, whose calls must not depend on a condition.
  if (!isAvailable) return { card: null, scorer: null };

  const change = (on: boolean) => {
    setFloatingScorerOn(on);
    setOn(on);
  };
  // Without `speaksTaps` the card goes, but the scorer stays mounted with `isOn` false.
  return {
    card: state.speaksTaps && (
      <Suspense>
        <FloatingScorerCard on={isOn} onChange={change} />
      </Suspense>
    ),
    scorer: (
      <Suspense>
        <FloatingScorer isOn={isOn && state.speaksTaps} judging={judging} state={state} isScoring={isScoring} />
      </Suspense>
    ),
  };
}
