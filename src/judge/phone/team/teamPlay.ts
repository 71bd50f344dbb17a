/*
 * Works out where a team match stands, without keeping any state of its own. `teamPlay` adds the
 * boards on their way to the desk's score, and from that tally follow the next board, whether the
 * match is decided and whose turn it is to pick. Player orders start from this phone's record and
 * are corrected by what the desk has. The board in play goes through `boardPad`, and
 * `playedBoards` lists the earlier ones from a finished `teamPlay` result.
 */
import { noFinishes, type FinishCounts, type Side } from '../../../engine/model/event';
import { BOARD_FINISH_POINTS, BOARD_FIRST_TO } from '../../../engine/team/boardRules';
import type { BoardOnRecord, JudgeMatch, JudgeRoster } from '../../channel/judgeSnapshot';
import { pendingPoints, type MadeBoard } from '../pad/madeTaps';
import { makePad, pointsOf, type PadState } from '../pad/padState';
import type { Battle, TeamRecord } from './teamRecord';

const DEFAULT_BOARDS = 3;

export type BoardPlayer = { mid: string; name: string };

/** Where a team match stands, from the desk's list, the boards on their way there, and this phone's record. */
export type TeamPlay = ReturnType<typeof teamPlay>;

export function teamPlay(match: JudgeMatch, record: TeamRecord, made: readonly MadeBoard[]) {
  const { boards = DEFAULT_BOARDS, toWin = match.firstTo, aScore, bScore } = match;
  /** Boards that the captains' lineups cover: fewer than all in a best-of-5 final. */
  const lineup = Math.min(match.ls ?? boards, boards);
  const isKnockout = match.stage === 'knockout';

  // The desk's score plus what is still on its way, never below zero.
  const tally: Record<Side, number> = {
    a: Math.max(0, aScore + pendingPoints(made, 'a').points),
    b: Math.max(0, bScore + pendingPoints(made, 'b').points),
  };
  // Every board gives its winner one point, so the two tallies add up to the boards played.
  const played = tally.a + tally.b;
  const leader: Side | null = tally.a === tally.b ? null : tally.a > tally.b ? 'a' : 'b';
  const won = leader && tally[leader] >= toWin ? leader : null;
  /** The match is won, and its other boards are played all the same. */
  const clinched = isKnockout ? null : won;
  // At 2–0 of 3 boards, first to 2, the judge's `end` counts if the match has `ck`. Once all
  // boards are played nothing is left to cut short, and this is false.
  const isEndedEarly = clinched !== null && match.ck === 1 && record.end === 1 && played < boards;
  // A knockout is over as soon as one side has enough boards. Any other stage plays all its boards
  // unless it is ended early.
  const isDecided = isKnockout ? won !== null : played >= boards || isEndedEarly;
  // One more than `boards` after the last board, so check `isDecided` before treating it as a
  // board to play.
  const boardNo = played + 1;

  // Counts the desk's boards only, without those on their way; `boardOrder` trusts listed boards
  // up to this number.
  const onRecord = Math.min(boards, Math.max(0, aScore) + Math.max(0, bScore));
  const orders = {
    a: boardOrder(record.la, match.bd, 'a', onRecord),
    b: boardOrder(record.lb, match.bd, 'b', onRecord),
  };
  const rosterOf = (side: Side): JudgeRoster => (side === 'a' ? match.ra : match.rb) ?? { m: [] };
  const hasRoster = (side: Side) => rosterOf(side).m.length > 0;
  const ownOrder = (side: Side) => (side === 'a' ? record.la : record.lb);
  // A team without a roster has nobody to choose from, so its boards count as set and can't hold
  // up the match.
  const isBoardSet = (side: Side, n: number) => !hasRoster(side) || Boolean(ownOrder(side)?.[n - 1]);
  const isStarted = record.started === 1;
  const isPicked = isBoardSet('a', boardNo) && isBoardSet('b', boardNo) && (record.go ?? 0) >= boardNo;

  // Battles noted for another board are ignored. When the tally moves on, the pad is empty without
  // anyone clearing `cur`.
  const taps = record.cur?.n === boardNo ? record.cur.taps : [];
  return {
    boards,
    toWin,
    lineup,
    isRepick: lineup < boards,
    isKnockout,
    tally,
    played,
    leader,
    clinched,
    isEndedEarly,
    isDecided,
    boardNo,
    onRecord,
    orders,
    hasRoster,
    rosterOf,
    isBoardSet,
    // Asks whether an order was given at all, gaps included; `isBoardSet` asks about one place in
    // it.
    isOrdered: (side: Side) => !hasRoster(side) || ownOrder(side) !== undefined,
    isStarted,
    /** A board after the lineups: first each captain picks who plays it. */
    needsPick: lineup < boards && isStarted && !isDecided && boardNo > lineup && !isPicked,
    taps,
    pad: boardPad(taps),
    // `mid` is empty when the player isn't known. The name then falls back to the team and board
    // number, as it does for a `mid` that the roster lacks.
    playerOn(side: Side, n: number): BoardPlayer {
      const mid = orders[side][n - 1] ?? '';
      const name = rosterOf(side).m.find((member) => member.mid === mid)?.name;
      return { mid, name: name ?? `${side === 'a' ? match.aName : match.bName} player ${n}` };
    },
    deckOn: (side: Side, n: number) => rosterOf(side).m.find(({ mid }) => mid === orders[side][n - 1])?.d ?? [],
  };
}

/** Whoever played a board on record is known, whatever this phone was told before. */
function boardOrder(own: string[] | undefined, onRecord: BoardOnRecord[] = [], side: Side, count: number): string[] {
  // A copy, because the places below are overwritten and the record's own list must stay as it is.
  const order = [...(own ?? [])];
  for (const board of onRecord) {
    // Skips boards beyond the desk's score and those with no player named for this side.
    if (board.n > count || !board[side]) continue;
    // Fills up with empty places: a player on board 3 over an empty order gives two gaps and then
    // the name.
    while (order.length < board.n) order.push('');
    order[board.n - 1] = board[side];
  }
  return order;
}

/** The pad of one board: nothing more counts once it is won. */
export function boardPad(taps: readonly Battle[]): PadState {
  const battles = taps.map(({ side, ft }) => ({ side, kind: ft, points: pointsOf(ft, BOARD_FINISH_POINTS) }));
  const sideOf = (side: Side) => {
    const own = battles.filter((battle) => battle.side === side);
    return {
      points: own.reduce((sum, { points }) => sum + points, 0),
      penalties: 0,
      undo: own.at(-1) ?? null,
      canUndo: own.length > 0,
    };
  };
  const pad = makePad(BOARD_FIRST_TO, BOARD_FINISH_POINTS, {
    sides: { a: sideOf('a'), b: sideOf('b') },
    last: battles.at(-1) ?? null,
  });
  // Wraps the pad's own check, so a won board refuses every tap and an open one still follows the
  // pad's rules.
  return { ...pad, canTap: (side, kind) => pad.winner === null && pad.canTap(side, kind) };
}

export function finishesOf(taps: readonly Battle[], side: Side): FinishCounts {
  const counts: FinishCounts = noFinishes();
  // Starts from 0 for a kind that `noFinishes` doesn't list.
  for (const { ft } of taps.filter((tap) => tap.side === side)) counts[ft] = (counts[ft] ?? 0) + 1;
  return counts;
}

export type PlayedBoard = { n: number; names: Record<Side, string>; points: string | null; winner: Side | null };

/** Every board so far: as the desk has it, else as it was confirmed here. */
export function playedBoards(match: JudgeMatch, record: TeamRecord, play: TeamPlay): PlayedBoard[] {
  return Array.from({ length: Math.min(play.played, play.boards) }, (_, place) => place + 1).flatMap((n) => {
    // A board listed beyond the desk's current score is passed over, and the phone's own copy is
    // used if there is one.
    const listed = n <= play.onRecord ? match.bd?.find((board) => board.n === n) : undefined;
    const sent = record.sent?.[n];
    // Both points come from the same source, never one from the desk and one from here.
    const { pa, pb } = listed ?? sent ?? {};
    const winner = listed?.w ?? sent?.side ?? null;
    const nameOf = (side: Side) => {
      const mid = (listed ?? sent)?.[side];
      const member = play.rosterOf(side).m.find((one) => one.mid === mid);
      return member?.name ?? (side === 'a' ? match.aName : match.bName);
    };
    const points = pa !== undefined && pb !== undefined ? `${pa}–${pb}` : null;
    // A board that is counted but known to neither source is left out, so the list can be shorter
    // than `played`.
    if (!listed && !sent) return [];
    return [{ n, names: { a: nameOf('a'), b: nameOf('b') }, points, winner }];
  });
}

export const teamName = (match: JudgeMatch, side: Side) => (side === 'a' ? match.aName : match.bName);
/**
 * From 4 to 5 gives "boards 4–5", from 5 to 5 just "board 5".
 */
export const boardRange = (from: number, to: number) => (from === to ? `board ${to}` : `boards ${from}–${to}`);
