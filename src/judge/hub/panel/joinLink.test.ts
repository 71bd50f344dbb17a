/*
 * Checks which address the QR link names as time passes, against a hub answer that the tests can
 * change. Each test watches the link, lets the clock run and reads the view again. Choices must
 * outlast both a pause in watching and a list of addresses that is empty for a while.
 */
import { expect, test } from 'vitest';
import { createTestClock } from '../../../../tests/kit/testClock';
import { createJoinLink } from './joinLink';

/** The card of an event, and what the hub on its laptop says of itself. */
function openCard(hubHost: string | null) {
  const { time, pass } = createTestClock(() => new Promise((resolve) => void setImmediate(resolve)));
  const hub = { ips: ['192.168.1.20', '10.0.0.4'], port: 7890, lp: 1 };
  const link = createJoinLink({
    ...time,
    eventId: 'e1',
    judgeKey: 'key',
    origin: hubHost ? 'https://korvanta.example' : 'http://localhost:7890',
    isHallPage: !hubHost,
    hubHost,
    isPageVisible: () => true,
    fetch: async () => ({ ok: true, json: async () => ({ ...hub }) }) as Response,
  });
  // `hub` itself goes back to the test: the next /lan-info answer spreads it anew, so a changed
  // `ips` shows up after a refresh.
  return { link, hub, pass };
}

test('a look at another tab leaves the QR as the organizer chose it', async () => {
  const { link, pass } = openCard('localhost:7890');
  const leave = link.watch(() => {});
  await pass(0);
  link.chooseMode('wifi');
  link.chooseAddress(1);
  const { url } = link.read();
  expect(url).toMatch(/^http:\/\/10\.0\.0\.4:7890\//);
  // Leaving drops the listener and the alarms, but not the mode or the chosen IP.
  leave();
  link.watch(() => {});
  await pass(30_000);
  expect(link.read().url).toBe(url);
});

test('a laptop that loses its Wi-Fi shows no dead address, and its own again when it is back', async () => {
  const { link, hub, pass } = openCard(null);
  link.watch(() => {});
  expect(link.read().isOnNoWifi, 'nobody knows yet').toBe(false);
  await pass(0);
  link.chooseAddress(1);
  const { url } = link.read();
  const { ips } = hub;
  // The port stays, so the answer still counts and its empty list replaces the known one.
  hub.ips = [];
  await pass(30_000);
  expect(link.read()).toMatchObject({ isOnNoWifi: true, address: null, addresses: [] });
  hub.ips = ips;
  await pass(30_000);
  expect(link.read()).toMatchObject({ isOnNoWifi: false, url });
});
