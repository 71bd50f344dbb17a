const HOUR_MS = 3_600_000;
const FREE_TRIES = 10;
/** Everybody in a hall may come from one address, and many have mistyped before the first one is in. */
const FREE_TRIES_OF_ADDRESS = 300;
const LONGEST_WAIT_MS = 60_000;

type Try = { address: string; name: string; at: number };

/** How long the next try for this name from this address has to wait; wrong tries are forgotten after an hour. */
export function createSignInBrake(now = () => Date.now()) {
  let wrong: Try[] = [];

  /** From the last try on: whoever lets the time pass by themselves does not wait again. */
  function waitAfter(tries: Try[], free: number) {
    if (tries.length < free) return 0;
    const wait = Math.min(LONGEST_WAIT_MS, 1000 * 2 ** Math.min(tries.length - free, 6));
    return Math.max(0, tries.at(-1)!.at + wait - now());
  }

  return {
    waitMs(address: string, name: string) {
      wrong = wrong.filter(({ at }) => now() - at < HOUR_MS);
      const fromThere = wrong.filter((tried) => tried.address === address);
      const ofName = fromThere.filter((tried) => tried.name === name);
      return Math.max(waitAfter(ofName, FREE_TRIES), waitAfter(fromThere, FREE_TRIES_OF_ADDRESS));
    },
    /** A try counts as wrong until it has proved right: many at once would all get through otherwise. */
    begin(address: string, name: string): { wasRight: () => void } {
      wrong.push({ address, name, at: now() });
      // Only that name's are forgiven: whoever guesses at others has an account of their own, too.
      return {
        wasRight: () => void (wrong = wrong.filter((tried) => tried.address !== address || tried.name !== name)),
      };
    },
  };
}
