import type { EventState } from '../model/event';
import type { FormatKey } from './formatChoices';
import { formatShape } from './soloDefaults';

/** The event's shape in the words of the events board. */
export function boardShape(event: EventState): FormatKey {
  if (event.phases) {
    const base = event.phases.first === 'rr' ? 'groups' : 'swiss';
    return event.phases.ko ? base : `${base}_only`;
  }
  if (event.format) return event.format.koOnly ? 'single' : 'groups';
  return formatShape(event.config);
}
