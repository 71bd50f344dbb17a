import { useEffect, useState } from 'react';
import { deviceTexts } from '../../../platform/pageStorage';
import { steadyNow } from '../../../shared/timers';
import type { TournamentSession } from '../../store/deskStore';
import { readRoster } from '../../../engine/roster/readRoster';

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
  if (!firstSeen.has(entryId)) firstSeen.set(entryId, steadyNow());
  return firstSeen.get(entryId)!;
}

const FINAL_KEY = 'kvt_final_numbers';

/** The entries of the event that was open last whose numbers were final: they stand on deck cases by now. */
function readFinal(eventId: string): ReadonlySet<string> {
  const [storedId, ...ids] = deviceTexts.get(FINAL_KEY)?.split(' ') ?? [];
  return new Set(storedId === eventId ? ids : []);
}

/** The entries whose desk number may still change. A final one stays so, through a reload without network too. */
export function usePendingNumbers(session: TournamentSession): ReadonlySet<string> {
  const { tournament, cloudEnabled, lastSyncOkAt, soloRegistrar } = session;
  const { id: eventId } = tournament;
  const { entries, locked } = readRoster(tournament);
  const [now, setNow] = useState(steadyNow);
  const [storedFinal] = useState(() => readFinal(eventId));
  const waits = cloudEnabled && !locked;

  const isPending = (entryId: string) =>
    !storedFinal.has(entryId) &&
    !isNumberFinal({ seenAt: firstSeenAt(entryId), now, lastSyncOkAt: lastSyncOkAt(), soloRegistrar });
  const pending = new Set(waits ? entries.map(({ id }) => id).filter(isPending) : []);

  const final = waits ? entries.filter(({ id }) => !pending.has(id)).map(({ id }) => id) : [];
  const finalText = [eventId, ...final].join(' ');
  useEffect(() => {
    if (waits) deviceTexts.set(FINAL_KEY, finalText);
  }, [waits, finalText]);

  const hasPending = pending.size > 0;
  useEffect(() => {
    if (!hasPending) return;
    const ticker = setInterval(() => setNow(steadyNow()), TICK_MS);
    return () => clearInterval(ticker);
  }, [hasPending]);
  return pending;
}
