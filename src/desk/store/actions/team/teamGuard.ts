import { isInPlay } from '../../../../engine/fold/roundOps';
import type { EventConfig, EventState, Match, TeamEvent } from '../../../../engine/model/event';
import { findEntry, isTeamEvent } from '../../../../engine/model/findInEvent';
import { hasBoards } from '../../../../engine/team/boardRules';
import type { ActionLock } from '../actionLock';
import type { EventActor } from '../../log/eventActor';
import { guardAction } from '../guardAction';
import { lostRoundRefusal } from '../lostRoundRefusal';
import type { GatedAction } from '../staleAnswers';

export const NOT_TEAM_TEXT = 'This is not a team event.';

/** Null when done, "sync-failed" (the caller may repeat with force), or a sentence for the organizer. */
export type TeamResult = string | null;

/** What the actions of a team event are built on. */
export type TeamDesk = {
  actor: EventActor;
  lock: ActionLock;
  updateConfig: (config: EventConfig, options: { team: true }) => void;
  crown: (entryId: string, event: EventState) => void;
};

export const guardTeamAction = (
  { actor, lock }: TeamDesk,
  options: { name: GatedAction; busy?: string; force?: boolean; restsOn?: (event: EventState) => unknown },
  action: (event: TeamEvent) => TeamResult | Promise<TeamResult>,
): Promise<TeamResult> =>
  guardAction({ actor, lock, ...options }, (event) =>
    isTeamEvent(event) ? (lostRoundRefusal(actor) ?? action(event)) : NOT_TEAM_TEXT,
  );

/** Taken back with its round, such a match would lose something. */
export const holdsResult = (event: EventState, match: Match) => isInPlay(match) || hasBoards(event, match);

/** The display names of entries, for a sentence. */
export const namesOf = (event: EventState, ids: readonly string[]) =>
  ids.map((id) => findEntry(event, id)?.displayName || id).join(', ');
