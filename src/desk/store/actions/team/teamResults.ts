import { cutText } from '../../../../shared/cutText';
import type { BoardNote, EventState, Match, Side } from '../../../../engine/model/event';
import { findEntry, findMatch, findTeamNote } from '../../../../engine/model/findInEvent';
import { liveTaps } from '../../../../engine/ops/liveTaps';
import { boardOf, boardWinner, roundOfMatch } from '../../../../engine/team/boardRules';
import { forfeitWinnerBoards, matchBoardRules, matchGamePoints } from '../../../../engine/team/teamScoreLegality';
import type { EventActor } from '../../log/eventActor';
import type { NewOp } from '../../log/eventLog';
import { guardResult } from '../guardResult';
import { newDeskTap } from '../newDeskTap';
import { unlessStale } from '../staleAnswers';
import type { TeamResult } from './teamGuard';

/** Why a match is given away that was paired after one of its teams had left. */
export const OPPONENT_LEFT = 'Opponent withdrew';

/** Gives one side all the boards that a forfeit is worth. */
export function recordForfeit(actor: EventActor, event: EventState, matchId: string, winner: Side, reason: string) {
  if (!event.format) return;
  const stage = roundOfMatch(event, matchId)?.stage ?? 'swiss';
  const boards = forfeitWinnerBoards(matchBoardRules(event, matchId), stage);
  const [aPoints, bPoints] = winner === 'a' ? [boards, 0] : [0, boards];
  actor.append('SET_RESULT', { matchId, aPoints, bPoints, final: true, v2: true });
  actor.append('TEAM_NOTE', { matchId, forfeit: { winner, reason: cutText(reason, 120) } });
}

/** What the desk records of a team match. The screens have checked the score; the fold orders it with other desks'. */
export function createTeamResults(actor: EventActor) {
  /** A match in play counts its boards by the judges' taps: one that went to the other side takes its tap along. */
  function scoreCorrection(match: Match | null | undefined, n: number, from: Side | null, to: Side | null): NewOp[] {
    if (match?.status !== 'live' || !from || !to || from === to) return [];
    const taps = liveTaps(match);
    const tap = taps[n - 1]?.side === from ? taps[n - 1] : taps.findLast(({ side }) => side === from);
    // The desk may write down a board that the judge has yet to play.
    if (!tap || taps.length < n) return [];
    const tapOp = (change: { undoOf: string } | { side: Side; pts: number }): NewOp => ({
      type: 'SCORE_DELTA',
      payload: { matchId: match.id, ...newDeskTap(actor.context), ...change },
    });
    return [tapOp({ undoOf: tap.id }), tapOp({ side: to, pts: 1 })];
  }
  const isWalkover = (matchId: string) => Boolean(findMatch(actor.getEvent(), matchId)?.wo);

  return {
    setResult: (matchId: string, a: number, b: number): Promise<TeamResult> =>
      guardResult(actor, matchId, () =>
        unlessStale(actor, 'team.setResult', () => {
          if (isWalkover(matchId)) return null;
          const wasForfeit = findTeamNote(actor.getEvent(), matchId)?.forfeit;
          actor.append('SET_RESULT', { matchId, aPoints: a, bPoints: b, final: true, v2: true });
          if (wasForfeit) actor.append('TEAM_NOTE', { matchId, forfeit: null });
          return null;
        }),
      ),

    reopen: (matchId: string): Promise<TeamResult> =>
      guardResult(actor, matchId, () => {
        const event = actor.getEvent();
        const match = findMatch(event, matchId);
        if (!match || match.wo) return null;
        const left = [match.playerAId, match.playerBId].filter((id) => id && findEntry(event, id)?.walkover);
        // What was played against a team that left stands.
        if (left.length === 1) return null;
        const wasForfeit = findTeamNote(event, matchId)?.forfeit;
        const { a, b } = wasForfeit ? { a: 0, b: 0 } : matchGamePoints(event, match);
        actor.append('SET_RESULT', { matchId, aPoints: a, bPoints: b, final: false, reopen: true, v2: true });
        if (wasForfeit) actor.append('TEAM_NOTE', { matchId, forfeit: null });
        return null;
      }),

    forfeit: (matchId: string, winner: Side, reason: string): Promise<TeamResult> =>
      guardResult(actor, matchId, () =>
        unlessStale(actor, 'team.forfeit', () => {
          if (!isWalkover(matchId)) recordForfeit(actor, actor.getEvent(), matchId, winner, reason);
          return null;
        }),
      ),

    setLineup: (matchId: string, a: string[], b: string[]) =>
      void actor.append('TEAM_NOTE', { matchId, lineup: { a, b } }),
    saveBoard(matchId: string, n: number, board: BoardNote) {
      const event = actor.getEvent();
      const before = boardOf(findTeamNote(event, matchId), n);
      const correction = before
        ? scoreCorrection(findMatch(event, matchId), n, boardWinner(before), boardWinner(board))
        : [];
      actor.appendMany([{ type: 'TEAM_NOTE', payload: { matchId, board: { n, ...board } } }, ...correction]);
    },
    clearBoard: (matchId: string, n: number) => void actor.append('TEAM_NOTE', { matchId, board: { n, clear: true } }),

    /** The desk's order of tied teams; null forgets one. */
    setTieOrder(changes: Record<string, string[] | null>) {
      const { format } = actor.getEvent();
      if (!format) return;
      const kept = Object.entries({ ...format.tieOrder, ...changes }).filter(([, ids]) => ids !== null);
      const tieOrder = kept.length > 0 ? (Object.fromEntries(kept) as Record<string, string[]>) : null;
      actor.append('SET_FORMAT', { patch: { tieOrder } });
    },
  };
}
