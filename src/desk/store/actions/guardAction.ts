import type { EventState } from '../../../engine/model/event';
import { inTime } from '../../../shared/inTime';
import { jsonEqual } from '../../../shared/jsonEqual';
import type { ActionLock } from './actionLock';
import type { EventActor } from '../log/eventActor';
import { unlessStale, type GatedAction } from './staleAnswers';

export const CHANGED_TEXT =
  'The event changed while syncing (another desk fixed a result or paired) — check it, then press again.';

type Guard = {
  actor: EventActor;
  lock: ActionLock;
  name: GatedAction;
  /** The organizer goes on from this laptop alone. */
  force?: boolean;
  /** What a second press is told. */
  busy?: string;
  /** Runs once the action may begin, before the sync. */
  onBegin?: () => void;
  /** What the organizer pressed on. When the sync changes it, they have to look again. */
  restsOn?: (event: EventState) => unknown;
};

/**
 * Runs an action that other desks may race, on the event as every desk knows it now: one at a time, after a deep sync.
 * The answer is the action's own, the sentence of a guard, or "sync-failed": the caller may repeat it with force.
 */
export async function guardAction<Answer>(
  { actor, lock, name, force, busy = 'One moment — another action is running.', onBegin, restsOn }: Guard,
  action: (event: EventState) => Answer | Promise<Answer>,
): Promise<Answer | string> {
  return unlessStale(actor, name, () => {
    if (lock.isHeld()) return busy;
    return lock.hold(async () => {
      onBegin?.();
      const pressedOn = restsOn?.(actor.getEvent());
      const event = await freshEvent(actor, force);
      if (!event) return 'sync-failed';
      return unlessStale(actor, name, () => (jsonEqual(pressedOn, restsOn?.(event)) ? action(event) : CHANGED_TEXT));
    });
  });
}

/** Null when the sync failed. */
export async function freshEvent(actor: EventActor, force = false): Promise<EventState | null> {
  if (actor.isCloudActive() && !force && !(await actor.sync.syncNow({ deep: true }))) return null;
  return actor.getEvent();
}

const PATIENCE_MS = 2000;

/** The event as the other desks know it, too, or as it is here: what is saved must not hang on the Wi-Fi of a hall. */
export async function newestEvent(actor: EventActor): Promise<EventState> {
  await inTime(freshEvent(actor), null, PATIENCE_MS, actor.context.time);
  return actor.getEvent();
}
