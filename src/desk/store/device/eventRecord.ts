import type { EventHeader } from '../../../engine/model/event';
import type { Op } from '../../../engine/ops/op';

/** An event on this device. The event itself is the fold of its ops and is never stored. */
export type LocalEventRecord = {
  base: EventHeader;
  /** In order of arrival. */
  ops: Op[];
  /** The highest number of the cloud's log that was pulled. */
  cursor?: number;
  /** Since when the event is deleted in the cloud. */
  deletedAt?: string;
  /** The account that had the event open last. None: only guests did. */
  userId?: string | null;
};

export type LocalEventRef = {
  id: string;
  name: string;
  /** Closed because an account signed in that may not have it. */
  isAside?: true;
};

const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null;

/** False for a record that another program or a damaged disk left behind. */
export function isEventRecord(value: unknown): value is LocalEventRecord {
  if (!isObject(value) || !isObject(value.base) || !Array.isArray(value.ops)) return false;
  const { id, name, config } = value.base;
  if (typeof id !== 'string' || typeof name !== 'string' || !isObject(config)) return false;
  return value.ops.every((op: unknown) => isObject(op) && typeof op.opId === 'string' && typeof op.type === 'string');
}
