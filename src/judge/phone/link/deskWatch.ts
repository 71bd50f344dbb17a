import type { Timers } from '../../../shared/timers';
import type { Alarms } from '../../channel/alarms';
import { DESK_KEY, presenceMetas, type HubHash, type PresenceState } from '../../channel/messages';

const SILENT_AFTER_MS = 20_000;
const GONE_AFTER_MS = 5 * 60_000;

/** Why this phone's desk can't take its writes: it never showed, left, or another laptop serves now. */
export type NoHubReason = 'never' | 'gone' | 'nohub';
type Sender = { hk?: HubHash; hks?: HubHash[] };

type Options = Pick<Timers, 'now'> & {
  /** Absent for a phone without a key: it may look, and no desk is its own. */
  ownHash: HubHash | undefined;
  wasSeenBefore: boolean;
  alarms: Alarms<'hubGone'>;
  /** Null: this phone's desk is there. */
  onHub: (trouble: NoHubReason | null) => void;
};

/**
 * Which of an event's desks is this phone's own: the laptop whose code it scanned, or the one that took its phones over
 * while it is silent. Answers of any other must not remove a write.
 */
export function createDeskWatch({ ownHash, wasSeenBefore, alarms, onHub, now }: Options) {
  const startedAt = now();
  let isSeen = wasSeenBefore;
  let isPresent = false;
  let ownHeardAt = -Infinity;
  let oursHeardAt = -Infinity;

  const isOwn = ({ hk }: Sender) => ownHash !== undefined && hk === ownHash;
  const isAdopter = ({ hks }: Sender) =>
    ownHash !== undefined && Boolean(hks?.includes(ownHash)) && !isPresent && now() - ownHeardAt > SILENT_AFTER_MS;
  const isOurs = (sender: Sender) => isOwn(sender) || isAdopter(sender);

  function note(sender: Sender) {
    if (!isOurs(sender)) return;
    oursHeardAt = now();
    if (isOwn(sender)) ownHeardAt = now();
    if (isSeen) return;
    isSeen = true;
    onHub(null);
  }

  function checkGone() {
    const left = Math.max(oursHeardAt, startedAt) + GONE_AFTER_MS - now();
    if (left <= 0) onHub('gone');
    else alarms.set('hubGone', left + 250, checkGone);
  }

  return {
    isOurs,
    isForeign: (sender: Sender) => ownHash !== undefined && sender.hk !== undefined && !isOurs(sender),
    note,
    isPresent: () => isPresent,
    heardOwnWithin: (ms: number) => now() - ownHeardAt <= ms,
    heardOursWithin: (ms: number) => now() - oursHeardAt <= ms,
    isOursSilent: () => now() - oursHeardAt > SILENT_AFTER_MS,

    connecting() {
      isPresent = false;
      alarms.cancel('hubGone');
    },

    /** Whether a desk is there that this phone can judge for. */
    readPresence(state: PresenceState): boolean {
      const desks = presenceMetas(state, DESK_KEY);
      isPresent = desks.some(isOwn);
      const ours = desks.find(isOwn) ?? desks.find(isOurs);
      if (ours) note(ours);
      // An old console names no desk at all.
      const isServed = ownHash === undefined || Boolean(ours) || (!isSeen && desks.some(({ hk }) => !hk));
      const hasOnlyOthers = ownHash !== undefined && desks.length > 0 && !ours && desks.every(({ hk }) => hk);
      if (!hasOnlyOthers) alarms.cancel('hubGone');
      if (!isSeen) onHub(hasOnlyOthers ? 'never' : null);
      else if (isServed) onHub(null);
      else if (hasOnlyOthers) checkGone();
      return desks.length > 0 && isServed;
    },
  };
}
