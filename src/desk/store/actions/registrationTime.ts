import type { EventActor } from '../log/eventActor';

/**
 * Desk numbers follow the time of registration. A laptop whose clock is behind the newest registration must not
 * renumber everybody, so its new entries come right after that one.
 */
export function registrationTime({ context, getEvent }: EventActor): string {
  const now = context.clock();
  const newest = Math.max(0, ...getEvent().players.map((player) => Date.parse(player.registeredAt ?? '') || 0));
  return new Date(newest > now ? newest + 1 : now).toISOString();
}
