/*
 * Checks that `keepKnownRows` matches rows by id, not by place, and hands back the old object only
 * when its content is equal.
 */
import { expect, test } from 'vitest';
import { keepKnownRows } from './keepKnownRows';

test('what says the same stays the same object, however the list has changed around it', () => {
  const cup = { id: 'cup', going: ['ana'] };
  const open = { id: 'open', going: [] };
  const read = [{ id: 'new', going: [] }, { id: 'open', going: ['ben'] }, structuredClone(cup)];
  const rows = keepKnownRows([cup, open], read);
  expect(rows).toEqual(read);
  expect(rows[1]).not.toBe(open);
  expect(rows[2]).toBe(cup);
});
