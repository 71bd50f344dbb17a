/*
 * Narrows the public event rows by status and by a search without regard to case, then sorts what
 * is left by group and, inside a group, by date. The caller's array keeps its order, because
 * filtering has already made a new one.
 */
import { compareTexts } from '../../shared/compareTexts';
import type { PublicEventRow } from './eventTexts';

export const EVENT_FILTERS = [
  { id: 'all', label: 'All' },
  { id: 'upcoming', label: 'Upcoming' },
  { id: 'live', label: 'Live' },
  { id: 'completed', label: 'Finished' },
] as const;
export type EventFilter = (typeof EVENT_FILTERS)[number]['id'];

const GROUPS = ['live', 'upcoming'];
const groupOf = ({ status }: PublicEventRow) => (GROUPS.includes(status) ? GROUPS.indexOf(status) : GROUPS.length);
/**
 * A missing date counts as the far future: last among the upcoming, but first among the finished,
 * where the order is turned round.
 */
const dateOf = ({ event_date }: PublicEventRow) => event_date || '9999-12-31';

/** What runs comes first, then what comes next; what is over, newest first. */
export function arrangeEvents(rows: readonly PublicEventRow[], filter: EventFilter, search: string): PublicEventRow[] {
  const query = search.trim().toLowerCase();
  return rows
    .filter(({ status }) => filter === 'all' || status === filter)
    .filter(({ title, org_name, location }) =>
      `${title} ${org_name ?? ''} ${location ?? ''}`.toLowerCase().includes(query),
    )
    .sort((a, b) => {
      const byDate = compareTexts(dateOf(a), dateOf(b));
      return groupOf(a) - groupOf(b) || (groupOf(a) === GROUPS.length ? -byDate : byDate);
    });
}
