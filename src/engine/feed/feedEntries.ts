/*
 * Tells how the feed writes an entry id: its name, seed and avatar, looked up in tables built from
 * the event's players.
 */
import { rememberWith } from '../../shared/rememberWith';
import { GHOST_ID, type EventState, type PlayerEntry } from '../model/event';
import { findTeam } from '../model/findInEvent';
import { registrationNumbers } from '../roster/registrationNumbers';

type EntryId = string | null;

/** How the public document calls the entries of an event. */
export const feedEntries = rememberWith((event: EventState) => {
  const entries = new Map<EntryId, PlayerEntry>();
  // Of entries that share an id, the first one counts.
  for (const entry of event.players) if (!entries.has(entry.id)) entries.set(entry.id, entry);
  const numbers: ReadonlyMap<EntryId, number> = registrationNumbers(event.players);
  return {
    entryOf: (id: EntryId) => entries.get(id),
    nameOf: (id: EntryId): string => {
      // An open side shows a dash, while an id without an entry or a name shows as itself.
      if (!id) return '—';
      return id === GHOST_ID ? 'Bye' : entries.get(id)?.displayName || id;
    },
    seedOf: (id: EntryId) => numbers.get(id) ?? null,
    // A team's logo goes before the avatar of the entry.
    avatarOf: (id: EntryId): string | null =>
      (id !== null && findTeam(event, id)?.logoUrl) || entries.get(id)?.avatarUrl || null,
  };
});
