/*
 * Checks which season recalculated points go to, and what the preview says about points that
 * change seasons. Both tests share one list of seasons and need no server.
 */
import { expect, test } from 'vitest';
import { compareSeasons, pickRecalcSeason } from './pointsPreview';

const season = (id: string, startsOn: string | null, endsOn: string | null, active = true) => ({
  id,
  name: `Season ${id}`,
  startsOn,
  endsOn,
  active,
});
/**
 * On 2026-08-01 "new" and "year" are running. "next" hasn't begun, and "closed" is out only
 * because it isn't active, having no dates.
 */
const SEASONS = [
  season('new', '2026-07-01', null),
  season('year', '2026-01-01', '2026-12-31'),
  season('next', '2027-01-01', null),
  season('closed', null, null, false),
];
/**
 * One ledger row for each id; null stands for a row without a season. Such rows aren't counted
 * when the season with the most rows is looked for.
 */
const rows = (...ids: (string | null)[]) => ids.map((seasonId) => ({ seasonId }));

test.each([
  { own: 'year', ledger: rows('new'), goesTo: 'year', because: "the event's own season comes first" },
  { own: null, ledger: rows('new', 'year', 'year', null), goesTo: 'year', because: 'most of its points are there' },
  { own: null, ledger: rows('new', 'year'), goesTo: 'new', because: 'of a tie, the one that was written first' },
  { own: null, ledger: rows(null, null), goesTo: null, because: 'a casual event stays casual' },
  { own: null, ledger: [], goesTo: 'new', because: 'of the seasons that run today, the one that began last' },
])('recalculated points go to $goesTo: $because', ({ own, ledger, goesTo }) => {
  // The day is passed in, so the result doesn't depend on when the test runs.
  expect(pickRecalcSeason(own, ledger, SEASONS, '2026-08-01')).toBe(goesTo);
});

test('points that leave a closed season say so', () => {
  // Two rows of the same season give its name once, and a season without dates counts as over when
  // it isn't active.
  expect(compareSeasons('next', rows('closed', 'closed'), SEASONS)).toEqual({
    seasonNow: 'Season closed',
    seasonAfter: 'Season next',
    seasonMoves: true,
    ended: ['Season closed'],
  });
});
