import type { ReplayResult, StepBackMark } from '../fold/replayOpLog';
import type { Stage } from '../model/event';
import { roundOneId } from '../model/findInEvent';
import { isLaterOp } from '../ops/compareOps';
import { checkedPayload } from '../ops/formats';
import type { Op } from '../ops/op';
import { isBracketOnly } from '../pairing/eventShape';

/** "stale": built before a step-back; "refused": another desk had paired that round. */
export type RefusalCause = 'stale' | 'refused' | 'round1' | 'bracket' | 'noswiss' | 'nogroups' | 'other';

export type RefusedPairing = {
  opId: string;
  roundNumber: number;
  stage: Stage;
  matchId: string;
  playerAId: string;
  playerBId: string | null;
  isBye: boolean;
  cause: RefusalCause;
};

/** Why a match that somebody scored is not in the event. */
export type SalvageCause = 'stepback' | RefusalCause;
export type SalvageKind = SalvageCause | 'reshuffle';

/** Reads the sentence with which the fold refused a pairing; the first one that fits counts. */
const CAUSES_BY_PHRASE: [phrase: string, cause: RefusalCause][] = [
  ['step-back', 'stale'],
  ['built on another draw of the knockout', 'refused'],
  [', which did not stand', 'round1'],
  [', which gave way with its round 1', 'round1'],
  ["a straight bracket's start, but this event's Swiss has begun", 'bracket'],
  ['this event is a straight bracket with no group rounds', 'nogroups'],
  ['this event is a straight bracket with no ', 'noswiss'],
];

export function refusalCause(
  detail: string,
  stage: Stage,
  roundNumber: number,
  op: Op,
  stepBacks: readonly StepBackMark[] = [],
): RefusalCause {
  if (detail.endsWith(' already paired')) {
    const steppedBackLater = stepBacks.some((mark) => mark.roundNumber === roundNumber && isLaterOp(mark, op));
    return stage === 'swiss' && steppedBackLater ? 'stale' : 'refused';
  }
  return CAUSES_BY_PHRASE.find(([phrase]) => detail.includes(phrase))?.[1] ?? 'other';
}

/** The matches of pairings that the fold refused, by match id. */
export function refusedPairingsByMatch(
  { audit, stepBacks, tournament }: Pick<ReplayResult, 'audit' | 'stepBacks' | 'tournament'>,
  opsById: ReadonlyMap<string, Op>,
): Map<string, RefusedPairing> {
  const roundOne = roundOneId(tournament);
  const refused = new Map<string, RefusedPairing>();
  for (const { opId, action, detail } of audit) {
    const op = action === 'structural_conflict' ? opsById.get(opId) : undefined;
    const pairing = op?.type === 'PAIR_ROUND' && checkedPayload(op, 'PAIR_ROUND');
    if (!pairing) continue;
    const { roundNumber, stage, pairings, r1 } = pairing;
    const told = refusalCause(detail, stage, roundNumber, op, stepBacks);
    // Its round 1 was away only until somebody brought it back, or is the knockout itself.
    const isPairedTwice = r1 === roundOne || isBracketOnly(tournament);
    const cause = told === 'round1' && isPairedTwice ? 'refused' : told;
    for (const { matchId, playerAId, playerBId, isBye } of pairings) {
      refused.set(matchId, { opId, roundNumber, stage, matchId, playerAId, playerBId, isBye, cause });
    }
  }
  return refused;
}

/** Null for a match that no pairing ever held. */
export function salvageKindOf(
  matchId: string,
  steppedBack: ReplayResult['steppedBack'],
  refused: ReadonlyMap<string, RefusedPairing>,
  everPaired: boolean,
): SalvageKind | null {
  if (steppedBack && Object.hasOwn(steppedBack, matchId)) return 'stepback';
  return refused.get(matchId)?.cause ?? (everPaired ? 'reshuffle' : null);
}
