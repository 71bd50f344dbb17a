import { useEffect } from 'react';

/**
 * Each pad begins at its top, however far the judge had scrolled to what led there. Called after `useJudgeBack`: the
 * list keeps its place in the history.
 */
export function useFromTop(shown: string | null): void {
  useEffect(() => {
    if (shown) window.scrollTo(0, 0);
  }, [shown]);
}
