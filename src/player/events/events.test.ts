/*
 * Checks the order and search of the event board, the reading of impossible days and times, and
 * the sign-up state of an event before and after an answer. One fixed moment is handed to the
 * sign-up functions, so their results don't hang on the real clock.
 */
import { expect, test } from 'vitest';
import type { EventFeedItem } from '../../backend/events/eventFeed';
import { formatDay } from '../../shared/dates';
import { arrangeEvents } from './arrangeEvents';
import { formatEventDate, formatTimeOfDay, type PublicEventRow } from './eventTexts';
import { afterRsvp, preregState } from './preregState';

const row = (title: string, status: PublicEventRow['status'], event_date: string | null) => ({
  id: title,
  title,
  status,
  event_date,
  org_name: 'Harbour',
  location: null,
});
/**
 * Dates stand out of order here, and the two later groups each hold an undated row, so rows passed
 * through unsorted would fail.
 */
const BOARD = [
  row('dated live', 'live', '2026-03-05'),
  row('undated next', 'upcoming', null),
  row('dated next', 'upcoming', '2026-03-09'),
  row('older', 'completed', '2026-01-01'),
  row('newer', 'completed', '2026-02-01'),
  row('undated over', 'completed', null),
];

// Every row matches "harbour" through its org_name, so in the last case the filter alone decides.
test.each([
  ['all', '  ', ['dated live', 'dated next', 'undated next', 'undated over', 'newer', 'older']],
  ['upcoming', '', ['dated next', 'undated next']],
  ['all', ' UNDATED', ['undated next', 'undated over']],
  ['live', 'harbour', ['dated live']],
] as const)('the board under "%s" for "%s"', (filter, search, titles) => {
  expect(arrangeEvents(BOARD, filter, search).map(({ title }) => title)).toEqual(titles);
});

// One such post would take the board from everybody.
test('a day or time that no calendar has is no reason to fail', () => {
  for (const day of ['infinity', '12026-01-01']) {
    expect(formatEventDate(day)).toBe('Date TBA');
    expect(() => formatDay(day)).not.toThrow();
  }
  expect(formatTimeOfDay('9'.repeat(20))).toBe('9'.repeat(20));
});

const NOW = Date.parse('2026-03-01T12:00:00Z');
/**
 * The cast lets a case leave fields out; those are undefined rather than null.
 */
const item = (fields: Partial<EventFeedItem>) =>
  ({
    status: 'upcoming',
    preregOpen: true,
    amGoing: false,
    myDropSelf: false,
    goingCount: 3,
    ...fields,
  }) as EventFeedItem;
const dropped = { amGoing: true, myDroppedAt: '2026-02-28T10:00:00Z' };

// A window that closes exactly at NOW is already over, and a completed event is finished even
// while preregOpen is true.
test.each<[Partial<EventFeedItem>, string]>([
  [{}, 'open'],
  [{ amGoing: true }, 'going'],
  [{ ...dropped, myDropSelf: true }, 'open'],
  [dropped, 'takenOff'],
  [{ teamSize: 3 }, 'teams'],
  [{ preregOpen: false, preregOpensAt: '2026-03-02T00:00:00Z' }, 'closed'],
  [{ preregOpensAt: '2026-03-02T00:00:00Z' }, 'notYetOpen'],
  [{ preregClosesAt: '2026-03-01T12:00:00Z' }, 'closedByTime'],
  [{ status: 'live' }, 'open'],
  [{ status: 'completed', preregOpen: true }, 'finished'],
])('%j is "%s"', (fields, state) => {
  expect(preregState(item(fields), NOW)).toBe(state);
});

test('the count follows who comes and goes, not who changes decks', () => {
  // From 3, the first yes gives 4, a second yes with other decks stays at 4 because the player was
  // already counted, and the no returns it to 3.
  const going = afterRsvp(item({}), ['a'], NOW);
  const changed = afterRsvp(going, ['a', 'b'], NOW);
  const gone = afterRsvp(changed, null, NOW);
  expect([going, changed, gone].map(({ goingCount }) => goingCount)).toEqual([4, 4, 3]);
  expect(preregState(gone, NOW)).toBe('open');
});
