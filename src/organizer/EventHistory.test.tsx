/*
 * Clicks Delete twice on a history card with one event and a mocked backend. The first time the
 * read of the posts fails, so an alert must come and no question. The second time it answers, and
 * the question must name the post and its sign-ups; confirm answers no, so nothing may be deleted.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { fetchOrgDashboard } from '../backend/communities/orgDashboard';
import { deleteOrgTournament } from '../backend/events/tournaments';
import { EventHistoryCard } from './EventHistory';

vi.mock('../backend/events/tournaments', () => ({
  listOrgTournaments: async () => [{ id: 'e1', name: 'Test copy', createdAt: null, status: 'live', published: false }],
  deleteOrgTournament: vi.fn(),
}));
vi.mock('../backend/communities/orgDashboard', () => ({ fetchOrgDashboard: vi.fn() }));

test('nobody deletes a post with its sign-ups without being told', async () => {
  const confirm = vi.fn(() => false);
  const alert = vi.fn();
  vi.stubGlobal('confirm', confirm);
  vi.stubGlobal('alert', alert);
  // Only Spring Cup belongs to the listed event e1. Autumn Cup hangs on e2, and its line after the
  // first would break the end of the pattern below.
  const eventsList = [
    { title: 'Spring Cup', tournamentId: 'e1', goingCount: 23 },
    { title: 'Autumn Cup', tournamentId: 'e2', goingCount: 4 },
  ];
  // The answers are used up in order, one for each click: first the failure, then the list.
  vi.mocked(fetchOrgDashboard)
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValueOnce({ eventsList } as Awaited<ReturnType<typeof fetchOrgDashboard>>);
  render(<EventHistoryCard orgId="org" onOpenEvent={async () => {}} />);

  fireEvent.click(await screen.findByRole('button', { name: 'Delete' }));
  await expect.poll(() => alert).toHaveBeenCalledOnce();
  expect(confirm).not.toHaveBeenCalled();

  // The event is still listed, since the failed attempt ended before anything was taken out.
  fireEvent.click(await screen.findByRole('button', { name: 'Delete' }));
  await expect.poll(() => confirm).toHaveBeenCalledOnce();
  expect(confirm).toHaveBeenCalledWith(
    expect.stringMatching(
      /^Delete “Test copy”\?.*\n\n⚠ Its post “Spring Cup” goes from the events board, too, with 23 sign-ups\.$/s,
    ),
  );
  expect(deleteOrgTournament).not.toHaveBeenCalled();
});
