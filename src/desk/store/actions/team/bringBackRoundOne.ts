/*
 * Rebuilds a lost first round by appending its pairing and recorded contents to the log again as
 * one batch. The current fold and the ops yield the lost round, its matches and the teams that
 * have left. Those walkovers are switched off, the round is paired, the match contents follow, and
 * the walkovers are switched on again. When there is no lost round, nothing is appended.
 */
import type { RecordedMatch } from '../../../../engine/fold/replayOpLog';
import { hasKnockout, walkoverIds } from '../../../../engine/model/findInEvent';
import { liveTaps } from '../../../../engine/ops/liveTaps';
import type { PayloadDraft } from '../../../../engine/ops/formats';
import { inOrderOfLeaving } from '../../../../engine/salvage/inOrderOfLeaving';
import { lostRoundOne } from '../../../../engine/salvage/lostRoundOne';
import { lostMatchesOf } from '../../log/eventFacts';
import type { NewOp } from '../../log/eventLog';
import { guardAction } from '../guardAction';
import type { TeamDesk, TeamResult } from './teamGuard';

/** Pairs round 1 again as it was, and enters what was recorded in it. */
export const createBringBackRoundOne =
  ({ actor, lock }: TeamDesk) =>
  ({ force }: { force?: boolean } = {}): Promise<TeamResult> =>
    guardAction({ actor, lock, name: 'team.bringBackRoundOne', force }, (event) => {
      const { log, marker, appendMany } = actor;
      const fold = log.getFold();
      const { ops } = log.getRecord();
      const lost = lostRoundOne(fold, ops);
      if (!lost) return null;
      const { after: _after, sb: _sb, r1: _r1, ph: _ph, wo: _wo, rk: _rk, cr: _cr, ...round } = lost;
      const ids = new Set(round.pairings.map(({ matchId }) => matchId));
      // Lost matches of other rounds are left out: a match comes back only if its id is in the
      // pairings being restored.
      const matches = lostMatchesOf(fold, ops).filter(({ match }) => ids.has(match.id));
      // What a team played before it left stands, but no walkover takes a result.
      const left = hasKnockout(event) ? [] : inOrderOfLeaving(walkoverIds(event), ops);
      // One op per team that left, in the order of leaving, so the same list serves to lift the
      // walkovers and to set them again.
      const walkovers = (on: boolean) =>
        left.map((playerId): NewOp => ({ type: 'WALKOVER', payload: { playerId, on } }));
      appendMany([
        ...walkovers(false),
        { type: 'PAIR_ROUND', payload: { ...round, ...marker(event) } },
        ...matches.flatMap(recordedAgain),
        ...walkovers(true),
      ]);
      return null;
    });

/** All that a match holds, to be written down once more. Judges' own counts stay out: they are used up. */
function recordedAgain({ match, note = {} }: RecordedMatch): NewOp[] {
  const { id: matchId, status, pointsA: aPoints = 0, pointsB: bPoints = 0 } = match;
  if (match.wo) return [];
  const { lineup, boards = {}, forfeit } = note;
  const noted = (part: Omit<PayloadDraft<'TEAM_NOTE'>, 'matchId'>): NewOp => ({
    type: 'TEAM_NOTE',
    payload: { matchId, ...part },
  });
  const ops = Object.entries(boards).map(([n, board]) => noted({ board: { n: Number(n), ...board } }));
  if (lineup) ops.push(noted({ lineup }));
  for (const { id: tapId, ...tap } of liveTaps(match)) {
    ops.push({ type: 'SCORE_DELTA', payload: { matchId, tapId, ...tap } });
  }
  const final = status === 'final';
  // A live 1–0 is written with final false and a final 0–0 is written too, but a 0–0 that is not
  // final gets no result op.
  if (final || aPoints + bPoints > 0) {
    ops.push({ type: 'SET_RESULT', payload: { matchId, aPoints, bPoints, final, v2: true } });
  }
  if (forfeit) ops.push(noted({ forfeit }));
  return ops;
}
