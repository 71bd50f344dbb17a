/*
 * Checks the team form without an event against mocked backend calls: a lost answer must not lead
 * to a second creation, and the feed must hear of a new team early. The form's own steps run for
 * real.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { fetchMyTeam } from '../../backend/teams/myTeam';
import { createTeam } from '../../backend/teams/playerTeams';
import { MakeTeamForm } from './MakeTeamForm';

vi.mock('../../backend/teams/myTeam', () => ({ fetchMyTeam: vi.fn() }));
vi.mock('../../backend/teams/playerTeams', () => ({ createTeam: vi.fn(), createTeamAndRegister: vi.fn() }));
// No deck is playable here, which doesn't block the button, because a deck is needed only with an
// event.
vi.mock('./useDeckForEvent', () => ({ useDeckForEvent: () => ({ playable: null }) }));

test('a team whose making got no answer is there at the second press, not "already taken"', async () => {
  vi.mocked(createTeam).mockRejectedValue(new Error('offline'));
  // The first lookup, right after the failed creation, fails as well, so the form shows its alert.
  // The second press looks up again and finds the team.
  vi.mocked(fetchMyTeam)
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue({
      team: { name: 'Pier Spinners', myPos: 1, members: [], invites: [{ handle: 'dino' }] },
    } as never);
  render(<MakeTeamForm currentTeam={null} onClose={() => {}} onDone={() => {}} />);
  // Typed with two spaces, while the stored name has one: the lookup matches only because the form
  // cleans the name first.
  fireEvent.change(screen.getByLabelText('Team name'), { target: { value: 'Pier  Spinners' } });
  const press = () => fireEvent.click(screen.getByRole('button', { name: 'Create the team' }));
  press();
  await screen.findByRole('alert');
  press();
  await screen.findByRole('heading', { name: 'Team created' });
  screen.getByText('@dino');
  // The second press was answered by the lookup alone.
  expect(createTeam).toHaveBeenCalledTimes(1);
});

test('the events know of a new team before its receipt is closed', async () => {
  vi.mocked(createTeam).mockResolvedValue({ status: 'created', teamName: 'Quay Sharks', members: [], leftTeam: null });
  const events = vi.fn();
  window.addEventListener('kvt:feed-changed', events);
  render(<MakeTeamForm currentTeam={null} onClose={() => {}} onDone={() => {}} />);
  fireEvent.change(screen.getByLabelText('Team name'), { target: { value: 'Quay Sharks' } });
  fireEvent.click(screen.getByRole('button', { name: 'Create the team' }));
  await screen.findByRole('heading', { name: 'Team created' });
  // "Done" was never pressed, so the one event came from the sending itself.
  expect(events).toHaveBeenCalledTimes(1);
});
