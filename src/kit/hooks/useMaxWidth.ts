/*
 * Turns a media query into a React value that follows changes of the viewport.
 */
import { useCallback, useSyncExternalStore } from 'react';

/** True while the viewport is at most that wide. */
export function useMaxWidth(px = 640): boolean {
  const query = `(max-width: ${px}px)`;
  // A subscribe function that changed on each render would make React subscribe anew.
  const subscribe = useCallback(
    (changed: () => void) => {
      const media = window.matchMedia(query);
      media.addEventListener('change', changed);
      window.addEventListener('resize', changed);
      return () => {
        media.removeEventListener('change', changed);
        window.removeEventListener('resize', changed);
      };
    },
    [query],
  );
  // On a server the answer is false.
  return useSyncExternalStore(
    subscribe,
    () => window.matchMedia(query).matches,
    () => false,
  );
}
