import { knockoutRounds } from '../bracket/knockoutRounds';
import type { ReplayResult } from '../fold/replayOpLog';
import type { EventState, Stage } from '../model/event';
import { firstSwissRound, isTeamEvent } from '../model/findInEvent';
import { drawNumber } from '../ops/builtOnMarker';
import { compareOps } from '../ops/compareOps';
import { checkedPayload, type Payload } from '../ops/formats';
import type { Op } from '../ops/op';
import { eventShape, swissStageRounds } from '../pairing/eventShape';
import { teamRoundId } from '../team/teamIds';

type Pairing = Payload<'PAIR_ROUND'>;

/**
 * The pairing of a team event's round 1 when later rounds, or the crown, stand without it: one laptop took it back, or
 * had a team leave before it, while another one, without network, played on from it. Where several had started, the one
 * counts that led to these rounds.
 */
export function lostRoundOne(fold: ReplayResult, ops: readonly Op[]): Pairing | null {
  const { tournament: event, championId } = fold;
  const stage = isTeamEvent(event) ? stageWithoutRoundOne(event, championId !== null) : null;
  if (!stage) return null;
  const ledToRounds = stage === 'swiss' ? ledToSwissRounds : ledToSecondRound;
  const starts = ops
    .filter(({ type }) => type === 'PAIR_ROUND')
    .sort(compareOps)
    .flatMap((op) => checkedPayload(op, 'PAIR_ROUND') ?? [])
    .filter((pairing) => pairing.stage === stage && pairing.roundNumber === 1)
    .filter((pairing) => stage === 'swiss' || isDrawPlayedOn(fold, pairing));
  return starts.findLast((start) => ledToRounds(event, start)) ?? starts.at(-1) ?? null;
}

/** Whether the later rounds of the knockout may come from this first one: older builds don't say what theirs rest on. */
export const isDrawPlayedOn = ({ knockoutDraw }: ReplayResult, { bracket, pairings }: Pairing): boolean =>
  knockoutDraw === undefined || drawNumber(bracket, pairings) === knockoutDraw;

function stageWithoutRoundOne(event: EventState, isCrowned: boolean): Stage | null {
  const { first, ko } = eventShape(event);
  if (first !== 'bracket' && !firstSwissRound(event)) return event.rounds.length > 0 || isCrowned ? 'swiss' : null;
  const [opening] = knockoutRounds(event, 'winners');
  return (opening ? opening.roundNumber > 1 : ko && isCrowned) ? 'knockout' : null;
}

/** Another laptop, without network, played on from a round 1 that was replaced: teams meet twice, or never. */
export function hasTwoDraws(event: EventState): boolean {
  const first = isTeamEvent(event) ? firstSwissRound(event) : undefined;
  return first?.drawId !== undefined && !ledToSwissRounds(event, first);
}

/** Later rounds have their ids from the draw, and their pairs from its groups. */
function ledToSwissRounds(event: EventState, { drawId = '', groups }: Pick<Pairing, 'drawId' | 'groups'>): boolean {
  const isDrawnHere = (a: string, b: string | null) =>
    !groups || groups.some((ids) => [a, b].every((id) => ids.includes(id!)));
  return swissStageRounds(event).every(
    ({ id, roundNumber, matches }) =>
      id === teamRoundId(event.id, drawId, 'swiss', groups ? 'rr' : 'sw', roundNumber) &&
      matches.every(({ playerAId, playerBId }) => isDrawnHere(playerAId, playerBId)),
  );
}

/** The winners of two matches that stand together meet in the next round. */
function ledToSecondRound(event: EventState, { pairings }: Pairing): boolean {
  const second = knockoutRounds(event, 'winners').find(({ roundNumber }) => roundNumber === 2);
  const plays = (id: string | null, at: number) =>
    id === null || [pairings[at]?.playerAId, pairings[at]?.playerBId].includes(id);
  return (
    !second ||
    second.matches.every(({ playerAId, playerBId }, at) => plays(playerAId, 2 * at) && plays(playerBId, 2 * at + 1))
  );
}
