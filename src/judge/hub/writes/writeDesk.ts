import type { TournamentSession } from '../../../desk/store/deskStore';
import type { EventState } from '../../../engine/model/event';
import type { Timers } from '../../../shared/timers';
import type { Final2Reply } from '../startJudgeHub';
import type { MatchClaims } from '../panel/matchClaims';
import type { BoardTap } from './boardTapDecision';
import type { TapBatches } from './createTapBatches';
import type { JudgeWriteQueue } from './judgeWriteQueue';

export type JudgeWritesWorld = Partial<Timers> & {
  /** The event as the desk has it, read anew on every call. */
  session: () => TournamentSession;
  /** Whether the desk still has it open. */
  isOpen: () => boolean;
  claims: Pick<MatchClaims, 'noteClaimWrite' | 'claimedBy' | 'lastHolder' | 'claim'>;
  /** Asks the phones to send what they hold. */
  resync: () => void;
  /** A write with this desk's key arrived: the desk serves. */
  onKeyedWrite: () => void;
  /** A judge's page that is older than the event's rules wrote something that can't be counted. */
  onOldPage: (judgeName: string, why?: string) => void;
  onLineupWarning: (text: string) => void;
};

/** How a judge's confirmation was answered; a repeat is told the same. */
export type FinalAnswer = (reply: Final2Reply) => void;

/**
 * What the handlers of judges' writes share while an event is open. After a reload it starts empty: the phones send
 * again what was not answered, and the event itself knows taps and confirmations that it holds.
 */
export type WriteDesk = Omit<JudgeWritesWorld, keyof Timers> & {
  now: () => number;
  /** Of the open event. */
  event: () => EventState;
  queue: JudgeWriteQueue;
  taps: TapBatches;
  /** Ids of whole scores, deck checks and team notes that were taken. */
  handled: Set<string>;
  seenTaps: Set<string>;
  /** Those among them that never reach the event. */
  droppedTaps: Set<string>;
  /** When each tap that decides a board came for the first time. */
  firstHeard: Map<string, number>;
  /** By match and board: the last tap that decided the board. */
  boardTaps: Map<string, Map<number, BoardTap>>;
  finals: Map<string, FinalAnswer>;
  /** Confirmations that this desk has looked at, and those that left the match open. */
  triedFinals: Set<string>;
  failedFinals: Set<string>;
  /** Whether everything taken so far is stored: before that nothing is answered. */
  whenStored: () => Promise<boolean>;
  /** Nobody here has heard of the match: another desk may have paired it. The phone keeps its write meanwhile. */
  awaitMatch: (matchId: string) => false;
};

/** The id of the judge who has the match. */
export const holderOf = ({ claims }: Pick<WriteDesk, 'claims'>, matchId: string) =>
  (claims.claimedBy(matchId) ?? claims.lastHolder(matchId))?.id;
