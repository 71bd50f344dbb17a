/*
 * Groups entries by person. Each entry absorbs the people already found under any of its marks, so
 * links chain: an entry with both an account and a person key joins two people known by one each.
 */
import { canonHandle } from '../../shared/canonHandle';
import { compareTexts } from '../../shared/compareTexts';
import type { PlayerEntry } from '../model/event';

/** Entry id to a key that all entries of one person share, whether the account or the desk's own key tells. */
export function statsPersonKeys(
  entries: ReadonlyMap<string, PlayerEntry>,
  numbers: ReadonlyMap<string, number>,
): Map<string, string> {
  type Person = { marks: string[]; ids: string[] };
  const people = new Map<string, Person>();
  for (const [id, { accountHandle, personKey }] of entries) {
    const marks = [`entry:${id}`];
    if (accountHandle) marks.push(`acct:${canonHandle(accountHandle)}`);
    if (personKey) marks.push(`key:${personKey}`);
    const person: Person = { marks, ids: [id] };
    for (const known of new Set(marks.map((mark) => people.get(mark)))) {
      if (!known) continue;
      person.marks.push(...known.marks);
      person.ids.push(...known.ids);
    }
    // Absorbed marks must move to the merged person too, or the old one would stay in the map and
    // give its entries another key below.
    for (const mark of person.marks) people.set(mark, person);
  }

  const numberOf = (id: string) => numbers.get(id) ?? Infinity;
  const keys = new Map<string, string>();
  for (const { ids } of new Set(people.values())) {
    // The lowest number names the person; entries without one come last, ordered by id.
    const [first] = ids.sort((a, b) => (numberOf(a) === numberOf(b) ? compareTexts(a, b) : numberOf(a) - numberOf(b)));
    for (const id of ids) keys.set(id, `h:${first}`);
  }
  return keys;
}
