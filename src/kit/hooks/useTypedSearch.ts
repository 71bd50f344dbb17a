import { useEffect, useState } from 'react';

const PAUSE_MS = 300;
const SHORTEST = 2;

type Answer<T> = { to: string; found?: T; error: unknown };

/**
 * What `find` finds for a query while somebody types it: asked after a pause, and only the newest question's answer
 * counts. Until it comes, and when it fails, what was found before stays; with the query it goes. `find` keeps its
 * identity.
 */
export function useTypedSearch<T>(query: string, find: (query: string) => Promise<T>, pauseMs = PAUSE_MS) {
  const [answer, setAnswer] = useState<Answer<T> | null>(null);
  const isAsking = query.length >= SHORTEST;
  if (!isAsking && answer) setAnswer(null);

  useEffect(() => {
    if (!isAsking) return;
    let isNewest = true;
    const take = (change: { found: T } | { error: unknown }) =>
      isNewest && setAnswer((last) => ({ ...last, error: null, ...change, to: query }));
    const timer = setTimeout(() => {
      find(query).then(
        (found) => take({ found }),
        (error: unknown) => take({ error }),
      );
    }, pauseMs);
    return () => {
      isNewest = false;
      clearTimeout(timer);
    };
  }, [query, isAsking, find, pauseMs]);

  return {
    found: answer?.found,
    /** Why the newest search failed; null when it did not. */
    error: answer?.error ?? null,
    isSearching: isAsking && answer?.to !== query,
    /** For what the page itself has just changed. */
    setFound: (change: (found: T) => T) =>
      setAnswer((last) => (last?.found === undefined ? last : { ...last, found: change(last.found) })),
  };
}
