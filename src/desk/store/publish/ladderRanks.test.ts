/*
 * Checks that a ladder request that hangs until its timeout does not block later ones.
 */
import { expect, test, vi } from 'vitest';
import { LADDER_FETCH_GAP_MS, ladderRanks } from './ladderRanks';

test('after an answer that never comes the ladder is asked again', async () => {
  vi.useFakeTimers();
  const patience = new AbortController();
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(patience.signal);
  const never: typeof fetch = (_url, { signal } = {}) =>
    new Promise<Response>((_, reject) => signal?.addEventListener('abort', () => reject(new Error('timed out'))));
  const answer = async () => Response.json({ rows: [{ handle: 'New', provisional: true }, { handle: 'Ana' }] });
  vi.stubGlobal('fetch', vi.fn<typeof fetch>(answer).mockImplementationOnce(never));

  expect(ladderRanks()).toBeNull();
  patience.abort();
  // The failed request has stamped its time too, so the next one starts only after the full gap.
  await vi.advanceTimersByTimeAsync(LADDER_FETCH_GAP_MS);
  await new Promise<void>((onLoaded) => void ladderRanks(onLoaded));
  // The provisional first row is left out but keeps its place, so Ana is second.
  expect(ladderRanks()).toEqual(new Map([['ana', 2]]));
});
