/*
 * Joins the groups of team actions into one object built on a shared desk. The lock is created
 * here once per call, so guarded actions from different groups exclude one another. The result
 * actions receive only the actor and therefore run outside this lock.
 */
import { createActionLock } from '../actionLock';
import { createBringBackRoundOne } from './bringBackRoundOne';
import type { TeamDesk } from './teamGuard';
import { createTeamKnockout } from './teamKnockout';
import { createTeamResults } from './teamResults';
import { createTeamRoster } from './teamRoster';
import { createTeamRoundRobin } from './teamRoundRobin';
import { createTeamSwiss } from './teamSwiss';

/** Everything that changes a team event. The guarded actions run one at a time. */
export function createTeamEventActions(parts: Omit<TeamDesk, 'lock'>) {
  const desk = { ...parts, lock: createActionLock() };
  return {
    ...createTeamRoster(desk),
    ...createTeamRoundRobin(desk),
    ...createTeamSwiss(desk),
    ...createTeamKnockout(desk),
    ...createTeamResults(desk.actor),
    bringBackRoundOne: createBringBackRoundOne(desk),
  };
}

export type TeamEventActions = ReturnType<typeof createTeamEventActions>;
