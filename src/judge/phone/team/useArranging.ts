import { useCallback, useEffect, useState } from 'react';
import type { Side } from '../../../engine/model/event';
import { goBack, historyMarks, pushScreen } from '../useJudgeBack';

const dropEntry = () => void (historyMarks().kvtArrange && goBack());

/** The side whose captain has the phone. The Back button closes that screen, and only that. */
export function useArranging() {
  const [side, setSide] = useState<Side | null>(null);
  const isOpen = side !== null;
  useEffect(() => {
    // After a reload the captain's screen is closed.
    if (!isOpen) return dropEntry();
    pushScreen('kvtArrange');
    const popped = () => historyMarks().kvtArrange || setSide(null);
    window.addEventListener('popstate', popped);
    return () => {
      window.removeEventListener('popstate', popped);
      dropEntry();
    };
  }, [isOpen]);
  return { side, arrange: setSide, close: useCallback(() => setSide(null), []) };
}
