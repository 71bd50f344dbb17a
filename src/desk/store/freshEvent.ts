import type { EventState } from '../../engine/model/event';
import type { EventActor } from './eventActor';

export const RELOAD_TEXT = 'This console is out of date — reload it first.';

/**
 * The event as every desk knows it now: after a deep sync, unless the organizer goes on from this laptop alone.
 * Null when the sync failed.
 */
export async function freshEvent(actor: EventActor, force = false): Promise<EventState | null> {
  if (actor.isCloudActive() && !force && !(await actor.sync.syncNow({ deep: true }))) return null;
  return actor.getEvent();
}
