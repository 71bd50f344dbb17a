import type { ResolvedHandle } from '../../../backend/players/playerAccounts';
import type { PlayerEntry } from '../../../engine/model/event';
import { canonHandle } from '../../../shared/canonHandle';
import { inTime } from '../../../shared/inTime';
import { steadyNow } from '../../../shared/timers';

const REST_AFTER_FAILURE_MS = 30_000;

type ResolveHandles = (handles: string[]) => Promise<Map<string, ResolvedHandle> | null>;

/**
 * A player may rename their account between registering and checking in: an entry under the old handle and a player
 * found under the new one are the same person.
 */
export function createAccountAliases(resolveHandles: ResolveHandles, now = steadyNow) {
  const currentHandles = new Map<string, string>();
  const underWay = new Map<string, Promise<void>>();
  let failedAt = -Infinity;

  async function ask(handles: string[]) {
    const found = await inTime(resolveHandles(handles), null);
    if (!found) failedAt = now();
    else for (const handle of handles) currentHandles.set(handle, canonHandle(found.get(handle)?.handle ?? handle));
    for (const handle of handles) underWay.delete(handle);
  }

  async function resolve(handles: string[]): Promise<void> {
    if (now() - failedAt < REST_AFTER_FAILURE_MS) return;
    const missing = handles.filter((handle) => !underWay.has(handle));
    if (missing.length > 0) {
      const answer = ask(missing);
      for (const handle of missing) underWay.set(handle, answer);
    }
    await Promise.all(handles.flatMap((handle) => underWay.get(handle) ?? []));
  }

  const unique = (handles: (string | undefined)[]) => [
    ...new Set(handles.map((handle) => canonHandle(handle ?? '')).filter(Boolean)),
  ];
  const handlesOn = (roster: readonly PlayerEntry[]) => unique(roster.map((entry) => entry.accountHandle));

  return {
    /** The same for every handle that the account ever had, as far as it is known. */
    accountKey(handle: string): string {
      const canon = canonHandle(handle);
      return currentHandles.get(canon) ?? canon;
    },
    resolveRoster: (roster: readonly PlayerEntry[]) => resolve(handlesOn(roster)),
    /**
     * Null when nothing has to be looked up. Fresh handles come from the server as current ones, so that only those of
     * the roster can be old.
     */
    ensure(handles: string[], roster: readonly PlayerEntry[], { fresh }: { fresh: boolean }): Promise<void> | null {
      const [given, known] = [unique(handles), handlesOn(roster)];
      if (known.length === 0 || given.every((handle) => known.includes(handle))) return null;
      return resolve(fresh ? known : [...new Set([...known, ...given])]);
    },
  };
}

export type AccountAliases = ReturnType<typeof createAccountAliases>;

/** The entries of one account, in the order of the event's list. */
export function entriesOfAccount(players: readonly PlayerEntry[], handle: string, { accountKey }: AccountAliases) {
  const key = accountKey(handle);
  const entries = key ? players.filter((entry) => entry.accountHandle && accountKey(entry.accountHandle) === key) : [];
  return {
    active: entries.filter(({ droppedRound }) => droppedRound == null),
    removed: entries.filter(({ droppedRound }) => droppedRound != null),
  };
}

/** One account is spelled alike on the whole roster: that is how its entries are known to be one person's. */
export function rosterSpelling(
  players: readonly PlayerEntry[],
  handle: string,
  { accountKey }: AccountAliases,
): string {
  const key = accountKey(handle);
  return (
    players.find((entry) => entry.accountHandle && accountKey(entry.accountHandle) === key)?.accountHandle ?? handle
  );
}
