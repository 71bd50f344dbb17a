/*
 * Holds the newest notice of each kind, with one alarm per kind that tells how long it is fresh. A
 * new notice replaces the old one and starts its time again. `onChange` is called when a notice
 * comes, is cleared or stops being fresh, so that screens read again.
 */
import type { Timers } from '../../../shared/timers';
import { createAlarms } from '../../channel/alarms';
import type { HubHash } from '../../channel/messages';

/** What keeps a judge from scoring, or could. */
type Notices = {
  noKey: { name: string };
  oldPage: { name: string; why?: string };
  lineup: { text: string };
  console: { kind: 'stale' | 'other' };
  orphan: { name: string; hash: HubHash };
};

/** So long each one comes up by itself. */
const FRESH_MS: Record<keyof Notices, number> = {
  noKey: 120_000,
  oldPage: 120_000,
  lineup: 120_000,
  console: 60_000,
  orphan: 120_000,
};

/** The newest notice of each kind. */
export function createNotices(timers: Timers, onChange: () => void) {
  const alarms = createAlarms<keyof Notices>(timers);
  const held: Partial<Notices> = {};

  return {
    put<Kind extends keyof Notices>(kind: Kind, notice: Notices[Kind]) {
      held[kind] = notice;
      alarms.cancel(kind);
      alarms.set(kind, FRESH_MS[kind], onChange);
      onChange();
    },
    // Age doesn't matter here: a notice stays until it is replaced or cleared.
    last: <Kind extends keyof Notices>(kind: Kind): Notices[Kind] | null => (held[kind] as Notices[Kind]) ?? null,
    // The running alarm is the sole mark of freshness, so no time is stored with the notice.
    fresh: <Kind extends keyof Notices>(kind: Kind): Notices[Kind] | null =>
      (alarms.isSet(kind) && (held[kind] as Notices[Kind])) || null,
    clear(kind: keyof Notices) {
      alarms.cancel(kind);
      delete held[kind];
      onChange();
    },
    close: () => alarms.cancelAll(),
  };
}
