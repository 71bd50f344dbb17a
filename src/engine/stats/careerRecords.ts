import type { EntryDeck, EventState, Stage } from '../model/event';

export type PointsAward = { playerId: string; handle: string; points: number };

/** What an event adds to the career of one account. */
export type CareerRow = {
  handle: string;
  placement: number | null;
  wins: number;
  losses: number;
  isChampion: boolean;
  isRunnerUp: boolean;
  madeCut: boolean;
  swissKing: boolean;
  kingSlayer: boolean;
  birdKing: boolean;
  spin: number;
  over: number;
  burst: number;
  xtreme: number;
};

/** A match between two accounts. Of a draw, side A stands as the winner. */
export type MatchRecord = {
  matchId: string;
  winnerHandle: string;
  loserHandle: string;
  isDraw: boolean;
  stage: Stage;
  winnerDeck?: EntryDeck[];
  loserDeck?: EntryDeck[];
};

export function careerRows(_event: EventState): CareerRow[] {
  throw new Error('not written yet');
}

export function matchRecords(_event: EventState): MatchRecord[] {
  throw new Error('not written yet');
}
