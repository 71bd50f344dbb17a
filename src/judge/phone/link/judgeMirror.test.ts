/*
 * Runs the mirror against an in-memory IndexedDB and polls for what was put, because put returns
 * before its write is done.
 */
import { IDBFactory, IDBKeyRange } from 'fake-indexeddb';
import { expect, test, vi } from 'vitest';
import { createMirror, nextMirrorStamp } from './judgeMirror';

// withPrefix takes its range from the global, not from the factory handed in.
vi.stubGlobal('IDBKeyRange', IDBKeyRange);

test('the newest copy of a key is kept, and found by its prefix', async () => {
  const databases = new IDBFactory();
  const mirror = createMirror(databases);
  mirror.put('ob:1', 1, 'first');
  mirror.put('ob:1', 2, 'second');
  mirror.put('team:1', 1, null);
  await expect.poll(async () => (await mirror.get('ob:1'))?.v).toBe('second');
  // Stamp 2 is no higher than the one already issued for this key, so flush drops the record
  // before it reaches the table.
  mirror.put('ob:1', 2, 'too late');
  mirror.put('ob:2', 1, 'other');
  await expect
    .poll(async () => (await createMirror(databases).withPrefix('ob:'))?.map(({ v }) => v))
    .toEqual(['second', 'other']);
  await mirror.remove(['ob:1']);
  await expect.poll(() => mirror.get('ob:1')).toBeNull();
});

test('stamps rise, whatever the clock does', () => {
  expect(nextMirrorStamp(5000, 1000)).toBe(5001);
  expect(nextMirrorStamp(undefined, 1000)).toBe(1000);
});
