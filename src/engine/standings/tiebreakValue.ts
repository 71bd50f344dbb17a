/*
 * Computes one tiebreak number for one entry from a finished standings table. tiebreakValue looks
 * up the row and passes it to the formula for the key, along with a Reader through which the
 * formula reaches the scores of opponents and the tied group. The formulas themselves never touch
 * the table.
 */
import type { TiebreakKey } from '../model/event';
import { scoreOf, type Standing, type StandingsTable } from './standingsTable';

export const TIEBREAK_NAMES: Record<TiebreakKey, string> = {
  buchholz: 'Buchholz',
  median_buchholz: 'Median Buchholz',
  sonneborn_berger: 'Sonneborn-Berger',
  head_to_head: 'Head-to-head',
  game_diff: 'Game diff',
};

export const TIEBREAK_ABBREVIATIONS: Record<TiebreakKey, string> = {
  buchholz: 'Buch',
  median_buchholz: 'Med',
  sonneborn_berger: 'SB',
  head_to_head: 'H2H',
  game_diff: 'GD',
};

export const TIEBREAK_EXPLANATIONS: Record<TiebreakKey, string> = {
  buchholz:
    'Total match points of everyone you played. A high Buchholz means you faced a tougher field, so you rank above tied players who had an easier schedule.',
  median_buchholz:
    'Same as Buchholz, but your single toughest and single weakest opponent are dropped first — it softens the luck of one runaway or one very weak pairing.',
  sonneborn_berger:
    'The combined score of only the opponents you actually beat. It rewards beating strong players over beating weak ones.',
  head_to_head: 'If the tied players faced each other, whoever won that game ranks higher.',
  game_diff: 'Total game points won minus game points lost across all your matches — the raw margin.',
};

/**
 * Both functions keep repeated ids, so an opponent met twice counts twice.
 */
type Reader = { scores: (ids: string[]) => number[]; tiedAmong: (ids: string[]) => number };

const TIEBREAKS: Record<TiebreakKey, (row: Standing, read: Reader) => number> = {
  buchholz: (row, read) => sum(read.scores(row.opponentIds)),
  // Without the weakest and the strongest; one or two opponents leave nothing to add.
  median_buchholz: (row, read) => sum(ascending(read.scores(row.opponentIds)).slice(1, -1)),
  // Beating entries on 3 and 2 and drawing with one on 2 gives 5 + 1 = 6.
  sonneborn_berger: (row, read) => sum(read.scores(row.defeatedIds)) + sum(read.scores(row.drawnIds)) / 2,
  // Beating one tied entry and drawing with another gives 1.5; results against anyone outside the
  // tie add nothing.
  head_to_head: (row, read) => read.tiedAmong(row.defeatedIds) + read.tiedAmong(row.drawnIds) / 2,
  game_diff: (row) => row.gamePointsFor - row.gamePointsAgainst,
};

/**
 * An entry without a row gets 0. Callers that compare many entries of one tie can pass tiedSet to
 * avoid building it each time.
 */
export function tiebreakValue(
  key: TiebreakKey,
  table: StandingsTable,
  entryId: string,
  tiedIds: readonly string[],
  tiedSet: ReadonlySet<string> = new Set(tiedIds),
): number {
  const row = table.get(entryId);
  if (!row) return 0;
  return TIEBREAKS[key](row, {
    scores: (ids) => ids.map((id) => scoreOf(table, id)),
    tiedAmong: (ids) => ids.filter((id) => tiedSet.has(id)).length,
  });
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
/**
 * Sorts in place, which is harmless as long as it gets the new array made by scores and not a list
 * from a row.
 */
const ascending = (values: number[]) => values.sort((a, b) => a - b);
