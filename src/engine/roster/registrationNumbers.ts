import { compareTexts } from '../../shared/compareTexts';
import { GHOST_ID, type PlayerEntry } from '../model/event';
import { entryIdentity } from './entryIdentity';

/** What entries of old logs carry in place of a time. */
const NO_TIME = '1970-01-01T00:00:00.000Z';

/** The numbers by which the desk calls entries: 1, 2, 3 … in order of registration. */
export function registrationNumbers(entries: readonly PlayerEntry[]): Map<string, number> {
  const identities = entries.map(entryIdentity);
  const entriesOf = new Map<string | null, number>();
  for (const identity of identities) entriesOf.set(identity, (entriesOf.get(identity) ?? 0) + 1);

  const sorted = entries.map((entry, index) => {
    const identity = identities[index] ?? null;
    const shared = identity !== null && (entriesOf.get(identity) ?? 0) > 1;
    // Entries of one person registered in one go stand together, before the others of that moment.
    return { id: entry.id, time: entry.registeredAt ?? '', within: shared ? `g:${identity}` : 'z' };
  });
  sorted.sort((a, b) => {
    if (a.time !== b.time) return compareTexts(a.time, b.time);
    return a.time === '' || a.time === NO_TIME ? 0 : compareTexts(a.within, b.within);
  });
  return new Map(sorted.filter(({ id }) => id !== GHOST_ID).map(({ id }, index) => [id, index + 1]));
}
