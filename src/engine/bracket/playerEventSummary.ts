/*
 * Boils one event down to a single entry's result: record, place and titles. Entries off the
 * roster and no-shows leave at once with null. For the rest, the standings give the Swiss
 * position, the knockout gives champion and runner-up, and `matchRecord` walks the matches for
 * wins and losses.
 */
import type { EventState } from '../model/event';
import { findEntry } from '../model/findInEvent';
import { eventShape, isBracketOnly } from '../pairing/eventShape';
import { matchResult } from '../standings/matchResult';
import { championAndRunnerUp } from './championAndRunnerUp';
import { placeMap, resultStandings } from './finalPlaces';
import { knockoutEntrants } from './knockoutEntrants';
import { decidedFinal, knockoutRounds } from './knockoutRounds';
import { noShows } from './noShows';

export type PlayerEventResult = {
  tournamentId: string;
  tournamentName: string;
  wins: number;
  losses: number;
  placement: number | null;
  isChampion: boolean;
  isRunnerUp: boolean;
  madeTopCut: boolean;
  swissKing: boolean;
  reachedLosersBracket: boolean;
};

/** What an event adds to a player's career; null for who isn't on the roster or never played. */
export function playerEventSummary(event: EventState, entryId: string): PlayerEventResult | null {
  if (!findEntry(event, entryId) || noShows(event).has(entryId)) return null;
  const bracketOnly = isBracketOnly(event);
  const position = resultStandings(event).findIndex((row) => row.playerId === entryId);
  // A missing row gives position -1, so only a real first row makes a king. A bracket-only event
  // has none.
  const swissKing = !bracketOnly && position === 0;
  const { championId, runnerUpId } = championAndRunnerUp(event);
  const { ko } = eventShape(event);
  const isChampion = ko ? championId === entryId : swissKing;
  const isRunnerUp = runnerUpId === entryId;

  // The order matters: the knockout outranks the standings. The winner of the bronze match gets 3
  // even from a Swiss position of 4, while its loser falls through to the standings.
  const placement = () => {
    if (bracketOnly) return placeMap(event).get(entryId) ?? null;
    if (isChampion) return 1;
    if (isRunnerUp) return 2;
    if (decidedFinal(event, knockoutRounds(event, 'bronze')[0])?.winnerId === entryId) return 3;
    return position < 0 ? null : position + 1;
  };
  return {
    tournamentId: event.id,
    tournamentName: event.name,
    ...matchRecord(event, entryId),
    placement: placement(),
    isChampion,
    isRunnerUp,
    madeTopCut: !bracketOnly && ko && knockoutEntrants(event).has(entryId),
    swissKing,
  };
}

function matchRecord(event: EventState, entryId: string) {
  const record = { wins: 0, losses: 0, reachedLosersBracket: false };
  for (const round of event.rounds) {
    for (const match of round.matches) {
      // A bye of this entry passes this check too, as its id is on one side.
      if (match.playerAId !== entryId && match.playerBId !== entryId) continue;
      if (round.bracket === 'losers') record.reachedLosersBracket = true;
      if (match.isBye) {
        // A free pass into the next round of a knockout is no win.
        if (round.stage !== 'knockout') record.wins++;
      } else if (match.status === 'final') {
        // A drawn match has no winner and adds to neither count, so wins and losses may sum to
        // less than the matches played.
        const { winnerId } = matchResult(match, event.config.scoring);
        if (winnerId !== null) record[winnerId === entryId ? 'wins' : 'losses']++;
      }
    }
  }
  return record;
}
