import { useEffect, useState } from 'react';
import type { TournamentSession } from '../../store/deskStore';
import { readRoster } from './readRoster';

const SOLO_WAIT_MS = 2000;
const SHARED_WAIT_MS = 15_000;
const TICK_MS = 1000;

type Wait = {
  /** When this laptop first saw the entry: other laptops' clocks may be wrong. */
  seenAt: number;
  now: number;
  lastSyncOkAt: number;
  /** Nobody registers anywhere else. */
  soloRegistrar: boolean;
};

/** Whether a desk number stays as it is, or may move while another laptop's registrations arrive. */
export function isNumberFinal({ seenAt, now, lastSyncOkAt, soloRegistrar }: Wait): boolean {
  if (soloRegistrar) return now >= seenAt + SOLO_WAIT_MS;
  return now >= seenAt + SHARED_WAIT_MS && lastSyncOkAt >= seenAt + SOLO_WAIT_MS;
}

/** Kept for the page's life: another tab of the console must not start the wait again. */
const firstSeen = new Map<string, number>();

function firstSeenAt(entryId: string): number {
  if (!firstSeen.has(entryId)) firstSeen.set(entryId, Date.now());
  return firstSeen.get(entryId)!;
}

/** The entries whose desk number may still change. */
export function usePendingNumbers(session: TournamentSession): ReadonlySet<string> {
  const { tournament, cloudEnabled, lastSyncOkAt, soloRegistrar } = session;
  const { entries, locked } = readRoster(tournament!);
  const [now, setNow] = useState(Date.now);
  const waits = cloudEnabled && !locked;

  const pending = new Set<string>();
  if (waits) {
    for (const { id } of entries) {
      if (!isNumberFinal({ seenAt: firstSeenAt(id), now, lastSyncOkAt: lastSyncOkAt(), soloRegistrar }))
        pending.add(id);
    }
  }

  const hasPending = pending.size > 0;
  useEffect(() => {
    if (!hasPending) return;
    const ticker = setInterval(() => setNow(Date.now()), TICK_MS);
    return () => clearInterval(ticker);
  }, [hasPending]);
  return pending;
}
