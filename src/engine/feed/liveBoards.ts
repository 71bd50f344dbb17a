import { compareTexts } from '../../shared/compareTexts';
import { isRecord } from '../../shared/isRecord';
import { GHOST_ID, type EventState, type FinishType, type Match, type Round, type Side } from '../model/event';
import { findMatch, findTeam, findTeamNote, isTeamEvent } from '../model/findInEvent';
import { BOARD_FIRST_TO, boardRules, roundOfMatch, type BoardRules } from '../team/boardRules';
import { matchGamePoints } from '../team/teamScoreLegality';
import { featuredRound } from './featuredRound';
import type { LiveSnapshotOptions } from './liveSnapshot';

/** A judge says who plays the next board: its number and the member of each side. */
export type LiveBoardClaim = { n: number; a: string; b: string };

/** The battle points of the board being played, and its last finish with the side that scored it. */
export type LiveBoardPoints = LiveBoardClaim & { pa: number; pb: number } & Partial<LastFinish>;

type LastFinish = { lf: LastFinishLetter; ls: Side };

const LAST_FINISH_LETTERS = { spin: 's', over: 'o', burst: 'b', xtreme: 'x', penalty: 'p' } as const satisfies Record<
  FinishType | 'penalty',
  string
>;
type LastFinishLetter = (typeof LAST_FINISH_LETTERS)[keyof typeof LAST_FINISH_LETTERS];

/** Match id to the board being played. */
export type LiveBoardsMap = Record<string, LiveBoardPoints | LiveBoardClaim>;

/** Who holds the match, and who sent the message. Only the holder is believed. */
type Sender = { holderId: string | null | undefined; senderId: string | null | undefined };
type Fields = Record<string, unknown>;

const LIVE_POINTS_MAX = BOARD_FIRST_TO + 5;
const MEMBER_ID_MAX = 64;

/** A board is over when its trailing side has enough points to win. */
export function isValidLivePoints(pa: unknown, pb: unknown): boolean {
  return isLiveScore(pa) && isLiveScore(pb) && Math.min(pa, pb) < BOARD_FIRST_TO;
}

function cleanLivePoints({ pa, pb, lf, ls }: Fields): Pick<LiveBoardPoints, 'pa' | 'pb' | 'lf' | 'ls'> | null {
  if (!isLiveScore(pa) || !isLiveScore(pb) || !isValidLivePoints(pa, pb)) return null;
  const letter = Object.values(LAST_FINISH_LETTERS).find((known) => known === lf);
  return letter && isSide(ls) ? { pa, pb, lf: letter, ls } : { pa, pb };
}

function isLiveScore(points: unknown): points is number {
  return typeof points === 'number' && Number.isInteger(points) && points >= 0 && points <= LIVE_POINTS_MAX;
}

/** The last finish as a judge's phone names it. */
function lastFinishOf(last: unknown): LastFinish | null {
  if (!isRecord(last)) return null;
  const { side, ft } = last;
  if (!isSide(side) || typeof ft !== 'string' || !Object.hasOwn(LAST_FINISH_LETTERS, ft)) return null;
  return { lf: LAST_FINISH_LETTERS[ft as keyof typeof LAST_FINISH_LETTERS], ls: side };
}

/** `recordsBoard`: the board that the same message records, just before the one it claims. */
export function validateLiveBoardClaim(
  event: EventState,
  matchId: string,
  claim: unknown,
  { holderId, senderId, recordsBoard }: Sender & { recordsBoard?: number | null },
): LiveBoardClaim | null {
  if (!isTeamEvent(event) || !isRecord(claim)) return null;
  const { n, a, b } = claim;
  if (typeof n !== 'number' || !Number.isInteger(n) || !isMemberId(a) || !isMemberId(b)) return null;
  if (!holderId || holderId !== senderId) return null;
  const match = findMatch(event, matchId);
  if (!match || match.status === 'final' || !isBetweenTeams(match)) return null;
  if (n < 1 || n > boardRules(event, roundOfMatch(event, matchId)).boards) return null;
  const played = boardsPlayed(event, match);
  if (n !== played + 1 && !(n === played + 2 && recordsBoard === n - 1)) return null;
  return isMember(event, match.playerAId, a) && isMember(event, match.playerBId, b) ? { n, a, b } : null;
}

/** `board`: what is claimed for the match so far. */
export function validateLiveBoardPoints(
  event: EventState,
  matchId: string,
  message: unknown,
  { holderId, senderId, board }: Sender & { board: LiveBoardClaim | null },
): LiveBoardPoints | null {
  if (!isRecord(message)) return null;
  const score = cleanLivePoints({ pa: message.pa, pb: message.pb });
  const claim = validateLiveBoardClaim(event, matchId, message, { holderId, senderId });
  if (!score || !claim || (board?.n === claim.n && !isSamePair(board, claim))) return null;
  const match = findMatch(event, matchId);
  const round = roundOfMatch(event, matchId);
  if (!match || !round || findTeamNote(event, matchId)?.forfeit || isDecided(event, round, match)) return null;
  return { ...claim, ...score, ...lastFinishOf(message.last) };
}

/** A stored claim or its points, if the match still stands where they were made. */
export function liveBoardOf(
  event: EventState,
  rules: BoardRules,
  match: Match,
  isKnockout: boolean,
  stored: LiveBoardClaim | LiveBoardPoints | null | undefined,
): LiveBoardClaim | LiveBoardPoints | null {
  if (!stored || match.status !== 'live' || !isBetweenTeams(match)) return null;
  if (match.playerAId === GHOST_ID || match.playerBId === GHOST_ID) return null;
  if (findTeamNote(event, match.id)?.forfeit || isScoreDecided(rules, isKnockout, boardsWon(event, match))) return null;
  const { n, a, b } = stored;
  if (n !== boardsPlayed(event, match) + 1 || n > rules.boards) return null;
  if (!isMember(event, match.playerAId, a) || !isMember(event, match.playerBId, b)) return null;
  return { n, a, b, ...cleanLivePoints(stored) };
}

/** What the public feed shows as being played, of all that judges have told this desk. */
export function buildLiveBoards(
  event: EventState,
  claims: Readonly<Record<string, LiveBoardClaim>> | null,
  stage: Pick<LiveSnapshotOptions, 'broadcast' | 'championId'>,
  points: Readonly<Record<string, LiveBoardPoints>> | null,
): LiveBoardsMap | null {
  if (!isTeamEvent(event)) return null;
  const { featured } = featuredRound(event, stage);
  if (!featured) return null;
  const rules = boardRules(event, featured);
  const boards = featured.matches.flatMap((match): [string, LiveBoardClaim | LiveBoardPoints][] => {
    const read = <Stored extends LiveBoardClaim>(from: Readonly<Record<string, Stored>> | null) =>
      from && Object.hasOwn(from, match.id)
        ? liveBoardOf(event, rules, match, featured.stage === 'knockout', from[match.id])
        : null;
    const claim = read(claims);
    const scored = read(points);
    if (scored && 'pa' in scored && (!claim || (claim.n === scored.n && isSamePair(claim, scored)))) {
      return [[match.id, scored]];
    }
    return claim ? [[match.id, { n: claim.n, a: claim.a, b: claim.b }]] : [];
  });
  return boards.length > 0 ? Object.fromEntries(boards.sort(([x], [y]) => compareTexts(x, y))) : null;
}

/** The boards each side has won so far. */
export function boardsWon(event: EventState, match: Match): Record<Side, number> {
  const { a, b } = matchGamePoints(event, match);
  return { a: Math.max(0, a), b: Math.max(0, b) };
}

export function boardsPlayed(event: EventState, match: Match): number {
  const { a, b } = boardsWon(event, match);
  return a + b;
}

function isDecided(event: EventState, round: Round, match: Match): boolean {
  return isScoreDecided(boardRules(event, round), round.stage === 'knockout', boardsWon(event, match));
}

/** Before the knockout all boards are played, also those that change nothing. */
function isScoreDecided({ toWin, boards }: BoardRules, isKnockout: boolean, { a, b }: Record<Side, number>): boolean {
  return isKnockout ? Math.max(a, b) >= toWin : a + b >= boards;
}

function isBetweenTeams(match: Match): boolean {
  return !match.isBye && !match.wo && Boolean(match.playerAId && match.playerBId);
}

function isMember(event: EventState, teamId: string | null, mid: string): boolean {
  return teamId !== null && (findTeam(event, teamId)?.members.some((member) => member.mid === mid) ?? false);
}

function isSamePair(x: LiveBoardClaim, y: LiveBoardClaim): boolean {
  return x.a === y.a && x.b === y.b;
}

const isSide = (value: unknown): value is Side => value === 'a' || value === 'b';
const isMemberId = (value: unknown): value is string =>
  typeof value === 'string' && value.length > 0 && value.length <= MEMBER_ID_MAX;
