/*
 * Lets the first request hang until its 60 s are over and then asks for the same address again.
 */
import { expect, test, vi } from 'vitest';
import { fetchJsonCached } from './publicJson';

test('a connection that died without a word is given up after a minute, and the next try asks anew', async () => {
  vi.useFakeTimers();
  // Fake timers don't drive the platform's own timeout signal, so it is rebuilt here on
  // `setTimeout`, which they do.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const timer = new AbortController();
    setTimeout(() => timer.abort(new Error('too late')), ms);
    return timer.signal;
  });
  const silent = (_address: string, { signal }: RequestInit) =>
    new Promise<Response>((_resolve, reject) =>
      signal?.addEventListener('abort', () => reject(signal.reason as Error)),
    );
  vi.stubGlobal('fetch', vi.fn().mockImplementationOnce(silent).mockResolvedValue(Response.json([])));

  const fail = vi.fn();
  void fetchJsonCached('/events').catch(fail);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(fail).toHaveBeenCalledOnce();
  expect(await fetchJsonCached('/events')).toEqual([]);
});
