import type { EventConfig, EventState, TeamEvent } from '../../../engine/model/event';
import { isTeamEvent } from '../../../engine/model/findInEvent';
import type { ActionLock } from '../actionLock';
import type { EventActor } from '../eventActor';
import { freshEvent } from '../freshEvent';

export const STALE_LAPTOP_TEXT = 'This laptop is out of date — reload first.';
export const NOT_TEAM_TEXT = 'This is not a team event.';
export const BUSY_TEXT = 'One moment — another action is running.';

/** Null when done, "sync-failed" (the caller may repeat with force), or a sentence for the organizer. */
export type TeamResult = string | null;

/** What the actions of a team event are built on. */
export type TeamDesk = {
  actor: EventActor;
  lock: ActionLock;
  updateConfig: (config: EventConfig, options: { team: true }) => void;
  crown: (entryId: string, event: EventState) => void;
};

/** Runs an action on the event as every desk knows it: one at a time, and never on a console that can't read all of it. */
export async function guardTeamAction(
  { actor, lock }: TeamDesk,
  { busy = BUSY_TEXT, force = false }: { busy?: string; force?: boolean },
  action: (event: TeamEvent) => TeamResult | Promise<TeamResult>,
): Promise<TeamResult> {
  if (actor.isStale()) return STALE_LAPTOP_TEXT;
  if (lock.isHeld()) return busy;
  return lock.hold(async () => {
    const event = await freshEvent(actor, force);
    if (!event) return 'sync-failed';
    if (actor.isStale()) return STALE_LAPTOP_TEXT;
    return isTeamEvent(event) ? action(event) : NOT_TEAM_TEXT;
  });
}

/** The display names of entries, for a sentence. */
export const namesOf = (event: EventState, ids: readonly string[]) =>
  ids.map((id) => event.players.find((player) => player.id === id)?.displayName || id).join(', ');
