import { useCallback, useEffect, useRef, useState } from 'react';

type Marks = { kvtJudgeGuard?: true; kvtJudgeMatch?: true; kvtArrange?: unknown; kvtJudge?: true } | null;

export const historyMarks = () => history.state as Marks;

function push(mark: 'kvtJudgeGuard' | 'kvtJudgeMatch') {
  if (!historyMarks()?.[mark]) history.pushState({ [mark]: true }, '');
}

/**
 * The phone's Back button steps through the judge's screens: out of a match, and from the list to a question instead of
 * out of the page. Each of them is an entry of the history.
 */
export function useJudgeBack(openId: string | null, closeMatch: () => void) {
  const [isLeaving, setLeaving] = useState(false);
  const close = useRef(closeMatch);
  useEffect(() => {
    close.current = closeMatch;
  });

  useEffect(() => {
    push('kvtJudgeGuard');
    const popped = (event: PopStateEvent) => {
      const marks = event.state as Marks;
      // Deeper screens look after themselves.
      if (marks?.kvtJudgeMatch || marks?.kvtArrange) return;
      if (marks?.kvtJudgeGuard) close.current();
      else setLeaving(true);
    };
    window.addEventListener('popstate', popped);
    return () => window.removeEventListener('popstate', popped);
  }, []);

  useEffect(() => {
    if (openId) push('kvtJudgeMatch');
  }, [openId]);

  return {
    isLeaving,
    stay: useCallback(() => {
      setLeaving(false);
      push('kvtJudgeGuard');
    }, []),
    /** The same way as the Back button, so that no entry of a closed match stays behind. */
    back: useCallback(() => {
      if (historyMarks()?.kvtJudgeMatch) history.back();
      else close.current();
    }, []),
  };
}
