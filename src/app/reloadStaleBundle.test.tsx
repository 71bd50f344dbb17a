import { expect, test, vi } from 'vitest';
import { reloadStaleBundle } from './reloadStaleBundle';

test('a tab loads a newer build once; a page that comes back old doesn’t go round in circles', async () => {
  const replace = vi.spyOn(location, 'replace').mockImplementation(() => {});
  let reply = () => new Response('<html>', { headers: { 'content-type': 'text/html' } });
  vi.stubGlobal('fetch', async () => reply());
  await reloadStaleBundle();
  expect(replace).toHaveBeenCalledTimes(0);

  reply = () => Response.json({ id: '1999999999999' });
  await reloadStaleBundle();
  await reloadStaleBundle();
  expect(replace.mock.calls.map(([address]) => String(address))).toEqual([`${location.origin}/?v=1999999999999`]);
});
