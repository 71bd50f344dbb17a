/*
 * Replays each match of the latest Swiss round that got a result or tap after a step-back mark,
 * and lists it when its outcome comes out differently. Ops are first sorted into buckets by match
 * id, then folded onto a fresh match, once with all of them and once with just those up to the
 * mark. Both replays are compared, as JSON signatures, with the match as it stands.
 */
import { compareTexts } from '../../shared/compareTexts';
import { replayMatch, type StepBackMark } from '../fold/replayOpLog';
import type { EventState, FinishCounts, Match, ScoringRules } from '../model/event';
import { latestSwissRound } from '../model/findInEvent';
import { newMatch } from '../model/newMatch';
import { isLaterOp } from '../ops/compareOps';
import type { Op } from '../ops/op';
import { isResultOrTapOp } from '../ops/opKinds';
import { matchResult } from '../standings/matchResult';

/**
 * The matches of the newest Swiss round whose result was changed after the round behind it was taken back. If there
 * are none, pairing again gives the same pairings.
 */
export function matchesChangedByLateOps(event: EventState, ops: readonly Op[], pivot: StepBackMark): Match[] {
  const round = latestSwissRound(event);
  if (!round) return [];
  const opsOf = new Map<unknown, Op[]>(round.matches.map((match) => [match.id, []]));
  // Ops without a match id, or for a match of another round, find no bucket and are passed over.
  for (const op of ops) opsOf.get(op.payload?.matchId)?.push(op);

  const { scoring } = event.config;
  return round.matches.filter((match) => {
    const all = opsOf.get(match.id) ?? [];
    if (!all.some((op) => isLaterOp(op, pivot) && isResultOrTapOp(op.type, op.payload))) return false;
    const earlier = all.filter((op) => !isLaterOp(op, pivot));
    const current = matchResultSignature(match, scoring);
    return [all, earlier].some((some) => {
      const { match: replayed } = replayMatch(event, { match: newMatch(event, match) }, some);
      return matchResultSignature(replayed, scoring) !== current;
    });
  });
}

/** Equal for two foldings of one match exactly when their outcome is. */
function matchResultSignature(match: Match, scoring: ScoringRules): string {
  // Inside arrays JSON writes undefined as null, so an undefined winner and a null one compare
  // equal.
  const { aGamePoints, bGamePoints, winnerId } = matchResult(match, scoring);
  const games = match.games.map((game) => [game.gameNo, game.winnerId, game.loserId, game.finishType, game.points]);
  const finishes = [match.finishesA, match.finishesB].map(countedFinishes);
  return JSON.stringify([match.status, aGamePoints, bGamePoints, winnerId, games, ...finishes]);
}

/**
 * Zero counts are dropped and the rest sorted by key: { x: 2, y: 0 } and { x: 2 } both give [['x',
 * 2]], while {} gives null, like no counts at all.
 */
function countedFinishes(finishes: FinishCounts | null | undefined): [string, number][] | null {
  const counted = Object.entries(finishes ?? {}).filter(([, count]) => count > 0);
  return counted.length > 0 ? counted.sort(([a], [b]) => compareTexts(a, b)) : null;
}
