/*
 * Turns the rounds of an event into columns of cells for drawing the knockout. Paired matches
 * become real cells; matches still to come are projected from the cells before them, so a known
 * winner or loser already shows up in the next column. The winners columns are built first,
 * because the match for third place reads its semifinalists from them. The event itself is only
 * read.
 */
import { nextPowerOfTwo } from '../../shared/powersOfTwo';
import type { Bracket, EventState, Match, MatchStatus, Round, ScoringRules } from '../model/event';
import { isWinnersRoundOne } from '../model/findInEvent';
import { matchResult } from '../standings/matchResult';
import { knockoutMode } from './eliminationMode';
import { knockoutRounds, losersFinalRound } from './knockoutRounds';
import { placementRoundNumber } from './nextPlacementRounds';
import { grandFinalLabel, placementLabel, winnersRoundLabel } from './roundLabels';

export type BracketMatch = {
  /** The match id, or one made up for a match that is still to come. */
  id: string;
  /**
   * False for a projected cell, whose id is made from its position and matches no match of the
   * event.
   */
  real: boolean;
  aId: string | null;
  bId: string | null;
  scoreA: number;
  scoreB: number;
  status: MatchStatus;
  winner: 'A' | 'B' | null;
  isBye: boolean;
};

export type BracketRound = { bracket: Bracket; roundNumber: number; label: string; matches: BracketMatch[] };

export type BracketModel = {
  format: 'single' | 'double';
  /**
   * The number of lines in round 1, byes included, so it can be larger than the field.
   */
  size: number;
  winners: BracketRound[];
  losers: BracketRound[];
  grandFinal: BracketRound[];
  bronze: BracketRound[];
  placements: BracketRound[];
};

/** The whole knockout: rounds already paired, and those to come with whoever is known to reach them. */
export function buildBracketModel(event: EventState): BracketModel | null {
  const winnersRounds = knockoutRounds(event, 'winners');
  const firstMatches = event.rounds.find(isWinnersRoundOne)?.matches.length ?? 0;
  if (firstMatches === 0) return null;

  const { scoring } = event.config;
  const format = knockoutMode(event);
  const size = nextPowerOfTwo(2 * firstMatches);
  // A bracket of 8 has three columns, with 4, 2 and 1 matches.
  const columnCount = Math.log2(size);
  const column = ({ bracket = 'winners', roundNumber, matches }: Round, label: string): BracketRound => ({
    bracket,
    roundNumber,
    label,
    matches: matches.map((match) => bracketCell(match, scoring)),
  });

  const winners: BracketRound[] = [];
  for (let roundNumber = 1; roundNumber <= columnCount; roundNumber++) {
    const round = winnersRounds.find((candidate) => candidate.roundNumber === roundNumber);
    // Columns must be built in ascending order, since a projected one takes its players from the
    // column just before. Cell 1 of round 2 gets the winners of cells 2 and 3 of round 1, or null
    // while they are unknown.
    const before = winners.at(-1)?.matches ?? [];
    const matches = round
      ? round.matches.map((match) => bracketCell(match, scoring))
      : Array.from({ length: size / 2 ** roundNumber }, (_, index) =>
          projectedCell(
            `proj:w:${roundNumber}:${index}`,
            cellWinner(before[2 * index]),
            cellWinner(before[2 * index + 1]),
          ),
        );
    const label = winnersRoundLabel(roundNumber, columnCount, format, matches.length);
    winners.push({ bracket: 'winners', roundNumber, label, matches });
  }

  const losersFinal = losersFinalRound(event);
  const losers = knockoutRounds(event, 'losers').map((round) =>
    column(round, round.roundNumber === losersFinal ? 'Losers Final' : `Losers R${round.roundNumber}`),
  );
  return {
    format,
    size,
    winners,
    losers,
    grandFinal: knockoutRounds(event, 'grand_final').map((round) => column(round, grandFinalLabel(round.roundNumber))),
    bronze: bronzeColumns(event, winners),
    placements: placementColumns(event),
  };
}

export function bracketCell(match: Match, scoring: ScoringRules): BracketMatch {
  const { aId, bId, aGamePoints, bGamePoints, winnerId } = matchResult(match, scoring);
  // A live match keeps its score in the cell but names no winner, so a lead moves nobody into the
  // next column.
  const winner = match.status !== 'final' || winnerId === null ? null : winnerId === aId ? 'A' : 'B';
  return {
    id: match.id,
    real: true,
    aId: aId || null,
    bId: bId || null,
    scoreA: aGamePoints,
    scoreB: bGamePoints,
    status: match.status,
    winner,
    isBye: match.isBye,
  };
}

/** Who goes on from a cell. */
export function cellWinner(cell: BracketMatch | undefined): string | null {
  if (!cell) return null;
  // The bye is checked first: its entry goes on from side A even if the cell has no winner.
  if (cell.isBye || cell.winner === 'A') return cell.aId;
  return cell.winner === 'B' ? cell.bId : null;
}

export function cellLoser(cell: BracketMatch | undefined): string | null {
  // A bye sends nobody down, and an undecided match has no loser yet.
  if (!cell || cell.isBye || cell.winner === null) return null;
  return cell.winner === 'A' ? cell.bId : cell.aId;
}

function projectedCell(id: string, aId: string | null, bId: string | null): BracketMatch {
  return { id, real: false, aId, bId, scoreA: 0, scoreB: 0, status: 'upcoming', winner: null, isBye: false };
}

function bronzeColumns(event: EventState, winners: BracketRound[]): BracketRound[] {
  const label = 'Third Place';
  const played = event.rounds.find((round) => round.stage === 'knockout' && round.bracket === 'bronze');
  if (played) {
    const matches = played.matches.map((match) => bracketCell(match, event.config.scoring));
    return [{ bracket: 'bronze', roundNumber: played.roundNumber, label, matches }];
  }
  // The semifinals are the last column but one. A bracket of 2 has no such column and therefore no
  // match for third place.
  const semifinals = winners.at(-2)?.matches ?? [];
  if (semifinals.length !== 2) return [];
  const cell = projectedCell('proj:bronze', cellLoser(semifinals[0]), cellLoser(semifinals[1]));
  return [{ bracket: 'bronze', roundNumber: winners.length, label, matches: [cell] }];
}

/** The play-offs below the medals: each paired block of places is drawn down to its last match. */
function placementColumns(event: EventState): BracketRound[] {
  // The base is the number of places above the block and, with the match count, identifies a
  // round: base 8 with 4 matches plays for places 9 to 16.
  const rounds = new Map<string, Round>();
  for (const round of knockoutRounds(event, 'placement')) {
    rounds.set(`${round.placementBase ?? 0}:${round.matches.length}`, round);
  }
  const columns = new Map<string, { base: number; column: BracketRound }>();
  const addColumn = (base: number, matchCount: number, players: (string | null)[]) => {
    const key = `${base}:${matchCount}`;
    // A round that was paired wins over the projection; the players handed in fill only projected
    // cells.
    const round = rounds.get(key);
    const matches = round
      ? round.matches.map((match) => bracketCell(match, event.config.scoring))
      : Array.from({ length: matchCount }, (_, index) =>
          projectedCell(`proj:p:${key}:${index}`, players[2 * index] ?? null, players[2 * index + 1] ?? null),
        );
    const roundNumber = round?.roundNumber ?? placementRoundNumber(base, matchCount);
    const label = placementLabel(base, matchCount);
    columns.set(key, { base, column: { bracket: 'placement', roundNumber, label, matches } });
    return matches;
  };
  // Each round splits its block in two. Base 8 with eight players has 4 matches; their winners go
  // on at base 8 for places 9 to 12, their losers at base 12 for 13 to 16. It stops at two
  // players, or where the column exists.
  const expand = (base: number, players: (string | null)[]) => {
    const matchCount = players.length / 2;
    if (matchCount < 1 || columns.has(`${base}:${matchCount}`)) return;
    const matches = addColumn(base, matchCount, players);
    if (players.length <= 2) return;
    expand(base, matches.map(cellWinner));
    expand(base + matchCount, matches.map(cellLoser));
  };

  for (const { placementBase = 0, matches } of rounds.values()) {
    // Only the opening round of a block has as many players as there are places above it: 8 is
    // twice 4 matches. Later rounds, such as base 12 with 2 matches, are reached from there. Since
    // the opening round is already paired, the nulls merely give the number of players.
    if (placementBase === 2 * matches.length)
      expand(
        placementBase,
        Array.from({ length: placementBase }, () => null),
      );
  }
  // A paired round that no opening round led to still gets its own column, so no entered match is
  // lost from the drawing.
  for (const [key, { placementBase = 0, matches }] of rounds) {
    if (!columns.has(key)) addColumn(placementBase, matches.length, []);
  }
  // Better places come first, and within one base the rounds run from the most matches to the last
  // one.
  return [...columns.values()]
    .sort((a, b) => a.base - b.base || b.column.matches.length - a.column.matches.length)
    .map(({ column }) => column);
}
