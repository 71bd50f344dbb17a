/*
 * Plays a socket whose far side falls silent without closing, on a test clock, and checks when the
 * channel gives it up.
 */
import { expect, test } from 'vitest';
import { createTestClock } from '../../../tests/kit/testClock';
import { lanSocketFactory } from './lanSocketChannel';

test('a connection that died without a word counts as gone 45 seconds after its last sign of life', async () => {
  const { time, pass } = createTestClock(async () => {});
  let isAlive = true;
  const socket = {
    readyState: 1,
    onopen: () => {},
    onmessage: (_frame: { data: string }) => {},
    send() {
      if (isAlive) time.setTimer(() => socket.onmessage({ data: '{"kind":"pong"}' }), 20);
    },
    close: () => {},
  };
  const openSocket = () => socket as unknown as WebSocket;
  const channel = lanSocketFactory('ws://hall', { ...time, openSocket })('kvt-judge:D4FT8B', { presenceKey: 'j1' });
  const heard: string[] = [];
  channel.onStatus((status) => void heard.push(status));
  channel.connect();
  socket.onopen();
  // Pings at 15, 30, 45 and 60 seconds are answered 20 ms later, so the last sign of life is at
  // 60.02. At 104 seconds the silence is still under 45; it passes the limit just after 105.02.
  await pass(61_000);
  isAlive = false;
  await pass(43_000);
  expect(heard).toEqual(['SUBSCRIBED']);
  await pass(2000);
  expect(heard).toEqual(['SUBSCRIBED', 'CLOSED']);
});
