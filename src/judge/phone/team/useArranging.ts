import { useCallback, useEffect, useState } from 'react';
import type { Side } from '../../../engine/model/event';
import { historyMarks } from '../useJudgeBack';

const stepBack = () => {
  if (historyMarks()?.kvtArrange) history.back();
};

/** The side whose captain has the phone. The Back button closes that screen, and only that. */
export function useArranging() {
  const [side, setSide] = useState<Side | null>(null);
  const isOpen = side !== null;
  useEffect(() => {
    if (!isOpen) return;
    if (!historyMarks()?.kvtArrange) history.pushState({ kvtArrange: true }, '');
    const popped = () => historyMarks()?.kvtArrange || setSide(null);
    window.addEventListener('popstate', popped);
    return () => {
      window.removeEventListener('popstate', popped);
      stepBack();
    };
  }, [isOpen]);
  return { side, arrange: setSide, close: useCallback(() => setSide(null), []) };
}
