import type { EventState } from '../model/event';
import type { EventStats } from './statsModel';

export function eventStats(_event: EventState, _options: { championId?: string | null } = {}): EventStats {
  throw new Error('not written yet');
}
