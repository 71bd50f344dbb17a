/*
 * Writes what the hall is shown and who has won the knockout. setBroadcast passes the stale check
 * and appends at once, while crownChampion goes through guardAction, which takes the lock and
 * syncs first. Both answer null when nothing stood in the way.
 */
import { crossedRefusal } from '../../../engine/bracket/crossedTexts';
import { passOnText } from '../../../engine/bracket/finalToPassOn';
import { knockoutChampionOf } from '../../../engine/bracket/nextKnockoutRounds';
import type { EventState } from '../../../engine/model/event';
import type { EventActor } from '../log/eventActor';
import type { ActionLock } from './actionLock';
import { guardAction } from './guardAction';
import { lostRoundRefusal } from './lostRoundRefusal';
import { unlessStale } from './staleAnswers';

type KnockoutOptions = {
  actor: EventActor;
  lock: ActionLock;
  crown: (playerId: string, event: EventState) => void;
};

/** What knockouts of players and of teams have in common: what the hall sees, and the crown. */
export const createEventKnockout = ({ actor, lock, crown }: KnockoutOptions) => ({
  setBroadcast: (stage: 'cut' | 'knockout'): string | null =>
    unlessStale(actor, 'setBroadcast', () => {
      actor.append('SET_BROADCAST', { stage, ...actor.marker() });
      return null;
    }),

  crownChampion: (playerId: string, { force }: { force?: boolean } = {}): Promise<string | null> =>
    guardAction({ actor, lock, name: 'crownChampion', force, restsOn: knockoutChampionOf }, (event) => {
      // The first refusal found is the answer; the later checks are then not run.
      const refusal = lostRoundRefusal(actor) ?? crossedRefusal(event) ?? passOnText(event);
      // Pressing again for the same champion appends no second crown and still answers null.
      if (!refusal && actor.log.getFold().championId !== playerId) crown(playerId, event);
      return refusal;
    }),
});
