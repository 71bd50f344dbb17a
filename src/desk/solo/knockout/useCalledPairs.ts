import { useState } from 'react';
import { deviceTexts } from '../../../platform/pageStorage';

const storageKey = (eventId: string) => `bx_tcp_called_${eventId}`;

function readCalled(eventId: string): ReadonlySet<string> {
  try {
    const stored: unknown = JSON.parse(deviceTexts.get(storageKey(eventId)) ?? '[]');
    return new Set(Array.isArray(stored) ? (stored as string[]) : []);
  } catch {
    return new Set();
  }
}

/** The pairs that were called to a stadium: ticked on this device only. Another event needs a fresh component. */
export function useCalledPairs(eventId: string): [ReadonlySet<string>, (matchId: string) => void] {
  const [called, setCalled] = useState(() => readCalled(eventId));

  function toggle(matchId: string) {
    const next = new Set(called);
    if (!next.delete(matchId)) next.add(matchId);
    deviceTexts.set(storageKey(eventId), JSON.stringify([...next]));
    setCalled(next);
  }
  return [called, toggle];
}
