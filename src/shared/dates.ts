/** How dates and times read on every screen: in the device's own language, order and time zone. */

type Time = string | number | Date;

// Not a format's own `format`: it throws at a day that no calendar has, and a stranger's post would take the screen down.
const write = (time: Time, options: Intl.DateTimeFormatOptions) => new Date(time).toLocaleString(undefined, options);

/** Mar 1, 2026, from the date-only text "2026-03-01". */
export function formatDay(day: string | null | undefined): string {
  // Read at noon: read at midnight UTC, the day would be the one before in America.
  return day ? write(`${day}T12:00:00`, { month: 'short', day: 'numeric', year: 'numeric' }) : '';
}

/** Mar 2026 */
export function formatMonthYear(time: Time | null | undefined): string {
  return time ? write(time, { month: 'short', year: 'numeric' }) : '';
}

/** Mar 5, 2026 */
export function formatMonthDayYear(time: Time | null | undefined): string {
  return time ? write(time, { month: 'short', day: 'numeric', year: 'numeric' }) : '';
}

/** Thu, Mar 5, 7:30 PM */
export function formatDateTime(time: Time): string {
  return write(time, { weekday: 'short', month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' });
}

/** Mar 5, 7:30 PM */
export function formatShortDateTime(time: Time | null | undefined): string {
  return time ? write(time, { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' }) : '';
}

/** 7:30 PM */
export const formatClock = (time: Time) => write(time, { hour: 'numeric', minute: '2-digit' });

/** "at 7:30 PM" for today, else "Mar 5, 7:30 PM". */
export function formatWhen(time: number, now = Date.now()): string {
  const clock = formatClock(time);
  if (todayLocalDate(time) === todayLocalDate(now)) return `at ${clock}`;
  return `${write(time, { month: 'short', day: 'numeric' })}, ${clock}`;
}

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** "just now", "5m ago", "3h ago", "2d ago", after a week the date. */
export function formatTimeAgo(time: Time, now = Date.now()): string {
  // A clock that runs ahead must not give "-3m ago".
  const seconds = Math.max(0, now - new Date(time).getTime()) / 1000;
  if (seconds < MINUTE) return 'just now';
  if (seconds < HOUR) return `${Math.floor(seconds / MINUTE)}m ago`;
  if (seconds < DAY) return `${Math.floor(seconds / HOUR)}h ago`;
  if (seconds < 7 * DAY) return `${Math.floor(seconds / DAY)}d ago`;
  return write(time, { month: 'short', day: 'numeric' });
}

const twoDigits = (n: number) => String(n).padStart(2, '0');

/** The local date as "2026-03-05", which sorts and compares as text. */
export function todayLocalDate(now: Time = Date.now()): string {
  const date = new Date(now);
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** "2026-03-05T19:30" in local time, as a browser's time picker takes it. */
export function formatLocalDateTime(time: Time): string {
  const date = new Date(time);
  return `${todayLocalDate(date)}T${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/** A season still runs on its last day. */
export function isSeasonOver(season: { active: boolean; endsOn?: string | null }, today = todayLocalDate()): boolean {
  return !season.active || (!!season.endsOn && season.endsOn < today);
}

/** Thu 7:30 PM, or "—" when the time is missing or can't be read. */
export function formatLockTime(time: string | null | undefined): string {
  if (!time || Number.isNaN(Date.parse(time))) return '—';
  return write(time, { weekday: 'short', hour: 'numeric', minute: '2-digit' });
}
