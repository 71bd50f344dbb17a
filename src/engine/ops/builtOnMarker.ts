import { fnv1a } from '../../shared/fnv1a';
import type { Bracket, EventState, FirstPhase, Match } from '../model/event';
import { isWinnersRoundOne, latestSwissRoundId, roundOneId, walkoverIds } from '../model/findInEvent';

/** The team rules that a ranking was made under. */
export type FormatRuleStamps = { rk?: 'decides'; cr?: 'order' };

/** What a desk saw when it made a structural op. */
export type BuiltOnMarker = FormatRuleStamps & {
  after: string | null;
  sb: number;
  r1: string | null;
  ph?: FirstPhase;
  wo?: string[];
  kd?: number;
};

/** Step-backs in the fold that made an event. Whoever copies a folded event passes the count on. */
export const stepBackCounts = new WeakMap<EventState, number>();

export function builtOnMarker(event: EventState): BuiltOnMarker {
  const wo = walkoverIds(event);
  const kd = knockoutDraw(event);
  return {
    after: latestSwissRoundId(event),
    sb: stepBackCounts.get(event) ?? 0,
    r1: roundOneId(event),
    ...(event.phases && { ph: event.phases.first }),
    ...(wo.length > 0 && { wo }),
    ...(kd !== undefined && { kd }),
    ...formatRuleStamps(event),
  };
}

/** Equal for two first rounds of a knockout that were drawn alike. Their ids don't tell: those of teams share one. */
export const drawNumber = (
  bracket: Bracket | undefined,
  pairs: readonly Pick<Match, 'playerAId' | 'playerBId'>[],
): number => fnv1a(JSON.stringify([bracket, pairs.map(({ playerAId, playerBId }) => [playerAId, playerBId])]));

/** What every later round of the knockout is built on. */
export function knockoutDraw({ rounds }: EventState): number | undefined {
  const first = rounds.find(isWinnersRoundOne);
  return first && drawNumber(first.bracket, first.matches);
}

export function formatRuleStamps({ format }: EventState): FormatRuleStamps {
  return {
    ...(format?.bdAfterPd === 'decides' && { rk: 'decides' }),
    ...(format?.clinchRule === 'order' && { cr: 'order' }),
  };
}
