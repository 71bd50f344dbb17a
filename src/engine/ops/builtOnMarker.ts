import type { EventState, FirstPhase } from '../model/event';
import { latestSwissRoundId, roundOneId, walkoverIds } from '../model/findInEvent';

/** The team rules that a ranking was made under. */
export type FormatRuleStamps = { rk?: 'decides'; cr?: 'order' };

/** What a desk saw when it made a structural op. */
export type BuiltOnMarker = FormatRuleStamps & {
  after: string | null;
  sb: number;
  r1: string | null;
  ph?: FirstPhase;
  wo?: string[];
};

/** Step-backs in the fold that made an event. Whoever copies a folded event passes the count on. */
export const stepBackCounts = new WeakMap<EventState, number>();

export function builtOnMarker(event: EventState): BuiltOnMarker {
  const wo = walkoverIds(event);
  return {
    after: latestSwissRoundId(event),
    sb: stepBackCounts.get(event) ?? 0,
    r1: roundOneId(event),
    ...(event.phases && { ph: event.phases.first }),
    ...(wo.length > 0 && { wo }),
    ...formatRuleStamps(event),
  };
}

export function formatRuleStamps({ format }: EventState): FormatRuleStamps {
  return {
    ...(format?.bdAfterPd === 'decides' && { rk: 'decides' }),
    ...(format?.clinchRule === 'order' && { cr: 'order' }),
  };
}
