/** The public boards, in the order of their chips. */
export const LEADERBOARD_METRICS = [
  {
    id: 'ladder',
    label: 'Top Bladers',
    unit: 'pts',
    blurb:
      'The global ladder — placement points from every verified event, across all communities. Bigger turnouts pay bigger points, only your best 8 results count, and bombing an event costs you. One ladder per calendar year (Jan 1 – Dec 31), and everyone who has battled at a verified event this year is ranked.',
  },
  {
    id: 'teams',
    label: 'Vud Odiro',
    unit: 'pts',
    blurb:
      'Official teams, ranked by placement points from verified team events this calendar year. Bigger fields pay more; best 8 results count; a 0-win event costs 10.',
  },
  {
    id: 'xtreme',
    label: 'Most Xtremes',
    unit: 'Xtreme',
    blurb: 'Total Xtreme finishes — the 3-point knockouts, across every verified event.',
  },
  {
    id: 'over',
    label: 'Most Overs',
    unit: 'Over',
    blurb: 'Total Over finishes — opponents sent flying out of the stadium.',
  },
  {
    id: 'burst',
    label: 'Most Bursts',
    unit: 'Burst',
    blurb: 'Total Burst finishes — blades blown apart on impact.',
  },
  {
    id: 'spin',
    label: 'Most Spins',
    unit: 'Spin',
    blurb: 'Total Spin finishes — last blade still spinning.',
  },
  {
    id: 'events',
    label: 'Most Events',
    unit: 'events',
    blurb: "Bladers by how many verified events they've battled in.",
  },
] as const;

/**
 * The union of the entries above, taken from the list itself, so a board added there joins the
 * type without a second edit. This rests on `as const`: it keeps each id as a literal, which lets
 * a check such as `metric.id === 'teams'` narrow to that one entry. Without it every id would
 * widen to string, and a mistyped id would still compile.
 */
export type LeaderboardMetric = (typeof LEADERBOARD_METRICS)[number];
