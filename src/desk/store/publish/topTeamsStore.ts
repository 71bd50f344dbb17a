import type { CreatedTeam, TopTeamsStatus } from '../../../backend/teams/topTeams';
import { jsonEqual } from '../../../shared/jsonEqual';

/** How far the result of a team event has come on its way into the Vud Odiro ranking. */
export type TopTeamsRecordState =
  | { state: 'idle' | 'saving' | 'mismatch' | 'unavailable' | 'not_staff' | 'unverified' }
  | { state: 'saved'; reply: Record<string, unknown> }
  | { state: 'locked'; lockedFrom: string | null }
  | { state: 'behind'; tries: number }
  | { state: 'failed'; message: string };

export type TopTeamsState = {
  /** Undefined until it was read; null where the server has no ranking or this account is no staff of the event. */
  status: TopTeamsStatus | null | undefined;
  loading: boolean;
  /** The last reading failed. */
  offline: boolean;
  /** What the server said when an entry was made official, by entry id. */
  created: Readonly<Record<string, CreatedTeam>>;
  record: TopTeamsRecordState;
  /** The last sentence for the organizer. */
  note: string | null;
};

export const NO_TOP_TEAMS: TopTeamsState = {
  status: undefined,
  loading: false,
  offline: false,
  created: {},
  record: { state: 'idle' },
  note: null,
};

/** Belongs to one event; whoever holds the event is told of each change. */
export function createTopTeamsStore(onChange: () => void) {
  let state = NO_TOP_TEAMS;
  function patch(change: Partial<TopTeamsState>) {
    const next = { ...state, ...change };
    if (jsonEqual(state, next)) return;
    state = next;
    onChange();
  }
  return {
    getState: () => state,
    patch,
    setTopTeamsRecord: (record: TopTeamsRecordState) => patch({ record }),
  };
}

export type TopTeamsStore = ReturnType<typeof createTopTeamsStore>;
