/*
 * Starts shade scoring against a fake bridge and reads back the options that reached it: a hub's
 * address becomes a broadcast address, while null sends the backend's url and key.
 */
import { expect, test } from 'vitest';
import { installFakeBridge } from '../../tests/kit/fakeBridge';

test('the app is told where to send a judge’s taps: the hall’s hub, or else the backend', async () => {
  const bridge = installFakeBridge({ 'KvtScore.start': { started: true } });
  // Imported here and not at the top, so that the fake bridge stands before either module loads.
  const { bridgeReady } = await import('./nativeBridge');
  await bridgeReady;
  const { startShadeScoring } = await import('./shadeScoring');
  const match = { topic: 'kvt-judge:D4FT8B', matchId: 'm1' } as Parameters<typeof startShadeScoring>[0];
  expect(await startShadeScoring(match, 'http://10.0.0.1:7890')).toBe(true);
  expect(await startShadeScoring(match, null)).toBe(true);
  const [toHub, toBackend] = bridge.calls.map(([, options]) => options);
  expect(toHub).toEqual({ ...match, broadcastUrl: 'http://10.0.0.1:7890/broadcast' });
  expect(Object.keys(toBackend as object).sort()).toEqual(['apikey', 'matchId', 'topic', 'url']);
});
