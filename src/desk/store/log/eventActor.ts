import { builtOnMarker } from '../../../engine/ops/builtOnMarker';
import type { PayloadDraft } from '../../../engine/ops/formats';
import { isBracketOnlyConfigOp, isResultOp, STRUCTURAL_OP_TYPES } from '../../../engine/ops/opKinds';
import type { OpType } from '../../../engine/ops/op';
import { findMatch } from '../../../engine/model/findInEvent';
import type { DeskContext } from '../context/deskContext';
import { pendingStepBackOf } from './eventFacts';
import type { EventLog, NewOp } from './eventLog';
import type { EventOwner } from './eventOwner';
import type { EventSync } from './eventSync';

/** What an action needs to change one event. It reads the event anew after every wait. */
export type EventActor = ReturnType<typeof createEventActor>;

type Parts = { log: EventLog; owner: EventOwner; sync: EventSync; context: DeskContext; onAppended: () => void };

export function createEventActor({ log, owner, sync, context, onAppended }: Parts) {
  /** Other desks must not act on an older view for longer than needed. */
  function isUrgent({ type, payload }: NewOp): boolean {
    if ((STRUCTURAL_OP_TYPES as readonly string[]).includes(type) || isBracketOnlyConfigOp(type, payload)) return true;
    if (!isResultOp(type, payload) && !('reopen' in payload)) return false;
    // A result that is corrected or taken back may decide who plays next, and another desk may be about to pair.
    const isCorrection = findMatch(log.getEvent(), (payload as { matchId: string }).matchId)?.status === 'final';
    return isCorrection || pendingStepBackOf(log.getFold(), context.deviceId) !== null;
  }

  return {
    id: log.getRecord().base.id,
    log,
    sync,
    context,
    getEvent: log.getEvent,
    isStale: log.isStale,
    isCloudActive: owner.isCloudActive,
    getOrgId: owner.getOrgId,
    /** Whether this desk may write what the event means beyond itself: results, awards, notices. */
    maySpeakForEvent: () => owner.isCloudActive() && !log.isDeleted() && !log.isStale(),
    marker: (event = log.getEvent()) => builtOnMarker(event),

    append<T extends OpType>(type: T, payload: PayloadDraft<T>): string {
      const op = { type, payload } as NewOp;
      const urgent = isUrgent(op);
      const [opId] = log.append([op]);
      onAppended();
      sync.syncSoon(urgent);
      return opId!;
    },

    /** One change of the log. */
    appendMany(items: NewOp[]) {
      if (items.length === 0) return;
      const urgent = items.some(isUrgent);
      log.append(items);
      onAppended();
      sync.syncSoon(urgent);
    },
  };
}
