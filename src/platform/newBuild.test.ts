/*
 * Takes the watcher for new builds through one long scenario on a fake clock, with `site` deciding
 * what the faked request answers. The steps build on each other: the watcher keeps its state in
 * its module, and `asked` counts on across them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BUILD_ID } from '../config';
import { isNewBuildAvailable, reloadForNewBuild, subscribeNewBuild } from './newBuild';

const MINUTE = 60_000;

let site: { id?: string } | 'down';
let page: EventTarget & { hidden: boolean };
let asked: number;

const act = async (event: string) => {
  page.dispatchEvent(new Event(event));
  await vi.advanceTimersByTimeAsync(0);
};

beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2027, 0, 1) });
  asked = 0;
  page = Object.assign(new EventTarget(), { hidden: false });
  // One object is both window and document, so a single dispatch reaches the listeners of either.
  vi.stubGlobal('window', page);
  vi.stubGlobal('document', page);
  vi.stubGlobal('fetch', async () => {
    asked++;
    if (site === 'down') throw new TypeError('Failed to fetch');
    return Response.json(site);
  });
});

test('asks once a minute while somebody is there, and tells of a new build once', async () => {
  const told = vi.fn();
  subscribeNewBuild(told);
  site = { id: BUILD_ID };

  // Subscribing starts the minute, so a focus right after it asks nothing.
  await act('focus');
  expect(asked).toBe(0);
  vi.advanceTimersByTime(MINUTE);
  page.hidden = true;
  await act('keydown');
  expect(asked).toBe(0);
  page.hidden = false;
  for (const event of ['focus', 'pointerdown', 'keydown']) await act(event);
  expect([asked, isNewBuildAvailable()]).toEqual([1, false]);

  // A failed request uses up its minute too; the next activity after that asks again, which makes
  // three.
  site = 'down';
  vi.advanceTimersByTime(MINUTE);
  await act('online');
  site = { id: '1999999999999' };
  vi.advanceTimersByTime(MINUTE);
  await act('pointerdown');
  expect([asked, isNewBuildAvailable()]).toEqual([3, false]);
  // The pointerup at 1500 ms restarts the 2000 ms rest, so at 3000 ms nothing is told yet; 500 ms
  // more completes it.
  await vi.advanceTimersByTimeAsync(1500);
  await act('pointerup');
  await vi.advanceTimersByTimeAsync(1500);
  expect(told, 'between two taps').not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(500);
  expect(isNewBuildAvailable()).toBe(true);

  vi.advanceTimersByTime(MINUTE);
  await act('focus');
  expect([asked, told.mock.calls.length]).toEqual([3, 1]);

  const replace = vi.fn();
  vi.stubGlobal('location', { href: 'http://desk.test/?organize=1&v=1', replace });
  reloadForNewBuild();
  expect(String(replace.mock.calls[0]![0])).toBe('http://desk.test/?organize=1&v=1999999999999');
});
