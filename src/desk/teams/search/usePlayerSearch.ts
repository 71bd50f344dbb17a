/*
 * Turns typing into a delayed account lookup. onType stores the text, the effect waits and asks,
 * and the answer is kept together with the query it belongs to; hits, searching and noneFound are
 * then derived on each render by comparing that query with the typed text and with the text in the
 * field. The search function must keep its identity between renders, or each render during the
 * wait would start the wait again.
 */
import { useEffect, useMemo, useState, type KeyboardEvent } from 'react';
import type { AccountSummary } from '../../../backend/players/playerAccounts';

export const PLAYER_SEARCH_WAIT_MS = 250;
const MIN_CHARS = 2;

export type SearchAccounts = (query: string) => Promise<AccountSummary[]>;

const queryOf = (text: string) => text.trim().replace(/^@+/, '').trim();

/** Asks for each query once; a failed one may be asked again. */
export function useCachedAccountSearch(search: SearchAccounts | null): SearchAccounts | null {
  return useMemo(() => {
    if (!search) return null;
    const answers = new Map<string, Promise<AccountSummary[]>>();
    return (query) => {
      // 'Ana' and 'ana' share one entry. The promise itself is stored, so a second call made
      // before the answer arrives joins the first request.
      const key = query.trim().toLowerCase();
      const known = answers.get(key);
      if (known) return known;
      const asked = search(query.trim());
      answers.set(key, asked);
      asked.catch(() => answers.delete(key));
      return asked;
    };
  }, [search]);
}

/**
 * Finds accounts while somebody types. `text` is what the field shows now; after a pick it is no longer what was typed,
 * and the list goes.
 */
export function usePlayerSearch(text: string, search: SearchAccounts | null) {
  const [typed, setTyped] = useState('');
  const [answer, setAnswer] = useState<{ query: string; hits: AccountSummary[]; failed: boolean } | null>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [highlighted, setHighlighted] = useState(0);

  const asked = queryOf(typed);
  // Ends when an answer for this query is stored, even an empty or failed one, so a failed query
  // isn't sent again and again while the text stays the same.
  const pending = search !== null && asked.length >= MIN_CHARS && answer?.query !== asked.toLowerCase();
  useEffect(() => {
    if (!search || !pending) return;
    // Cleared once the query changes or the field unmounts. The timer stops a request that hasn't
    // gone out; this flag drops the answer to one that has, so a late 'an' can't replace 'ana'.
    let isWanted = true;
    const show = (hits: AccountSummary[], failed = false) => {
      if (!isWanted) return;
      setAnswer({ query: asked.toLowerCase(), hits, failed });
      setHighlighted(0);
    };
    const timer = setTimeout(() => void search(asked).then(show, () => show([], true)), PLAYER_SEARCH_WAIT_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [asked, search, pending]);

  const shown = queryOf(text).toLowerCase();
  const isLong = isOpen && shown.length >= MIN_CHARS;
  const isExact = answer?.query === shown;
  // While the answer to a longer text is on its way, the hits of its beginning stay.
  const applies = answer !== null && (isExact || (pending && shown.startsWith(answer.query)));
  const hits = isLong && applies ? answer.hits : [];
  // The list can get shorter than the highlighted row, so the index is held within it; with no
  // hits it is 0.
  const active = Math.min(highlighted, Math.max(0, hits.length - 1));

  return {
    hits,
    active,
    searching: isLong && pending,
    noneFound: isLong && !pending && isExact && answer?.hits.length === 0 && !answer.failed,
    onType(next: string) {
      setTyped(next);
      setIsOpen(true);
    },
    close: () => setIsOpen(false),
    reopen: () => setIsOpen(true),
    onKeyDown(
      event: KeyboardEvent,
      pick: (account: AccountSummary) => void,
      mayPick: (account: AccountSummary) => boolean,
    ) {
      if (event.key === 'Escape' && isOpen) {
        // Closes the list only, not the dialog around it.
        event.stopPropagation();
        setIsOpen(false);
      }
      if (hits.length === 0) return;
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
      if (step) {
        event.preventDefault();
        // Adding the length keeps the remainder from going negative: up from row 0 of 3 gives (0 -
        // 1 + 3) % 3 = 2, the last row.
        setHighlighted((active + step + hits.length) % hits.length);
      }
      const hit = hits[active];
      // Enter on a hit that may not be picked keeps its default effect and leaves the list open.
      if (event.key === 'Enter' && hit && mayPick(hit)) {
        event.preventDefault();
        pick(hit);
        setIsOpen(false);
      }
    },
  };
}

export type PlayerSearch = ReturnType<typeof usePlayerSearch>;
