import { createListeners } from '../../../shared/createListeners';
import { withSoundTexts } from '../../../shared/soundText';
import { replayOpLog, type ReplayResult } from '../../../engine/fold/replayOpLog';
import type { EventHeader, EventState } from '../../../engine/model/event';
import { isTeamEvent } from '../../../engine/model/findInEvent';
import { hasSoundClock } from '../../../engine/ops/compareOps';
import type { OpDraft } from '../../../engine/ops/formats';
import type { Op } from '../../../engine/ops/op';
import { decorateOpPayload } from '../../../engine/ops/decorateOpPayload';
import { mergeOpsById } from '../../../engine/ops/opLists';
import type { DeskContext } from '../context/deskContext';
import type { LocalEventRecord } from '../device/eventRecord';

/** An op as an action asks for it; the log stamps the rest. `lamport` is for what must come before others' ops. */
export type NewOp = OpDraft & { payload: object; wallClock?: string; lamport?: number };

export const highestClock = (ops: Op[]) =>
  ops.reduce((highest, op) => (hasSoundClock(op) ? Math.max(highest, op.lamport) : highest), 0);

type Stamp = Pick<DeskContext, 'newId' | 'deviceId' | 'clock'>;

/** Gives ops their place in an event's order, after the highest clock value that this desk has seen there. */
export function stampOps(items: NewOp[], tournamentId: string, tip: number, { newId, deviceId, clock }: Stamp): Op[] {
  const at = new Date(clock()).toISOString();
  return items.map(({ type, payload, wallClock = at, lamport }, index) => ({
    opId: newId(),
    tournamentId,
    deviceId,
    // A log that somebody pushed to the end of the numbers goes on there; device and op ids keep the order.
    lamport: Math.min(lamport ?? tip + 1 + index, Number.MAX_SAFE_INTEGER),
    type,
    payload: withSoundTexts({ ...payload }),
    wallClock,
  }));
}

/** The log of one event on this desk: the only way in which the event changes. */
export function createEventLog(first: LocalEventRecord, context: DeskContext) {
  const { notify, subscribe } = createListeners();
  // What an older build stored may hold texts that the backend refuses, for good.
  let record = withSoundTexts(first);
  let tip = highestClock(first.ops);
  let fold: ReplayResult | null = null;
  let isClosed = false;

  function change(next: LocalEventRecord) {
    if (next === record) return;
    if (next.ops !== record.ops || next.base !== record.base) fold = null;
    record = next;
    if (!isClosed) context.device.save(record.base.id, record);
    notify();
  }

  function getFold(): ReplayResult {
    fold ??= replayOpLog(record.base, record.ops);
    return fold;
  }

  const log = {
    getRecord: () => record,
    getFold,
    getEvent: (): EventState => getFold().tournament,
    /** The highest clock value among the ops. */
    getTip: () => tip,
    isDeleted: () => record.deletedAt !== undefined,
    /** This build cannot read every op of the event: it may show it, but not steer it. */
    isStale: () => getFold().unknownOps > 0,
    subscribe,

    /** Adds ops in one change. An event that is deleted in the cloud takes nothing. */
    append(items: NewOp[]): string[] {
      const { tournament } = getFold();
      const decorated = items.map((item) => ({
        ...item,
        payload: decorateOpPayload(item.type, item.payload, isTeamEvent(tournament), tournament.phases?.first),
      })) as NewOp[];
      const ops = stampOps(decorated, record.base.id, tip, context);
      if (!log.isDeleted() && ops.length > 0) {
        tip = Math.max(tip, highestClock(ops));
        change({ ...record, ops: [...record.ops, ...ops] });
      }
      return ops.map((op) => op.opId);
    },

    /** Takes in what other desks or tabs wrote; true when something was new. */
    merge(more: Op[], cursor = record.cursor): boolean {
      const ops = more.length > 0 ? mergeOpsById(record.ops, more) : record.ops;
      const grown = ops.length > record.ops.length;
      if (!grown && cursor === record.cursor) return false;
      tip = Math.max(tip, highestClock(more));
      change({ ...record, ops: grown ? ops : record.ops, ...(cursor !== undefined && { cursor }) });
      return grown;
    },

    setHeader: (base: EventHeader) => change({ ...record, base: withSoundTexts(base) }),
    setUser(userId: string | null) {
      if (userId !== record.userId) change({ ...record, userId });
    },
    setCursor: (cursor: number) => change({ ...record, cursor }),
    /** From now on another log may hold the event: this one writes nothing to the device any more. */
    close: () => void (isClosed = true),
    setDeletedAt(deletedAt: string | null) {
      const { deletedAt: _before, ...rest } = record;
      change(deletedAt ? { ...rest, deletedAt } : rest);
    },
  };
  return log;
}

export type EventLog = ReturnType<typeof createEventLog>;
