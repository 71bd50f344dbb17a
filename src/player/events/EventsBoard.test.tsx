/*
 * Checks that the board works out the sign-up window anew at each render, so a card moves from its
 * opening time to a button although the event itself has not changed.
 */
import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import type { EventFeedItem } from '../../backend/events/eventFeed';
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import EventsBoard from './EventsBoard';

const CUP = {
  id: 'cup',
  title: 'Friday Cup',
  status: 'upcoming',
  preregOpensAt: '2026-03-01T10:00:00Z',
} as EventFeedItem;

const read = { error: null, isReading: false, reload: async () => undefined, setData: () => {} };
/** Read again, an event that says the same is the same object. */
const board = () => (
  <EventsBoard account={{ ...read, data: {} as PlayerAccount }} feed={{ ...read, data: [CUP] }} focusEvent={null} />
);

test('whoever looks at the board again when the sign-up has opened can sign up', async () => {
  // Only Date is faked. Real timers keep running, which findByText needs for its waiting. The
  // clock starts one second before the opening.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(CUP.preregOpensAt!) - 1000 });
  vi.stubGlobal('fetch', async () => Response.json([CUP]));
  const { rerender } = render(board());
  await screen.findByText(/^Pre-registration opens/);
  // Moving the clock renders nothing by itself; the rerender below stands for the player's next
  // look.
  vi.setSystemTime(CUP.preregOpensAt!);
  rerender(board());
  expect(screen.getByRole('button', { name: 'Pre-register' })).toBeTruthy();
});
