import { knockoutRounds } from '../bracket/knockoutRounds';
import type { EventState, Stage } from '../model/event';
import { firstSwissRound, isTeamEvent } from '../model/findInEvent';
import { compareOps } from '../ops/compareOps';
import { checkedPayload, type Payload } from '../ops/formats';
import type { Op } from '../ops/op';
import { eventShape } from '../pairing/eventShape';

/**
 * The pairing of a team event's round 1 when later rounds stand without it: one laptop took it back while another one,
 * without network, played on from it. Of several the one that the later rounds were built on.
 */
export function lostRoundOne(event: EventState, ops: readonly Op[]): Payload<'PAIR_ROUND'> | null {
  const stage = isTeamEvent(event) ? stageWithoutRoundOne(event) : null;
  if (!stage) return null;
  const pairings = ops
    .filter(({ type }) => type === 'PAIR_ROUND')
    .sort(compareOps)
    .flatMap((op) => checkedPayload(op, 'PAIR_ROUND') ?? []);
  const bases = pairings.filter(({ roundId }) => event.rounds.some(({ id }) => id === roundId)).map(({ r1 }) => r1);
  const starts = pairings.filter(
    (pairing) => pairing.stage === stage && pairing.roundNumber === 1 && (pairing.bracket ?? 'winners') === 'winners',
  );
  return starts.findLast(({ roundId }) => bases.includes(roundId)) ?? starts.at(-1) ?? null;
}

function stageWithoutRoundOne(event: EventState): Stage | null {
  if (event.rounds.length === 0) return null;
  if (eventShape(event).first !== 'bracket' && !firstSwissRound(event)) return 'swiss';
  const [first] = knockoutRounds(event, 'winners');
  return first && first.roundNumber > 1 ? 'knockout' : null;
}
