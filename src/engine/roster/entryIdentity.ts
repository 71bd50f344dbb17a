import { canonHandle } from '../../shared/canonHandle';
import type { PlayerEntry } from '../model/event';

const ENTRY_NUMBER = /\s*\((\d+)\)\s*$/;

type IdentityFields = Pick<PlayerEntry, 'displayName' | 'accountHandle' | 'personKey'>;

/** The person an entry is known to belong to, by account or by the desk's own key. */
export function accountIdentityKey(entry: Pick<PlayerEntry, 'accountHandle' | 'personKey'>): string | null {
  if (entry.accountHandle) return `acct:${entry.accountHandle}`;
  return entry.personKey ? `key:${entry.personKey}` : null;
}

/** Two entries with the same identity are one person. "Ann (2)" tells by its name that Ann has another entry. */
export function entryIdentity(entry: IdentityFields): string | null {
  const known = accountIdentityKey(entry);
  if (known !== null) return known;
  const key = nameSuffix(entry.displayName) === null ? '' : nameKey(entry.displayName);
  return key === '' ? null : `name:${key}`;
}

/** Names that differ only in accents, case, spacing, punctuation or the entry number give one key. */
export function nameKey(displayName: string): string {
  return displayName
    .replace(ENTRY_NUMBER, '')
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, '');
}

/** The "2" of "Ann (2)". */
export function nameSuffix(displayName: string): string | null {
  return ENTRY_NUMBER.exec(displayName)?.[1] ?? null;
}

/** Replaces outdated account handles by the accounts' current ones; `currentHandles` is keyed by canonical old handle. */
export function applyHandleRenames<Event extends { players: PlayerEntry[] }>(
  event: Event,
  currentHandles: ReadonlyMap<string, { handle: string }>,
): Event {
  let renamed = false;
  const players = event.players.map((entry) => {
    const current = entry.accountHandle && currentHandles.get(canonHandle(entry.accountHandle))?.handle;
    if (!current || current === entry.accountHandle) return entry;
    renamed = true;
    return { ...entry, accountHandle: current };
  });
  return renamed ? { ...event, players } : event;
}
