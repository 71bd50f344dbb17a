/** The judge's call to play one match to another score. Known to this desk only; its judges' phones are told. */
export function createRaceOverrides() {
  const overrides = new Map<string, number>();
  const listeners = new Set<() => void>();
  let version = 0;

  return {
    getRaceOverride: (matchId: string) => overrides.get(matchId),
    setRaceOverride(matchId: string, firstTo: number) {
      if (overrides.get(matchId) === firstTo) return;
      overrides.set(matchId, firstTo);
      version += 1;
      for (const listener of listeners) listener();
    },
    subscribeRaceOverrides(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    raceOverridesVersion: () => version,
  };
}

export type RaceOverrides = ReturnType<typeof createRaceOverrides>;
