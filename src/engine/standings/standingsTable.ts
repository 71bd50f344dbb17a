/*
 * Turns the final matches of one stage into a map from entry id to that entry's tally. A row is
 * created the first time its id is asked for, so the roster loop has to run before the rounds to
 * fix the order. The swiss table goes through rememberWith, while any other stage is tallied anew
 * on each call.
 */
import { rememberWith } from '../../shared/rememberWith';
import type { EventState, Stage } from '../model/event';
import { matchResult } from './matchResult';

/** One entry's tally. The id lists hold one element per match, so a rematch is listed twice. */
export type Standing = {
  playerId: string;
  played: number;
  wins: number;
  losses: number;
  draws: number;
  byes: number;
  score: number;
  gamePointsFor: number;
  gamePointsAgainst: number;
  opponentIds: string[];
  defeatedIds: string[];
  drawnIds: string[];
  lostToIds: string[];
  /**
   * Absent until the first walkover, so readers need a default of 0.
   */
  walkovers?: number;
};

/** Roster order, then whoever else occurs in a match: the order every ranking starts from. */
export type StandingsTable = ReadonlyMap<string, Standing>;

const swissTable = rememberWith((event: EventState) => tally(event, 'swiss'));

/** "swiss" covers every round before the knockout, group rounds included. */
export function standingsTable(event: EventState, stage: Stage = 'swiss'): StandingsTable {
  return stage === 'swiss' ? swissTable(event) : tally(event, stage);
}

export function scoreOf(table: StandingsTable, entryId: string): number {
  return table.get(entryId)?.score ?? 0;
}

function tally(event: EventState, stage: Stage): StandingsTable {
  const { scoring } = event.config;
  const table = new Map<string, Standing>();
  const rowOf = (playerId: string): Standing => {
    let row = table.get(playerId);
    // A Map keeps insertion order, which is what makes the roster come first.
    if (!row) table.set(playerId, (row = emptyStanding(playerId)));
    return row;
  };
  for (const player of event.players) rowOf(player.id);

  for (const round of event.rounds) {
    if (round.stage !== stage) continue;
    for (const match of round.matches) {
      if (match.status !== 'final') continue;
      const result = matchResult(match, scoring);
      if (result.isBye) {
        // A bye is a win worth byePoints, not winPoints. It adds no opponent and no game points,
        // so tiebreaks built on those see nothing of it.
        const row = rowOf(result.aId);
        row.played++;
        row.wins++;
        row.byes++;
        row.score += scoring.byePoints;
        continue;
      }
      // Checked before rowOf, which would create a row for whatever id it is given.
      if (!result.aId || !result.bId) continue;
      const a = rowOf(result.aId);
      const b = rowOf(result.bId);
      // A walkover is a final 0–0 with a winner, so it counts as played.
      if (match.wo) for (const row of [a, b]) row.walkovers = (row.walkovers ?? 0) + 1;
      a.played++;
      b.played++;
      a.opponentIds.push(b.playerId);
      b.opponentIds.push(a.playerId);
      a.gamePointsFor += result.aGamePoints;
      a.gamePointsAgainst += result.bGamePoints;
      b.gamePointsFor += result.bGamePoints;
      b.gamePointsAgainst += result.aGamePoints;
      if (result.isDraw) {
        // Both sides get the same treatment with the roles swapped; the draw must not reach the
        // win and loss counts below.
        for (const [row, other] of [
          [a, b],
          [b, a],
        ] as const) {
          row.draws++;
          row.score += scoring.drawPoints;
          row.drawnIds.push(other.playerId);
        }
        continue;
      }
      // Draws are gone by now, so any winner other than side A means side B.
      const [winner, loser] = result.winnerId === a.playerId ? [a, b] : [b, a];
      winner.wins++;
      winner.score += scoring.winPoints;
      winner.defeatedIds.push(loser.playerId);
      loser.losses++;
      loser.score += scoring.lossPoints;
      loser.lostToIds.push(winner.playerId);
    }
  }
  return table;
}

/**
 * Makes new lists for every row, because tally pushes into them.
 */
function emptyStanding(playerId: string): Standing {
  return {
    playerId,
    played: 0,
    wins: 0,
    losses: 0,
    draws: 0,
    byes: 0,
    score: 0,
    gamePointsFor: 0,
    gamePointsAgainst: 0,
    opponentIds: [],
    defeatedIds: [],
    drawnIds: [],
    lostToIds: [],
  };
}
