import type { EventState, Match, Side, TeamNote } from '../model/event';
import { boardOf, boardRulesOfMatch, type BoardRules } from './boardRules';

/** Nobody plays more than two boards of a best-of-5 final. */
const MOST_BOARDS = 2;

export type LineupWarning = {
  /** Board number. */
  n: number;
  side: Side;
  mid: string;
  kind: 'reserve' | 'third';
};

/** The members of the lineup who may still be picked for another board. */
export function repickCandidates(lineup: readonly string[], picksSoFar: readonly string[]): string[] {
  const played = [...lineup, ...picksSoFar];
  return [...new Set(lineup)].filter((mid) => played.filter((other) => other === mid).length < MOST_BOARDS);
}

/** The picks are member ids in board order. */
export function isValidLineup({ boards, lineup, repick }: BoardRules, picks: readonly unknown[]): boolean {
  if (!isMemberList(picks)) return false;
  if (!repick) return picks.length === boards && new Set(picks).size === boards;
  if (picks.length < lineup || picks.length > boards) return false;
  const named = picks.slice(0, lineup);
  if (new Set(named).size !== lineup) return false;
  const later = picks.slice(lineup);
  return later.every((mid, i) => repickCandidates(named, later.slice(0, i)).includes(mid));
}

function isMemberList(picks: readonly unknown[]): picks is readonly string[] {
  return picks.every((mid) => typeof mid === 'string' && mid !== '');
}

/** Boards of a best-of-5 final that were recorded with somebody who should not play them. */
export function lineupWarnings(event: EventState, match: Match, note: TeamNote): LineupWarning[] {
  const { boards, lineup, repick } = boardRulesOfMatch(event, match.id);
  if (!repick || !note.boards) return [];
  const warnings: LineupWarning[] = [];
  for (const side of ['a', 'b'] as const) {
    const named = Array.from({ length: lineup }, (_, i) => boardOf(note, i + 1)?.[side] || note.lineup?.[side][i]);
    const complete = named.every(Boolean);
    const played = named.filter(Boolean);
    for (let n = lineup + 1; n <= boards; n++) {
      const mid = boardOf(note, n)?.[side];
      if (!mid) continue;
      played.push(mid);
      if (complete && !named.includes(mid)) warnings.push({ n, side, mid, kind: 'reserve' });
      else if (played.filter((other) => other === mid).length > MOST_BOARDS) {
        warnings.push({ n, side, mid, kind: 'third' });
      }
    }
  }
  return warnings.sort((x, y) => x.n - y.n);
}
