import { useEffect, useEffectEvent } from 'react';
import { useAskBeforeLeaving } from '../../../kit/hooks/useAskBeforeLeaving';
import { pushBackHandler } from '../../../platform/backHandlers';

type Unsaved = 'typed' | 'saving';

/** Matches whose score is typed over or being saved: until that is done, whatever comes next takes the old one. */
const unsaved = new Map<string | null, Unsaved>();

/** While the panel holds such a score, nobody goes on without a question. The phone's Back closes the panel only. */
export function useUnsavedCorrection(matchId: string, state: Unsaved | null, onBack: () => void) {
  useAskBeforeLeaving(state !== null);
  const back = useEffectEvent(onBack);
  useEffect(() => {
    if (!state) return;
    unsaved.set(matchId, state);
    const stopCatchingBack = pushBackHandler(() => back());
    return () => {
      unsaved.delete(matchId);
      stopCatchingBack();
    };
  }, [matchId, state]);
}

/** It was saved or given up, and its panel closes. */
export const settleCorrection = (matchId: string) => void unsaved.delete(matchId);

export const isCorrectionUnsaved = (matchId: string | null) => unsaved.has(matchId);

function mayLeave(corrections: (Unsaved | undefined)[]): boolean {
  // Two seconds at most, and neither answer would be right: such a press does nothing.
  if (corrections.includes('saving')) return false;
  const question = "The corrected score isn't saved yet. Go on with the old one?";
  return !corrections.includes('typed') || window.confirm(question);
}
/** Asked before the panel of this match closes. */
export const mayCloseMatch = (matchId: string | null) => mayLeave([unsaved.get(matchId)]);
/** Asked before the event goes on from its results, or something else takes the place of the open tab. */
export const mayGoOn = () => mayLeave([...unsaved.values()]);
