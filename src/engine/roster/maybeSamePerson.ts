import type { PlayerEntry } from '../model/event';
import { nameKey, nameSuffix } from './entryIdentity';

type Named = Pick<PlayerEntry, 'displayName' | 'accountHandle'>;

const MIN_KEY_FOR_TYPOS = 4;

/** Whether the organizer should be asked if two entries are one person. */
export function maybeSamePerson(a: Named, b: Named): boolean {
  if (a.accountHandle && b.accountHandle) return false;
  const [keyA, keyB] = [nameKey(a.displayName), nameKey(b.displayName)];
  if (keyA === '' || keyB === '') return false;
  const [suffixA, suffixB] = [nameSuffix(a.displayName), nameSuffix(b.displayName)];
  // "Ann (1)" and "Ann (2)" were numbered on purpose.
  if (suffixA !== null && suffixB !== null && suffixA !== suffixB) return false;
  if (keyA === keyB) return true;
  return Math.min(keyA.length, keyB.length) >= MIN_KEY_FOR_TYPOS && withinOneEdit(keyA, keyB);
}

/** Equal, or one letter replaced, added or left out. */
export function withinOneEdit(a: string, b: string): boolean {
  const [short, long] = a.length <= b.length ? [a, b] : [b, a];
  if (long.length - short.length > 1) return false;
  let same = 0;
  while (same < short.length && short[same] === long[same]) same++;
  return short.slice(short.length === long.length ? same + 1 : same) === long.slice(same + 1);
}
