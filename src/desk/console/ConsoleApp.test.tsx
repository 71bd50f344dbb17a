import { act, fireEvent, render, screen } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { createHall, type Desk } from '../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../tests/kit/memoryCloud';
import ConsoleApp from './ConsoleApp';

let laptop: Desk;
vi.mock('../store/useTournament', () => ({
  deskOfPage: () => laptop,
  useTournament: () => useSyncExternalStore(laptop.store.subscribe, laptop.store.getState),
}));
vi.mock('../../backend/tournaments', async (original) => ({
  ...(await original<object>()),
  listOrgTournaments: () => new Promise(() => {}),
}));

afterEach(() => void vi.useRealTimers());

test('an event is made although the Wi-Fi leaves the look for its title in the cloud hanging', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  laptop = hall.createDesk('desk');
  await laptop.start();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  render(<ConsoleApp onSignIn={() => {}} />);
  fireEvent.change(screen.getByLabelText('Tournament name'), { target: { value: 'Friday Cup' } });
  fireEvent.click(screen.getByRole('button', { name: 'Create tournament' }));
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  expect(screen.getByRole('heading', { name: 'Friday Cup' })).toBeTruthy();
});
