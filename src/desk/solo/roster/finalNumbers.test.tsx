/*
 * Checks that the wait for final desk numbers doesn't depend on the laptop's wall clock.
 */
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import type { TournamentSession } from '../../store/deskStore';
import { usePendingNumbers } from './finalNumbers';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a clock that is set right by an hour during registration holds no desk number back', () => {
  const tournament = eventWhere({ players: 'ana ben' });
  const session = { tournament, cloudEnabled: true, lastSyncOkAt: () => 0, soloRegistrar: true };
  const { result } = renderHook(() => usePendingNumbers(session as unknown as TournamentSession));
  expect(result.current.size).toBe(2);
  // Were the wait measured by `Date`, it would now last an hour longer. The 3000 ms bring three
  // ticks, enough to pass the 2000 ms of a sole registrar.
  vi.setSystemTime(Date.now() - 3_600_000);
  act(() => void vi.advanceTimersByTime(3000));
  expect(result.current.size).toBe(0);
});
