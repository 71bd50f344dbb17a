/*
 * Checks on fake timers that an empty answer and a failed request both end with no hits and no
 * search running, while only the empty answer counts as noneFound.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { PLAYER_SEARCH_WAIT_MS, usePlayerSearch } from './usePlayerSearch';

test.each([
  { search: async () => [], noneFound: true, because: 'nobody has the name' },
  { search: () => Promise.reject(new Error('offline')), noneFound: false, because: 'nobody could be asked' },
])('no player is found: $because', async ({ search, noneFound }) => {
  vi.useFakeTimers();
  const { result } = renderHook(() => usePlayerSearch('ana', search));
  act(() => result.current.onType('ana'));
  // The async form also lets the search promise settle inside act.
  await act(() => vi.advanceTimersByTimeAsync(PLAYER_SEARCH_WAIT_MS));
  expect(result.current).toMatchObject({ hits: [], searching: false, noneFound });
});
