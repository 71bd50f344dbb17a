/*
 * Renders the dashboard on a fake clock, with a board that is empty at the first read and holds a
 * post at later ones. The post must appear after a minute without a click.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { fetchOrgDashboard, type OrgDashboard } from '../backend/communities/orgDashboard';
import { OrgDashboardScreen } from './OrgDashboardScreen';

// The other reads answer with nothing, so the title of the post can come from the board only.
vi.mock('../backend/communities/communities', () => ({ listCommunityMembers: async () => [] }));
vi.mock('../backend/communities/organizations', () => ({ fetchOrganization: async () => null }));
vi.mock('../backend/communities/orgDashboard', () => ({ fetchOrgDashboard: vi.fn() }));
vi.mock('../backend/events/tournaments', () => ({ listOrgTournaments: async () => [] }));

test('an event that another laptop posts shows within a minute', async () => {
  // Set before the render, so that the timer for the repeated read belongs to the fake clock.
  vi.useFakeTimers();
  const board = { events: 0, upcoming: 0, rsvps: 0, eventsList: [] } as unknown as OrgDashboard;
  const post = { id: 'p1', title: 'Winter Clash', status: 'upcoming', goingCount: 3 };
  // The first read uses up the empty board; however many follow, they get the one with the post.
  vi.mocked(fetchOrgDashboard)
    .mockResolvedValueOnce(board)
    .mockResolvedValue({ ...board, eventsList: [post] } as OrgDashboard);
  const nothing = async () => {};
  const does = { onRunEvent: nothing, onPrepareEvent: nothing, onOpenEvent: nothing, onSaveBranding: nothing };
  const starts = { onCreateEvent: nothing, onDeleteLocal: nothing, onCopyRoster: nothing };
  const slots = { deviceEvents: null, account: null };
  render(<OrgDashboardScreen orgId="org" orgName="Owls" verified {...does} {...starts} {...slots} />);
  await act(() => vi.advanceTimersByTimeAsync(1000));
  // An expectation of its own: getByText throws when the empty list isn't shown.
  screen.getByText('Your events (0)');
  // The async form also lets promises settle while the clock moves, so the answer to the repeated
  // read is rendered by the next line.
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(screen.getByText('Winter Clash')).toBeTruthy();
});
