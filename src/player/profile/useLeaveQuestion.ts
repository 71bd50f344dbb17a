import { useCallback, useRef } from 'react';

/** Closes a form; one with changes that are not saved asks first. */
export function useLeaveQuestion(onLeave: () => void) {
  const hasChanges = useRef(false);
  return {
    setChanged: useCallback((changed: boolean) => void (hasChanges.current = changed), []),
    leave: () => {
      if (!hasChanges.current || window.confirm('Close without saving your changes?')) onLeave();
    },
  };
}
