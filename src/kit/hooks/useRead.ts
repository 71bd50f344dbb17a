import { useCallback, useEffect, useRef, useState } from 'react';

type Reader<T> = (options?: { fresh?: boolean }) => Promise<T>;

export type Read<T> = {
  /** The last answer; undefined before the first one. */
  data: T | undefined;
  /** Why the newest attempt failed; null when it did not. What was read before stays in `data`. */
  error: unknown;
  isReading: boolean;
  /** Answers with what was read; undefined when that failed. */
  reload: () => Promise<T | undefined>;
  /** For what the page itself has just changed. */
  setData: (change: (data: T | undefined) => T | undefined) => void;
};

/**
 * What a screen reads from the backend. A read that failed is not an empty answer: what was shown stays, with the error
 * beside it, and is read again as soon as the device is online or the page is looked at again. `read` keeps its identity
 * for as long as it reads the same thing.
 */
export function useRead<T>(read: Reader<T>, known?: T): Read<T> {
  const [state, setState] = useState({ of: read, data: known, error: null as unknown, isReading: true });
  const attempts = useRef(0);
  /** Answers to what was asked before this attempt are out of date. */
  const oldest = useRef(0);

  const ask = useCallback(
    async (fresh: boolean) => {
      const attempt = (attempts.current += 1);
      if (fresh) oldest.current = attempt;
      const settle = (change: { data: T } | { error: unknown }) => {
        if (attempt < oldest.current) return;
        oldest.current = attempt;
        setState((before) => {
          const data = before.of === read ? before.data : undefined;
          return { of: read, data, error: null, isReading: false, ...change };
        });
      };
      try {
        const data = await read({ fresh });
        settle({ data });
        return data;
      } catch (error) {
        settle({ error });
        return undefined;
      }
    },
    [read],
  );

  const reload = useCallback(() => {
    setState((before) => (before.of === read ? { ...before, isReading: true } : before));
    return ask(true);
  }, [ask, read]);

  useEffect(() => {
    const again = () => document.visibilityState === 'visible' && void ask(true);
    // A tab that is shown again asks again, and still takes the answer that was on its way when it was left.
    void ask(false);
    window.addEventListener('online', again);
    document.addEventListener('visibilitychange', again);
    return () => {
      window.removeEventListener('online', again);
      document.removeEventListener('visibilitychange', again);
    };
  }, [ask]);

  const setData = useCallback<Read<T>['setData']>(
    (change) => setState((before) => ({ ...before, data: change(before.data) })),
    [],
  );
  const isOther = state.of !== read;
  return {
    data: isOther ? undefined : state.data,
    error: isOther ? null : state.error,
    isReading: isOther || state.isReading,
    reload,
    setData,
  };
}
