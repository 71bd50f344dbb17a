import type { PostStatus } from '../../backend/events/boardPosts';
import type { EventFeedItem } from '../../backend/events/eventFeed';

/** An event as the public board gives it. */
export type PublicEventRow = {
  id: string;
  slug?: string | null;
  org_name?: string | null;
  title: string;
  blurb?: string | null;
  location?: string | null;
  event_date?: string | null;
  poster_url?: string | null;
  tournament_id?: string | null;
  status: PostStatus;
  downpayment_required?: boolean;
  call_time_display?: string | null;
  start_time_display?: string | null;
  team_size?: number | null;
  sponsor_name?: string | null;
  sponsor_logo_url?: string | null;
};

export const EVENT_STATUS_LABELS: Record<PostStatus, string> = {
  upcoming: 'Upcoming',
  live: 'Live',
  completed: 'Finished',
};

export const eventStatusTone = (status: string) =>
  status === 'live' ? 'live' : status === 'upcoming' ? 'accent' : 'neutral';

// Made once: a format takes longer than all that it writes on a board.
const DAY = { weekday: 'short', month: 'short', day: 'numeric' } as const;
const DAY_FORMAT = new Intl.DateTimeFormat(undefined, DAY);
const DAY_YEAR_FORMAT = new Intl.DateTimeFormat(undefined, { ...DAY, year: 'numeric' });
const CLOCK_FORMAT = new Intl.DateTimeFormat(undefined, { hour: 'numeric', minute: '2-digit' });

/** Sat, Mar 7, 2026. A date alone belongs to no time zone: read at noon, it stays on its day everywhere. */
export function formatEventDate(day: string | null | undefined, withYear = true): string {
  const noon = new Date(`${day}T12:00:00`);
  // The database takes days that no calendar has, and a format throws at them.
  if (!day || Number.isNaN(+noon)) return 'Date TBA';
  return (withYear ? DAY_YEAR_FORMAT : DAY_FORMAT).format(noon);
}

/** The hall's own time, as the organizer typed it, in the way this device writes times. */
export function formatTimeOfDay(time: string): string {
  const [hour, minute] = time.split(':').map(Number);
  const date = new Date();
  date.setHours(hour!, Number.isFinite(minute) ? minute : 0);
  if (!time || Number.isNaN(+date)) return time;
  return CLOCK_FORMAT.format(date);
}

/** "Sat, Mar 7 · Pier 7 · Harbour Bladers" */
export const eventLine = ({ eventDate, location, orgName }: EventFeedItem) =>
  [formatEventDate(eventDate, false), location, orgName].filter(Boolean).join(' · ');
