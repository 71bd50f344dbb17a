import { createListeners } from '../../../shared/createListeners';

/** The judge's call to play one match to another score. Known to this desk only; its judges' phones are told. */
export function createRaceOverrides() {
  const overrides = new Map<string, number>();
  const { notify, subscribe } = createListeners();
  let version = 0;

  return {
    getRaceOverride: (matchId: string) => overrides.get(matchId),
    setRaceOverride(matchId: string, firstTo: number) {
      if (overrides.get(matchId) === firstTo) return;
      overrides.set(matchId, firstTo);
      version += 1;
      notify();
    },
    subscribeRaceOverrides: subscribe,
    raceOverridesVersion: () => version,
  };
}

export type RaceOverrides = ReturnType<typeof createRaceOverrides>;
