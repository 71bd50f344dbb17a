/*
 * Turns finished event stats into award rows for profiles and into one line of text. Both look
 * winners up by player key, the first to find handles and the second to find names.
 */
import { canonHandle } from '../../shared/canonHandle';
import { AWARD_CATALOG, type AwardKey } from './awardCatalog';
import type { EventStats } from './statsModel';

/** An award as it is written to a player's profile. */
export type HandleAward = { handle: string; award: AwardKey; provisional: boolean; value: number };

const MAX_HANDLE_AWARDS = 64;

export function awardsByHandle(stats: EventStats): HandleAward[] {
  const handles = new Map(stats.players.map(({ key, handle = '' }) => [key, canonHandle(handle)]));
  const rows = stats.awards.flatMap(({ key: award, winners, provisional, value }) => {
    // Winners who share an account collapse into one handle, so it gets the award once.
    const named = new Set(winners.map((winner) => handles.get(winner)));
    // Winners without a usable handle get no row.
    return [...named].flatMap((handle) => (handle ? [{ handle, award, provisional, value }] : []));
  });
  // Cuts from the end, so the awards listed first survive.
  return rows.slice(0, MAX_HANDLE_AWARDS);
}

export function awardsSummaryLine(stats: EventStats): string {
  if (stats.awards.length === 0) return 'Awards: none yet — no battle points recorded.';
  const names = new Map(stats.players.map(({ key, name }) => [key, name]));
  const awards = stats.awards.map(
    ({ key, winners }) =>
      `${AWARD_CATALOG[key].emoji} ${winners.map((winner) => names.get(winner) ?? '?').join(' & ')}`,
  );
  // Counts awards, not winners: a shared provisional award adds 1.
  const provisional = stats.awards.filter((award) => award.provisional).length;
  return `Awards: ${awards.join(' · ')}${provisional > 0 ? ` (${provisional} provisional)` : ''}`;
}
