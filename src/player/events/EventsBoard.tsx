/*
 * Draws the public event board with search, filter chips and a card for each event. The public
 * rows decide which cards exist, and the player's feed is joined to them by id to add the personal
 * state. Search and filter only hide cards, so each stays mounted with what it holds. When the two
 * reads disagree on which events exist or on their status, both are read again. A focused event
 * first clears the filters, then is scrolled to once its card is visible.
 */
import { useDeferredValue, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { currentUserId } from '../../backend/client/backendClient';
import { keepKnownRows } from '../../backend/client/keepKnownRows';
import { fetchPublicJson } from '../../backend/client/publicJson';
import type { EventFeedItem } from '../../backend/events/eventFeed';
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import { useRead, type Read } from '../../kit/hooks/useRead';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { classNames } from '../../kit/style/classNames';
import { textInputStyle } from '../../kit/style/styleTokens';
import { openInView } from '../app/keepPlace';
import { arrangeEvents, EVENT_FILTERS, type EventFilter } from './arrangeEvents';
import { EventCard } from './EventCard';
import type { PublicEventRow } from './eventTexts';
import { preregWindow } from './preregState';
import { useRsvp } from './useRsvp';

/**
 * Kept outside the component, so a later read or a new mount still has the previous rows to
 * compare with.
 */
let lastRows: PublicEventRow[] = [];

/**
 * An answer that is not a list counts as an empty board. The merged rows are stored and returned
 * in one step, so the next read starts from exactly what the board shows.
 */
async function fetchEvents(): Promise<PublicEventRow[]> {
  const rows = await fetchPublicJson('/events');
  return (lastRows = keepKnownRows(lastRows, Array.isArray(rows) ? (rows as PublicEventRow[]) : []));
}

/** The public board and the player's own view of it are two reads. A guest has only the first. */
function isSameBoard(rows: PublicEventRow[] | undefined, items: EventFeedItem[] | undefined): boolean {
  // A read that is still missing counts as agreement, otherwise the first load would at once ask
  // for a second one.
  if (!rows || !items || !currentUserId()) return true;
  // Sorting makes the order of the two lists irrelevant. "cup upcoming" against "cup live"
  // differs, while a changed title does not.
  const list = (events: { id: string; status: string }[]) => events.map(({ id, status }) => `${id} ${status}`).sort();
  return String(list(rows)) === String(list(items));
}

type EventsBoardProps = {
  account: Read<PlayerAccount | null>;
  feed: Read<EventFeedItem[]>;
  /** Scrolled to, each time it is another object. */
  focusEvent: { id: string } | null;
};

/** Every event that communities have posted. */
export default function EventsBoard({ account, feed, focusEvent }: EventsBoardProps) {
  const events = useRead(fetchEvents);
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState<EventFilter>('all');
  const [shownFocus, setShownFocus] = useState(focusEvent);
  const rsvp = useRsvp(feed);

  // What was filtered before must not hide the event that a link leads to.
  if (shownFocus !== focusEvent) {
    // Setting state while rendering makes React start this component over before it draws the
    // cards, so the old filter is never shown with the new focus. Storing the focus ends the loop.
    setShownFocus(focusEvent);
    setSearch('');
    setFilter('all');
  }

  const rows = events.data;
  // Typing stays quick because the cards follow the deferred text, while the input shows the
  // newest.
  const query = useDeferredValue(search);
  const all = useMemo(() => arrangeEvents(rows ?? [], 'all', ''), [rows]);
  // Holds row objects, not ids, so the lookups below rely on arrangeEvents handing back the very
  // rows it was given.
  const shown = useMemo(() => new Set(arrangeEvents(all, filter, query)), [all, filter, query]);
  const items = useMemo(() => new Map(feed.data?.map((item) => [item.id, item])), [feed.data]);
  const isBehind = useMemo(() => !isSameBoard(rows, feed.data), [rows, feed.data]);
  // An old search hides it for a moment more.
  const isFocusThere = all.some((row) => row.id === focusEvent?.id && shown.has(row));

  // An event was posted or has gone live since one of the two was read.
  const { reload: reloadRows } = events;
  const { reload: reloadFeed } = feed;
  // Runs when the disagreement begins, not after each read: if both answers still differ, isBehind
  // stays true and no endless reloading follows, provided the reload functions stay the same.
  useEffect(() => {
    if (isBehind) void Promise.all([reloadRows(), reloadFeed()]);
  }, [isBehind, reloadRows, reloadFeed]);

  // Once for each link: the effect runs again whenever the tab is shown.
  const scrolledTo = useRef<typeof focusEvent>(null);
  useLayoutEffect(() => {
    // Compared as objects, so following a link to the same event again scrolls again. A focus
    // whose card is missing or hidden is not marked as done and gets its turn when the card
    // appears.
    if (!focusEvent || !isFocusThere || scrolledTo.current === focusEvent) return;
    scrolledTo.current = focusEvent;
    openInView(document.getElementById(`ev-${focusEvent.id}`), 'center');
  }, [focusEvent, isFocusThere]);

  // Only a board without any rows gives way to the loading or error text; a failed later read
  // leaves the known cards in place.
  if (!rows) {
    return events.error ? <ReadTrouble read={events} /> : <p className="kvt-empty">Loading events…</p>;
  }

  // Counts ignore the search text: with 5 events of which 2 are live, the live chip says 2
  // whatever is typed.
  const countOf = (id: EventFilter) => (id === 'all' ? rows.length : rows.filter(({ status }) => status === id).length);
  return (
    <>
      <ReadTrouble read={events.error ? events : feed} text="Couldn't read your sign-ups — check your connection." />
      {account.data === null && (
        <p className="bx-hint">
          Make your Didovo ZE in the <strong>Profile</strong> tab to pre-register for events, and to have your results
          count.
        </p>
      )}
      <input
        type="search"
        aria-label="Search events"
        placeholder="Search events…"
        style={textInputStyle}
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
      <div className="kvt-chips">
        {EVENT_FILTERS.map(({ id, label }) => {
          const count = countOf(id);
          const isLive = id === 'live' && count > 0;
          return (
            <button
              key={id}
              type="button"
              aria-current={id === filter ? 'page' : undefined}
              aria-label={`${label} — ${count} ${count === 1 ? 'event' : 'events'}`}
              className={classNames(
                'kvt-chip',
                count === 0 && 'kvt-chip--empty',
                isLive && 'kvt-chip--live',
                id === filter && 'kvt-chip--here',
              )}
              onClick={() => setFilter(id)}
            >
              {isLive && id !== filter && <span className="kvt-livedot" />}
              {label}
              {count > 0 && <small>{count}</small>}
            </button>
          );
        })}
      </div>
      {shown.size === 0 && (
        <p className="kvt-empty">
          {query.trim()
            ? `Nothing matches “${query.trim()}”.`
            : 'No events here yet — when organizers post one it shows up on this board.'}
        </p>
      )}
      {all.map((row) => {
        // Null for a guest, for a feed not read yet and for an event the feed lacks. The window is
        // worked out here at each render, since it depends on the clock and not just on the item.
        const item = items.get(row.id) ?? null;
        return (
          <EventCard
            key={row.id}
            row={row}
            item={item}
            time={item && preregWindow(item)}
            isHidden={!shown.has(row)}
            isFocused={row.id === focusEvent?.id}
            rsvp={account.data ? rsvp : null}
          />
        );
      })}
    </>
  );
}
