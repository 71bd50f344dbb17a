/*
 * Turns award results and the sources of unassigned points into short display lines.
 */
import { AWARD_CATALOG } from '../../engine/stats/awardCatalog';
import type { AwardResult, StatsSource } from '../../engine/stats/statsModel';
import { formatPoints } from '../../shared/texts';

/**
 * The finish wording comes from the catalog entry of the award's key; without one, just number and
 * unit remain.
 */
export function awardValueText({ key, value }: Pick<AwardResult, 'key' | 'value'>): string {
  const { finish } = AWARD_CATALOG[key];
  // Exactly 1 is singular, so 0 gives "0 pts".
  const unit = value === 1 ? 'pt' : 'pts';
  return finish ? `${value} ${finish} ${unit}` : `${value} ${unit}`;
}

/** Where points were scored that could still give an award to somebody else. */
export function awardSourceText({ round, a, b, board, side, kind, points = 0 }: StatsSource, isTeam: boolean): string {
  // A 3 becomes "T3" for teams and "#3" otherwise; null becomes "?".
  const numberText = (value: number | null) => (value === null ? '?' : `${isTeam ? 'T' : '#'}${value}`);
  const where = `${round} · ${numberText(a)} vs ${numberText(b)}${board === undefined ? '' : ` · board ${board}`}`;
  // Both special kinds return early, so points are mentioned just for the remaining one.
  if (kind === 'missing') return `${where} — not recorded`;
  if (kind === 'unnamed') return `${where} — no player named for ${numberText(side === 'b' ? b : a)}`;
  return `${where} — ${formatPoints(points)} with no finish type`;
}
