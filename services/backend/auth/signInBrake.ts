const HOUR_MS = 3_600_000;
const FREE_TRIES = 10;
/** Everybody in a hall may come from one address. */
const FREE_TRIES_OF_ADDRESS = 100;
const LONGEST_WAIT_MS = 60_000;

/** How long the next try for this name from this address has to wait; wrong tries are forgotten after an hour. */
export function createSignInBrake(now: () => number = Date.now) {
  const wrong = new Map<string, number[]>();

  function recent(key: string): number[] {
    const times = (wrong.get(key) ?? []).filter((at) => now() - at < HOUR_MS);
    if (times.length > 0) wrong.set(key, times);
    else wrong.delete(key);
    return times;
  }
  const waitAfter = (tries: number, free: number) =>
    tries < free ? 0 : Math.min(LONGEST_WAIT_MS, 1000 * 2 ** Math.min(tries - free, 6));

  return {
    waitMs: (address: string, name: string) =>
      Math.max(
        waitAfter(recent(`${address} ${name}`).length, FREE_TRIES),
        waitAfter(recent(address).length, FREE_TRIES_OF_ADDRESS),
      ),
    wasWrong(address: string, name: string) {
      for (const key of [address, `${address} ${name}`]) wrong.set(key, [...recent(key), now()]);
      // Old names go now and then, so that nobody can fill the memory with them.
      if (wrong.size > 10_000) wrong.forEach((_times, key) => recent(key));
    },
  };
}
