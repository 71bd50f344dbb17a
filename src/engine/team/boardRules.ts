import {
  noFinishes,
  type BoardNote,
  type EventState,
  type FinishCounts,
  type FinishType,
  type Match,
  type Round,
  type Side,
  type TeamFormat,
  type TeamNote,
} from '../model/event';
import { findTeamNote, isTeamEvent } from '../model/findInEvent';
import { explainedPoints } from '../ops/matchPoints';
import { DEFAULT_TEAM_FORMAT } from './teamFormatPreset';

/** Every team event scores its boards like this, whatever the event's own scoring says. */
export const BOARD_FINISH_POINTS: Record<FinishType, number> = { spin: 1, over: 2, burst: 2, xtreme: 3 };
/** Battle points that win a board. */
export const BOARD_FIRST_TO = 4;

export type BoardRules = {
  /** How many boards the match can have. */
  boards: number;
  /** How many of them win it. */
  toWin: number;
  /** Members each team names before play. */
  lineup: number;
  /** Boards after the lineup are played again by members of it. */
  repick: boolean;
};

/** The 3v3 final, when it is played best of 5. */
export const FINAL_BO5_RULES: Readonly<BoardRules> = { boards: 5, toWin: 3, lineup: 3, repick: true };

export function boardOf(note: TeamNote | undefined, boardNo: number): BoardNote | undefined {
  return note?.boards?.[String(boardNo)];
}

export function boardPointsFromFinishes(finishes?: Partial<FinishCounts> | null): number {
  return explainedPoints({ ...noFinishes(), ...finishes }, BOARD_FINISH_POINTS);
}

/** A side's battle points: as written down, else what its finishes are worth. */
export function boardPoints({ pa, pb, finA, finB }: BoardNote, side: Side): number {
  return side === 'a' ? (pa ?? boardPointsFromFinishes(finA)) : (pb ?? boardPointsFromFinishes(finB));
}

export function boardWinner(board: BoardNote): Side | null {
  return board.winner ?? leader(boardPoints(board, 'a'), boardPoints(board, 'b'));
}

/** For the table: a board counts for somebody only when its winner or both scores were written down. */
export function strictBoardWinner(board: BoardNote | undefined): Side | null {
  if (!board) return null;
  if (board.winner) return board.winner;
  return board.pa === undefined || board.pb === undefined ? null : leader(board.pa, board.pb);
}

/** How many of the boards written down each side won. */
export function boardTally({ boards = {} }: TeamNote): [a: number, b: number] {
  const winners = Object.values(boards).map(boardWinner);
  return [winners.filter((side) => side === 'a').length, winners.filter((side) => side === 'b').length];
}

function leader(a: number, b: number): Side | null {
  return a > b ? 'a' : a < b ? 'b' : null;
}

export function isTeamFinalRound(event: EventState, round: Round | null | undefined): boolean {
  if (!isTeamEvent(event) || round?.stage !== 'knockout') return false;
  return (round.bracket ?? 'winners') === 'winners' && round.matches.length === 1 && !round.matches[0]!.isBye;
}

export function teamFinalMatch(event: EventState): Match | null {
  let final: Round | null = null;
  for (const round of event.rounds) {
    if (isTeamFinalRound(event, round) && (!final || round.roundNumber > final.roundNumber)) final = round;
  }
  return final?.matches[0] ?? null;
}

/** A recorded board is a result, though nobody has set it as one yet; a lineup alone is none. */
export const hasBoards = (event: EventState, { id }: Match) => findTeamNote(event, id)?.boards !== undefined;

export function hasMatchStarted(event: EventState, match: Match): boolean {
  if (match.status !== 'upcoming' || match.claimedBy) return true;
  if ((match.pointsA ?? 0) > 0 || (match.pointsB ?? 0) > 0) return true;
  if (match.games.length > 0 || (match.taps?.length ?? 0) > 0) return true;
  return Object.keys(findTeamNote(event, match.id) ?? {}).length > 0;
}

export function roundOfMatch(event: EventState, matchId: string): Round | null {
  return event.rounds.find((round) => round.matches.some((match) => match.id === matchId)) ?? null;
}

/** Only 3v3 events have the choice: a 5v5 match is best of 5 anyway. */
export function isFinalBestOf5({ teamSize, finalBo }: Pick<TeamFormat, 'teamSize' | 'finalBo'>): boolean {
  return teamSize === 3 && finalBo === 5;
}

export function boardRules(event: EventState, round?: Round | null): BoardRules {
  const format = event.format ?? DEFAULT_TEAM_FORMAT;
  if (isFinalBestOf5(format) && isTeamFinalRound(event, round)) return { ...FINAL_BO5_RULES };
  const { boards, toWin } = format;
  return { boards, toWin, lineup: boards, repick: false };
}

export function boardRulesOfMatch(event: EventState, matchId: string): BoardRules {
  return boardRules(event, roundOfMatch(event, matchId));
}
