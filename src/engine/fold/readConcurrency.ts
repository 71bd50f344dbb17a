import { checkedPayload, type Payload } from '../ops/formats';
import type { Op } from '../ops/op';

/**
 * What only the whole log tells: desks that didn't hear each other may each have started the event their own way. It
 * is read before the fold, so that the op that gives way does so wherever it stands in the order.
 */
export type Concurrency = {
  /** The event's first pairing was one of single players. */
  soloPaired: boolean;
  /** Round-1 pairings made without a sync that give way to another desk's: op id to round id. */
  blindYielded: ReadonlyMap<string, string>;
  /** The rounds of those pairings, and the rounds built on them. */
  gone: ReadonlySet<string>;
  /** Switches to a straight bracket that give way to another desk's Swiss round 1, by op id. */
  yielded: ReadonlySet<string>;
};

export const NO_CONCURRENCY: Concurrency = {
  soloPaired: false,
  blindYielded: new Map(),
  gone: new Set(),
  yielded: new Set(),
};

export function readConcurrency(sortedOps: readonly Op[]): Concurrency {
  const structural = sortedOps.filter(({ type }) => type === 'PAIR_ROUND' || type === 'UNPAIR_ROUND');
  const blindYielded = blindRoundOneYields(structural);
  const gone = goneRounds(structural, blindYielded);
  return { soloPaired: isSoloPaired(sortedOps), blindYielded, gone, yielded: yieldedConfigOps(sortedOps, gone) };
}

function isSoloPaired(sortedOps: readonly Op[]): boolean {
  const first = sortedOps.find(({ type }) => type === 'PAIR_ROUND' || type === 'SET_TEAM');
  return first?.type === 'PAIR_ROUND' && first.payload?.team !== true;
}

/** Null for other ops, broken ones and pairings of teams. */
function soloPairing(op: Op): Payload<'PAIR_ROUND'> | null {
  const pairing = op.type === 'PAIR_ROUND' ? checkedPayload(op, 'PAIR_ROUND') : null;
  return pairing && !pairing.team ? pairing : null;
}

export function isRoundOnePairing({ roundNumber, stage, after, bracket = 'winners' }: Payload<'PAIR_ROUND'>): boolean {
  return roundNumber === 1 && (stage === 'swiss' || (after === null && bracket === 'winners'));
}

/** A round 1 paired without a sync gives way to one that another desk paired later, after a sync. */
function blindRoundOneYields(structural: readonly Op[]): Map<string, string> {
  const yields = new Map<string, string>();
  structural.forEach((op, index) => {
    const pairing = soloPairing(op);
    if (!pairing?.blind || !isRoundOnePairing(pairing)) return;
    if (isReplaced(op.deviceId, pairing.roundId, structural.slice(index + 1))) yields.set(op.opId, pairing.roundId);
  });
  return yields;
}

function isReplaced(deviceId: string, roundId: string, laterOps: readonly Op[]): boolean {
  for (const op of laterOps) {
    if (op.type === 'UNPAIR_ROUND' && checkedPayload(op, 'UNPAIR_ROUND')?.roundId === roundId) return false;
    const later = soloPairing(op);
    if (!later) continue;
    const elsewhere = op.deviceId !== deviceId;
    if (isRoundOnePairing(later)) {
      if (elsewhere && later.blind === false) return true;
    } else if (later.r1 === undefined || (later.r1 === roundId && elsewhere)) {
      // Somebody already builds on it, or an older build that doesn't say what it builds on.
      return false;
    }
  }
  return false;
}

function goneRounds(structural: readonly Op[], blindYielded: ReadonlyMap<string, string>): Set<string> {
  const gone = new Set(blindYielded.values());
  if (gone.size === 0) return gone;
  for (const op of structural) {
    const pairing = blindYielded.has(op.opId) ? null : soloPairing(op);
    const base = pairing?.r1 === undefined ? pairing?.after : pairing.r1;
    if (pairing && base && gone.has(base)) gone.add(pairing.roundId);
  }
  return gone;
}

/** A switch made while nothing was paired gives way if the next decision on the format is a Swiss round. */
function yieldedConfigOps(sortedOps: readonly Op[], gone: ReadonlySet<string>): Set<string> {
  const yielded = new Set<string>();
  const decisions = sortedOps.filter(({ type }) => type === 'PAIR_ROUND' || type === 'UPDATE_CONFIG');
  let next: 'swiss' | 'other' | null = null;
  for (const op of decisions.toReversed()) {
    const pairing = soloPairing(op);
    const bracketOnly = pairing ? undefined : switchedTo(op);
    if (pairing && !gone.has(pairing.roundId)) next = pairing.stage === 'swiss' ? 'swiss' : 'other';
    else if (bracketOnly === true && op.payload.yields === true && next === 'swiss') yielded.add(op.opId);
    else if (bracketOnly === false) next = 'other';
  }
  return yielded;
}

/** The `bracketOnly` that a configuration op sets for a solo event, at once and not with a round. */
function switchedTo(op: Op): unknown {
  const { payload } = op;
  if (op.type !== 'UPDATE_CONFIG' || !payload || payload.team === true || payload.round) return undefined;
  const config = payload.config as { bracketOnly?: unknown } | null | undefined;
  return config?.bracketOnly;
}
