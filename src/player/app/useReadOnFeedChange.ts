import { useEffect } from 'react';

/** After the player's own changes, and when news tell that others have done something. */
export function useReadOnFeedChange(reload: () => Promise<unknown>): void {
  useEffect(() => {
    const changed = () => void reload();
    window.addEventListener('kvt:feed-changed', changed);
    return () => window.removeEventListener('kvt:feed-changed', changed);
  }, [reload]);
}
