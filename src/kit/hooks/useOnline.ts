/*
 * Lets a component follow the browser's online and offline events.
 */
import { useSyncExternalStore } from 'react';

/**
 * Kept outside the hook: a new function on each render would subscribe anew.
 */
function subscribe(listener: () => void) {
  window.addEventListener('online', listener);
  window.addEventListener('offline', listener);
  return () => {
    window.removeEventListener('online', listener);
    window.removeEventListener('offline', listener);
  };
}

/** Whether the browser sees a network at all. */
export const useOnline = () => useSyncExternalStore(subscribe, () => navigator.onLine);
