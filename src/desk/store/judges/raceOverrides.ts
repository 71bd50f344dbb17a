/** The judge's call to play one match to another score. Known to this page only; its judges' phones are told. */

const overrides = new Map<string, number>();
const listeners = new Set<() => void>();
let version = 0;

export const getRaceOverride = (matchId: string) => overrides.get(matchId);

export function setRaceOverride(matchId: string, firstTo: number) {
  if (overrides.get(matchId) === firstTo) return;
  overrides.set(matchId, firstTo);
  version += 1;
  for (const listener of listeners) listener();
}

export function subscribeRaceOverrides(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export const raceOverridesVersion = () => version;
