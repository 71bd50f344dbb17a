import { plural } from '../../shared/texts';

/** "1 event · 2 titles" */
export function playedLine({ events = 0, titles = 0 }: { events?: number; titles?: number }): string {
  return plural(events, 'event') + (titles > 0 ? ` · ${plural(titles, 'title')}` : '');
}

export const medalOf = (at: number) => ['🥇', '🥈', '🥉'][at] ?? String(at + 1);

/** How far the tint behind a row reaches, in percent of the first one's. */
export const barWidth = (value: number, first: number, least: number) =>
  Math.max(least, Math.round((Math.max(value, 0) / Math.max(first, 1)) * 100));
