import { jsonEqual } from '../../../shared/jsonEqual';

/** How far the result of a team event has come on its way into the Vud Odiro ranking. */
export type TopTeamsRecordState =
  | { state: 'idle' | 'saving' | 'mismatch' | 'unavailable' | 'not_staff' | 'unverified' }
  | { state: 'saved'; reply: Record<string, unknown> }
  | { state: 'locked'; lockedFrom: string | null }
  | { state: 'behind'; tries: number }
  | { state: 'failed'; message: string };

const IDLE: TopTeamsRecordState = { state: 'idle' };
const records = new Map<string, TopTeamsRecordState>();
const listeners = new Set<() => void>();

export const getTopTeamsRecord = (eventId: string) => records.get(eventId) ?? IDLE;

export function setTopTeamsRecord(eventId: string, record: TopTeamsRecordState) {
  if (jsonEqual(getTopTeamsRecord(eventId), record)) return;
  records.set(eventId, record);
  for (const listener of listeners) listener();
}

export function subscribeTopTeams(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
