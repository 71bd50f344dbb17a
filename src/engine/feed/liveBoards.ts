import type { EventState, Side } from '../model/event';

/** A judge says who plays the next board: its number and the member of each side. */
export type LiveBoardClaim = { n: number; a: string; b: string };

/** The battle points of the board being played, and its last finish with the side that scored it. */
export type LiveBoardPoints = LiveBoardClaim & { pa: number; pb: number; lf?: LastFinishLetter; ls?: Side };

export type LastFinishLetter = 's' | 'o' | 'b' | 'x' | 'p';

/** Match id to the board being played. */
export type LiveBoardsMap = Record<string, LiveBoardPoints | LiveBoardClaim>;

type Sender = { holderId: string | null | undefined; senderId: string | null | undefined };

export function validateLiveBoardClaim(
  _event: EventState,
  _matchId: string,
  _claim: unknown,
  _options: Sender & { recordsBoard?: number | null },
): LiveBoardClaim | null {
  throw new Error('not written yet');
}

export function validateLiveBoardPoints(
  _event: EventState,
  _matchId: string,
  _message: unknown,
  _options: Sender & { board: LiveBoardClaim | null },
): LiveBoardPoints | null {
  throw new Error('not written yet');
}

export function buildLiveBoards(
  _event: EventState,
  _claims: Record<string, LiveBoardClaim> | null,
  _stage: { broadcast: 'cut' | 'knockout' | null; championId: string | null },
  _points: Record<string, LiveBoardPoints> | null,
): LiveBoardsMap | null {
  throw new Error('not written yet');
}
