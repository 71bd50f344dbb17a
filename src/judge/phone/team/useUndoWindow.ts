import { useEffect, useState } from 'react';

const WINDOW_MS = 10_000;

/** Whether ten seconds have passed since `at`: so long a confirmed board can be taken back. */
export function useUndoWindow(at: number | undefined): boolean {
  const [endedFor, setEndedFor] = useState(() => (at !== undefined && Date.now() - at >= WINDOW_MS ? at : undefined));
  useEffect(() => {
    if (at === undefined) return;
    const timer = setTimeout(() => setEndedFor(at), Math.min(WINDOW_MS, at + WINDOW_MS - Date.now()));
    return () => clearTimeout(timer);
  }, [at]);
  return at !== undefined && at !== endedFor;
}
