import type { EventState } from '../model/event';
import type { LiveSnapshotBody, LiveSnapshotOptions } from './liveSnapshot';

export function buildLiveSnapshot(_event: EventState, _options: LiveSnapshotOptions): LiveSnapshotBody {
  throw new Error('not written yet');
}
