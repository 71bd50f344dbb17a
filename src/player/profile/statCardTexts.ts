import type { PublicProfileStats } from '../../backend/players/publicProfile';
import { roleTagInfo } from '../../kit/people/roleTagInfo';
import { ordinal } from '../../shared/ordinal';
import { percent } from './StatTile';

/** What a stat card says about a player. */
export type StatCard = {
  handle: string;
  displayName: string;
  auraColor: string | null;
  signatureCombo: string | null;
  tags: readonly string[];
  /** Of the community that the player is a member of. */
  communityTag: string | null;
  stats: PublicProfileStats;
};

export type StatCardTile = { value: string; label: string };

/** From how many matches on the win rate says more than the record. */
const ENOUGH_MATCHES = 10;

/** The figure that flatters the player most, and three others beside it. */
export function statCardTiles(stats: PublicProfileStats): { headline: StatCardTile; tiles: StatCardTile[] } {
  const { events = 0, championships = 0, wins = 0, losses = 0, winRate, bestPlacement } = stats;
  const record = { value: `${wins}–${losses}`, label: 'RECORD' };
  const inEvents = { value: String(events), label: 'EVENTS' };
  const titles = { value: String(championships), label: 'TITLES' };
  const rate = { value: percent(winRate), label: 'WIN RATE' };
  const best = { value: bestPlacement ? ordinal(bestPlacement) : '—', label: 'BEST FINISH' };

  if (championships > 0) return { headline: titles, tiles: [inEvents, rate, record] };
  if (wins + losses >= ENOUGH_MATCHES) return { headline: rate, tiles: [inEvents, titles, best] };
  if (wins > 0) return { headline: { ...record, label: 'CAREER RECORD' }, tiles: [inEvents, titles, rate] };
  return { headline: inEvents, tiles: [titles, rate, best] };
}

const DOT = '   ·   ';

/** "SWISS KING ×3   ·   KING SLAYER" */
export function titleLine({ swissKings = 0, kingSlayers = 0 }: PublicProfileStats): string {
  const won: [string, number][] = [
    ['SWISS KING', swissKings],
    ['KING SLAYER', kingSlayers],
  ];
  return won
    .filter(([, count]) => count > 0)
    .map(([title, count]) => (count > 1 ? `${title} ×${count}` : title))
    .join(DOT);
}

export const tagLine = (tags: readonly string[]) =>
  tags
    .slice(0, 2)
    .map((slug) => roleTagInfo(slug).label.toUpperCase())
    .join(DOT);
