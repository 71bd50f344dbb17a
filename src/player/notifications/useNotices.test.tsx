import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PlayerNotification } from '../../backend/players/notifications';
import { useNotices } from './useNotices';

/** Each call waits here until the test answers it; null is an answer that got lost. */
const { asked } = vi.hoisted(() => ({
  asked: { count: [], list: [] } as Record<string, ((answer: unknown) => void)[]>,
}));
vi.mock('../../backend/players/notifications', () => {
  const ask = (what: string) => () =>
    new Promise((resolve, reject) => {
      asked[what]!.push((answer) => (answer === null ? reject(new Error('offline')) : resolve(answer)));
    });
  return { fetchUnreadCount: ask('count'), listNotifications: ask('list') };
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pairing = (id: string): PlayerNotification =>
  ({ id, type: 'pairing', meta: {}, createdAt: new Date().toISOString() }) as PlayerNotification;

async function openApp() {
  const onNews = vi.fn();
  const { result, rerender } = renderHook(({ isBellOpen }) => useNotices(isBellOpen, onNews), {
    initialProps: { isBellOpen: false },
  });
  const answer = (what: 'count' | 'list', given: unknown, which = 0) =>
    act(async () => asked[what]!.splice(which, 1)[0]!(given));
  const app = {
    onNews,
    answer,
    next: () => result.current.nextMatch?.id,
    later: () => act(() => vi.advanceTimersByTimeAsync(20_000)),
    bell: (isBellOpen: boolean) => act(async () => rerender({ isBellOpen })),
    look: (event: string) => act(async () => void document.dispatchEvent(new Event(event))),
  };
  await answer('count', 1);
  await answer('list', [pairing('semifinal')]);
  expect(app.next()).toBe('semifinal');
  return app;
}

test('a list that got lost is asked for again', async () => {
  const { answer, later, next, onNews } = await openApp();
  await later();
  await answer('count', 2);
  await answer('list', null);
  expect(next()).toBe('semifinal');
  await later();
  await answer('count', 2);
  await answer('list', [pairing('final'), pairing('semifinal')]);
  expect(next()).toBe('final');
  expect(onNews).toHaveBeenCalledTimes(1);
  await later();
  await answer('count', 2);
  expect(asked.list).toEqual([]);
});

test('a list that comes after a newer one changes nothing', async () => {
  const { answer, later, next } = await openApp();
  await later();
  await answer('count', 2);
  await later();
  await answer('count', 3);
  await answer('list', [pairing('final')], 1);
  await answer('list', [pairing('semifinal')]);
  expect(next()).toBe('final');
});

test.each([
  ['on the other phone', async ({ look }: App) => look('visibilitychange')],
  [
    'in the bell, whose list was older',
    async ({ bell }: App) => {
      await bell(true);
      await bell(false);
    },
  ],
])('a match whose notice was read %s is named as soon as the app is looked at', async (_, come) => {
  const app = await openApp();
  await come(app);
  await app.answer('count', 1);
  await app.answer('list', [pairing('final')]);
  expect(app.next()).toBe('final');
});

type App = Awaited<ReturnType<typeof openApp>>;
