const HOUR_MS = 3_600_000;
const FREE_TRIES = 10;
/** Everybody in a hall may come from one address. */
const FREE_TRIES_OF_ADDRESS = 100;
const LONGEST_WAIT_MS = 60_000;

/** How long the next try for this name from this address has to wait; wrong tries are forgotten after an hour. */
export function createSignInBrake(now = () => Date.now()) {
  const wrong = new Map<string, number[]>();

  function recent(key: string): number[] {
    const times = (wrong.get(key) ?? []).filter((at) => now() - at < HOUR_MS);
    if (times.length > 0) wrong.set(key, times);
    else wrong.delete(key);
    return times;
  }
  /** From the last try on: whoever lets the time pass by themselves does not wait again. */
  function waitFor(key: string, free: number) {
    const times = recent(key);
    if (times.length < free) return 0;
    const wait = Math.min(LONGEST_WAIT_MS, 1000 * 2 ** Math.min(times.length - free, 6));
    return Math.max(0, times.at(-1)! + wait - now());
  }

  return {
    waitMs: (address: string, name: string) =>
      Math.max(waitFor(`${address} ${name}`, FREE_TRIES), waitFor(address, FREE_TRIES_OF_ADDRESS)),
    /** A try counts as wrong until it has proved right: many at once would all get through otherwise. */
    begin(address: string, name: string): { wasRight: () => void } {
      const keys = [address, `${address} ${name}`];
      const at = now();
      for (const key of keys) wrong.set(key, [...recent(key), at]);
      // Old names go now and then, so that nobody can fill the memory with them.
      if (wrong.size > 10_000) wrong.forEach((_times, key) => recent(key));
      return {
        wasRight() {
          for (const key of keys) {
            const times = recent(key);
            const mine = times.indexOf(at);
            wrong.set(
              key,
              times.filter((_at, index) => index !== mine),
            );
          }
        },
      };
    },
  };
}
