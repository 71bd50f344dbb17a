/*
 * Plays four page loads in one tab against the limit of 2 s and the mark that allows one reload.
 */
import { expect, test, vi } from 'vitest';
import { reloadStaleBundle } from './reloadStaleBundle';

test('a tab loads a newer build once, and never after a late answer', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const replace = vi.spyOn(location, 'replace').mockImplementation(() => {});
  let reply = () => new Response('<html>', { headers: { 'content-type': 'text/html' } });
  vi.stubGlobal('fetch', async () => reply());
  await reloadStaleBundle();
  expect(replace).toHaveBeenCalledTimes(0);

  // The clock jumps 6 s while the answer is on its way, past the limit. No mark is set then, so
  // the next call can still reload, and the one after it is stopped.
  reply = () => {
    vi.setSystemTime(Date.now() + 6000);
    return Response.json({ id: '1999999999999' });
  };
  await reloadStaleBundle();
  expect(replace).toHaveBeenCalledTimes(0);

  reply = () => Response.json({ id: '1999999999999' });
  await reloadStaleBundle();
  await reloadStaleBundle();
  expect(replace.mock.calls.map(([address]) => String(address))).toEqual([`${location.origin}/?v=1999999999999`]);
});
