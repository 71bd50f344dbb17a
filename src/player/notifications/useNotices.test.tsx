/*
 * Drives the hook by hand: the mocked list call parks its answer in a shared queue, and a test
 * releases it when it chooses. Fake timers stand in for the pace of the looks, so one step of 20
 * seconds puts one more question in the queue. Answers can thus get lost or arrive in the wrong
 * order. The queue outlives a test, so a question left open would come first in the next one.
 */
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PlayerNotification } from '../../backend/players/notifications';
import { useNotices } from './useNotices';

/** Each call waits here until the test answers it; null is an answer that got lost. */
const { asked } = vi.hoisted(() => ({ asked: [] as ((list: PlayerNotification[] | null) => void)[] }));
vi.mock('../../backend/players/notifications', () => ({
  // The player's other phone reads each notice before the next one comes.
  fetchUnreadCount: async () => 1,
  // Called once per look, so the queue's length is the number of looks still without an answer.
  listNotifications: () =>
    new Promise((resolve, reject) => {
      asked.push((list) => (list ? resolve(list) : reject(new Error('offline'))));
    }),
}));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The clock is faked before this runs, so the notice is as old as the test's own time and far from
 * its one-hour limit.
 */
const pairing = (id: string): PlayerNotification =>
  ({ id, type: 'pairing', meta: {}, createdAt: new Date().toISOString() }) as PlayerNotification;

async function openApp() {
  const onNews = vi.fn();
  const { result } = renderHook(() => useNotices(onNews));
  // Taking the entry out moves the others up: 0 is the oldest open question, 1 the one asked after
  // it.
  const answer = (list: PlayerNotification[] | null, which = 0) => act(async () => asked.splice(which, 1)[0]!(list));
  const app = {
    onNews,
    answer,
    next: () => result.current.nextMatch?.id,
    later: () => act(() => vi.advanceTimersByTimeAsync(20_000)),
  };
  await answer([pairing('semifinal')]);
  expect(app.next()).toBe('semifinal');
  return app;
}

test('a list that got lost is asked for again, and the next match is named', async () => {
  const { answer, later, next, onNews } = await openApp();
  await later();
  await answer(null);
  expect(next()).toBe('semifinal');
  await later();
  await answer([pairing('final'), pairing('semifinal')]);
  expect(next()).toBe('final');
  await later();
  await answer([pairing('final'), pairing('semifinal')]);
  expect(onNews).toHaveBeenCalledTimes(1);
});

test('a list that comes after a newer one changes nothing', async () => {
  const { answer, later, next } = await openApp();
  await later();
  await later();
  // Two looks are open here; index 1 answers the newer one first, and the older answer must then
  // be dropped.
  await answer([pairing('final')], 1);
  await answer([pairing('semifinal')]);
  expect(next()).toBe('final');
});

test('whoever has read of the match, here or on another phone, is called to the next one only', async () => {
  const { answer, later, next } = await openApp();
  await later();
  await answer([{ ...pairing('semifinal'), read: true }]);
  expect(next()).toBeUndefined();
  await later();
  await answer([pairing('final'), { ...pairing('semifinal'), read: true }]);
  expect(next()).toBe('final');
  await act(async () => void dispatchEvent(new Event('kvt:notif-read')));
  expect(next(), 'before the Wi-Fi brings the new list').toBeUndefined();
});
