import { jsonEqual } from '../../shared/jsonEqual';

/** What was read again, with each row that says the same as the object it was: a list then draws only what changed. */
export function keepKnownRows<T extends { id: string }>(known: readonly T[], rows: T[]): T[] {
  const before = new Map(known.map((row) => [row.id, row]));
  return rows.map((row) => {
    const same = before.get(row.id);
    return same && jsonEqual(same, row) ? same : row;
  });
}
