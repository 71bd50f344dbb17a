/*
 * Turns the first-phase matches of a team event into the numbers that the standings rank by.
 * Matches are first filtered into records, then the records are summed into one mutable tally per
 * team, with wins and losses, boards and battle points kept apart because a walkover or forfeit
 * may count for one and not for another. The point difference is worked out per match from the
 * boards in its note, and one match without a usable answer spoils it for both teams.
 */
import type { Side, TeamEvent, TeamFormat, TeamNote } from '../model/event';
import { areResultsAnnulled, findTeamNote, isOutOfEvent, swissStageMatches } from '../model/findInEvent';
import { matchResult } from '../standings/matchResult';
import { boardOf, strictBoardWinner } from './boardRules';
import { clinchByOrder, countedBoards } from './countedBoards';
import { isTeamSwiss } from './teamGroups';
import { isValidTeamScore } from './teamScoreLegality';

/** A match that counts in the table. */
export type TeamMatchRecord = {
  a: string;
  b: string;
  /** Boards won. */
  ta: number;
  tb: number;
  winner: string;
  /**
   * Also true for a walkover; `wo` tells the two apart.
   */
  forfeit: boolean;
  wo: boolean;
  note: TeamNote | undefined;
};

export type TeamTally = {
  w: number;
  l: number;
  /** Board difference, and the matches that added to it. */
  bd: number;
  /**
   * Can be smaller than w + l, as walkovers, byes and some forfeits add no boards; it is the
   * divisor when teams of different groups are compared.
   */
  bdMatches: number;
  /** Point difference; worth nothing unless every counted match had one. */
  pd: number;
  pdOk: boolean;
  withdrawn: boolean;
  /** Walkovers, whichever side they went to. */
  wo: number;
};

/** First-phase matches only, and only between teams of one group. */
export function teamMatchRecords(event: TeamEvent, groupOf: ReadonlyMap<string, number>): TeamMatchRecord[] {
  const records: TeamMatchRecord[] = [];
  for (const match of swissStageMatches(event)) {
    const { playerAId: a, playerBId: b } = match;
    if (match.isBye || match.status !== 'final' || !a || !b) continue;
    // The `has` check is needed: two teams without a group would both give undefined and pass as
    // equal.
    if (!groupOf.has(a) || groupOf.get(a) !== groupOf.get(b)) continue;
    // Annulling one team's results takes the match away from its opponent too.
    if (areResultsAnnulled(event, a) || areResultsAnnulled(event, b)) continue;
    const note = findTeamNote(event, match.id);
    // A walkover is recorded before the score is looked at, with 0:0 boards, so it needs no legal
    // score.
    if (match.wo && (match.winnerId === a || match.winnerId === b)) {
      records.push({ a, b, ta: 0, tb: 0, winner: match.winnerId, forfeit: true, wo: true, note });
      continue;
    }
    const { aGamePoints: ta, bGamePoints: tb } = matchResult(match, event.config.scoring);
    if (!isValidTeamScore(ta, tb, event.format)) continue;
    records.push({ a, b, ta, tb, winner: ta > tb ? a : b, forfeit: note?.forfeit !== undefined, wo: false, note });
  }
  return records;
}

export function teamTally(
  ids: readonly string[],
  records: readonly TeamMatchRecord[],
  event: TeamEvent,
): Map<string, TeamTally> {
  const tallies = new Map<string, TeamTally>();
  for (const id of ids) {
    const withdrawn = isOutOfEvent(event, id);
    tallies.set(id, { w: 0, l: 0, bd: 0, bdMatches: 0, pd: 0, pdOk: true, withdrawn, wo: 0 });
  }
  for (const record of records) {
    const [a, b] = [tallies.get(record.a), tallies.get(record.b)];
    if (a && b) addRecord(record, a, b, event.format);
  }
  if (isTeamSwiss(event)) {
    for (const match of swissStageMatches(event)) {
      const team = match.isBye ? tallies.get(match.playerAId) : undefined;
      // A bye is worth a win and nothing else: a team with two wins on the boards and one bye has
      // w 3 but bdMatches 2.
      if (team && !areResultsAnnulled(event, match.playerAId)) team.w++;
    }
  }
  return tallies;
}

function addRecord(record: TeamMatchRecord, a: TeamTally, b: TeamTally, format: TeamFormat) {
  const [winner, loser] = record.winner === record.a ? [a, b] : [b, a];
  winner.w++;
  loser.l++;
  if (record.wo) {
    a.wo++;
    b.wo++;
    return;
  }
  // Under 'win_only' a forfeit gives the win and the loss but leaves the board difference alone.
  if (!record.forfeit || format.forfeitScore !== 'win_only') {
    const counted = countedBoards(record.ta, record.tb, record.note, format);
    a.bd += counted.ta - counted.tb;
    b.bd += counted.tb - counted.ta;
    a.bdMatches++;
    b.bdMatches++;
  }
  if (record.forfeit) return;
  const difference = matchPointDiff(record, format);
  if (difference === null) {
    // Nothing sets this back to true, so one such match is enough for the ranking to skip point
    // difference in any tie that includes either team.
    a.pdOk = b.pdOk = false;
  } else {
    a.pd += difference;
    b.pd -= difference;
  }
}

/** A's battle points minus B's over the boards that count; null when the boards written down do not tell. */
export function matchPointDiff({ ta, tb, note }: TeamMatchRecord, format: TeamFormat): number | null {
  if (!note?.boards) return null;
  const played = Array.from({ length: ta + tb }, (_, i) => boardOf(note, i + 1));
  const { upTo } = countedBoards(ta, tb, note, format);
  const byOrder = format.countTo === 'clinch' && format.clinchRule === 'order';
  // What was played after the clinch may be missing: it does not count anyway.
  const isEnough = byOrder && upTo < played.length && clinchByOrder(ta, tb, note, format.toWin) !== null;
  if (!isEnough) {
    // The winners read from the boards must add up to the score: for 3:1, three boards for a and
    // one for b, otherwise the points are not used.
    const winners = played.map(strictBoardWinner);
    const won = (side: Side) => winners.filter((winner) => winner === side).length;
    if (won('a') !== ta || won('b') !== tb) return null;
  }
  let difference = 0;
  // Boards of 4:3, 2:4 and 4:1 give 1 - 2 + 3 = 2. A board lacking either side's points adds
  // nothing.
  for (const board of played.slice(0, upTo)) {
    if (board?.pa !== undefined && board.pb !== undefined) difference += board.pa - board.pb;
  }
  return difference;
}
