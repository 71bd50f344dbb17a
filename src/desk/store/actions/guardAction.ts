import type { EventState } from '../../../engine/model/event';
import type { ActionLock } from './actionLock';
import type { EventActor } from '../log/eventActor';

type Guard = {
  actor: EventActor;
  lock: ActionLock;
  /** The organizer goes on from this laptop alone. */
  force?: boolean;
  /** What a second press is told. */
  busy?: string;
  /** What a console is told that can't read every op of the event. */
  stale: string;
  /** Runs once the action may begin, before the sync. */
  onBegin?: () => void;
};

/**
 * Runs an action that other desks may race, on the event as every desk knows it now: one at a time, after a deep sync.
 * The answer is the action's own, the sentence of a guard, or "sync-failed": the caller may repeat it with force.
 */
export async function guardAction<Answer>(
  { actor, lock, force, busy = 'One moment — another action is running.', stale, onBegin }: Guard,
  action: (event: EventState) => Answer | Promise<Answer>,
): Promise<Answer | string> {
  if (actor.isStale()) return stale;
  if (lock.isHeld()) return busy;
  return lock.hold(async () => {
    onBegin?.();
    const event = await freshEvent(actor, force);
    if (!event) return 'sync-failed';
    // The sync may have brought what only a newer build can read.
    return actor.isStale() ? stale : action(event);
  });
}

/** Null when the sync failed. */
export async function freshEvent(actor: EventActor, force = false): Promise<EventState | null> {
  if (actor.isCloudActive() && !force && !(await actor.sync.syncNow({ deep: true }))) return null;
  return actor.getEvent();
}
