import { useCallback, useEffect, useRef } from 'react';
import { jsonEqual } from '../../shared/jsonEqual';

export const mayDrop = () => window.confirm('Close without saving your changes?');

/**
 * Whoever answers Back by taking a form down hears the same event, and the browser calls its listeners in the order in
 * which they came: this one is there from the start, and the form that is open says whether it stays.
 */
let staysOpen: ((event: PopStateEvent) => boolean) | null = null;
window.addEventListener('popstate', (event) => staysOpen?.(event) && event.stopImmediatePropagation());

let openForm: { current: boolean } | null = null;
/** Asked before something else takes the form's place. */
export function mayReplaceForm(): boolean {
  if (openForm?.current && !mayDrop()) return false;
  if (openForm) openForm.current = false;
  return true;
}

/** A form with changes that are not saved asks before it closes, also when the phone's Back closes it. */
export function useLeaveQuestion(onLeave: () => void) {
  const hasChanges = useRef(false);

  useEffect(() => {
    const here: unknown = history.state;
    staysOpen = ({ state }) => {
      // Back to the form itself, from something that lay over it.
      if (!hasChanges.current || jsonEqual(state, here) || mayDrop()) return false;
      history.pushState(here, '');
      return true;
    };
    openForm = hasChanges;
    return () => {
      staysOpen = null;
      openForm = null;
    };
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
