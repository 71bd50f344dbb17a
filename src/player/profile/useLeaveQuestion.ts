import { useCallback, useEffect, useRef } from 'react';

const mayDrop = () => window.confirm('Close without saving your changes?');

/** A form with changes that are not saved asks before it closes, also when the phone's Back closes it. */
export function useLeaveQuestion(onLeave: () => void) {
  const hasChanges = useRef(false);

  useEffect(() => {
    const here: unknown = history.state;
    const popped = (event: PopStateEvent) => {
      if (!hasChanges.current || mayDrop()) return;
      // Ahead of whoever would take the form down.
      event.stopImmediatePropagation();
      history.pushState(here, '');
    };
    window.addEventListener('popstate', popped, true);
    return () => window.removeEventListener('popstate', popped, true);
  }, []);

  return {
    setChanged: useCallback((changed: boolean) => void (hasChanges.current = changed), []),
    leave() {
      if (hasChanges.current && !mayDrop()) return;
      hasChanges.current = false;
      onLeave();
    },
  };
}
