import { authClient } from '../signIn/authClient';

const REMEMBER_MS = 60_000;

/**
 * An answer that many screens ask for, remembered for a minute and for one user; callers that arrive while it is read
 * share it. A write calls `drop`: an answer that was on its way before never puts the old state back.
 */
export function rememberedRead<T>(read: () => Promise<T>) {
  let kept: { at: number; value: T } | null = null;
  let running: Promise<T> | null = null;
  const isFresh = () => kept !== null && Date.now() - kept.at < REMEMBER_MS;

  const drop = () => {
    kept = null;
    running = null;
  };
  authClient?.onUserChange(drop);

  return {
    read: ({ fresh = false } = {}): Promise<T> => {
      if (running && !fresh) return running;
      if (kept && !fresh && isFresh()) return Promise.resolve(kept.value);
      const asked: Promise<T> = read()
        .then((value) => {
          if (running === asked) kept = { at: Date.now(), value };
          return value;
        })
        .finally(() => {
          if (running === asked) running = null;
        });
      return (running = asked);
    },
    /** What is remembered, without asking anybody. */
    peek: () => kept && { value: kept.value, stale: !isFresh() },
    /** The write itself told what is true now. */
    keep: (value: T) => {
      running = null;
      kept = { at: Date.now(), value };
    },
    drop,
  };
}
