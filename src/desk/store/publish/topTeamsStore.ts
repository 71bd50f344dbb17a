import { jsonEqual } from '../../../shared/jsonEqual';

/** How far the result of a team event has come on its way into the Vud Odiro ranking. */
export type TopTeamsRecordState =
  | { state: 'idle' | 'saving' | 'mismatch' | 'unavailable' | 'not_staff' | 'unverified' }
  | { state: 'saved'; reply: Record<string, unknown> }
  | { state: 'locked'; lockedFrom: string | null }
  | { state: 'behind'; tries: number }
  | { state: 'failed'; message: string };

/** Belongs to one event; whoever holds the event is told of each change. */
export function createTopTeamsStore(onChange: () => void) {
  let record: TopTeamsRecordState = { state: 'idle' };
  return {
    getTopTeamsRecord: () => record,
    setTopTeamsRecord(next: TopTeamsRecordState) {
      if (jsonEqual(record, next)) return;
      record = next;
      onChange();
    },
  };
}

export type TopTeamsStore = ReturnType<typeof createTopTeamsStore>;
