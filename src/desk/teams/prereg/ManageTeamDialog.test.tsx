/*
 * Drives the rendered dialog on one laptop while a second laptop holds the same event, to check
 * that neither side undoes the other's work. The shared setup joins both to one in-memory cloud
 * and answers the staff view from a mock. The first two tests make the other laptop's edit inside
 * a mocked server call, so it lands while the dialog still waits for the answer. The last one
 * checks that typed text survives a change elsewhere in the dialog.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import {
  fetchStaffTeamView,
  listStaffTeamMemberDecks,
  staffSetTeamDeck,
  staffSetTeamRole,
  type StaffTeamView,
} from '../../../backend/teams/teamRegistrations';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { ManageTeamDialog } from './ManageTeamDialog';

// The rest of the module stays real, so teamErrorMessage still works in the dialog.
vi.mock('../../../backend/teams/teamRegistrations', async (original) => ({
  ...(await original<object>()),
  fetchStaffTeamView: vi.fn(),
  listStaffTeamMemberDecks: vi.fn(),
  staffSetTeamDeck: vi.fn(),
  staffSetTeamRole: vi.fn(),
}));

const deck = { id: 'storm', name: 'Storm', combos: [{ blade: 'Dran Sword', ratchet: '3-60', bit: 'Flat' }] };

/** Two laptops with the same event. The dialog is open on the first one for a team that is checked in. */
async function manageOnNorth() {
  // A direct network call fails at once, as it would offline.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Team Cup', defaultTournamentConfig());
  north.session.team.makeTeamEvent(undefined, { size: 3 });
  north.session.team.addTeams(
    ['red', 'blue'].map((team) => ({
      id: team,
      name: team,
      members: ['One', 'Two', 'Three'].map((name) => ({ name, handle: `${team}${name}` })),
    })),
  );
  // South opens the event from the cloud, so north's copy needs time to get there first.
  await hall.pass(5000);
  await south.session.openCloud(id);

  // The handles repeat those of the entry, such as redOne at pos 0, so both sides name the same
  // people.
  const members = ['One', 'Two', 'Three'].map((name, pos) => ({ pos, name, role: 'player', handle: `red${name}` }));
  vi.mocked(fetchStaffTeamView).mockResolvedValue({
    team: { id: 'team', name: 'red', status: 'unofficial', logoUrl: null },
    teamSize: 3,
    checkedInAt: '2026-05-01T10:00:00Z',
    entryId: 'red',
    canRename: true,
    members: members.map((member) => ({ ...member, account: true, onLineup: true, deck: null })),
    pendingInvites: [],
  } as unknown as StaffTeamView);
  const handlers = { onClose: () => {}, onChanged: () => {} };
  render(
    <ManageTeamDialog
      t={north.session.tournament!}
      store={north.session}
      postId="post"
      teamId="team"
      entry="red"
      {...handlers}
    />,
  );
  await screen.findByText(/Members/);
  // Several cards carry the same button; the first belongs to One, because cards follow the member
  // order.
  const press = (name: string) =>
    act(async () => {
      fireEvent.click(screen.getAllByRole('button', { name })[0]!);
      await hall.pass(1000);
    });
  return { north, south: south.session, press };
}

test('a deck chosen for one player leaves alone what another laptop changes on the team meanwhile', async () => {
  const { north, south, press } = await manageOnNorth();
  vi.mocked(listStaffTeamMemberDecks).mockResolvedValue([deck]);
  await press('Change deck');
  vi.mocked(staffSetTeamDeck).mockImplementation(async () => {
    // Only two of the three members are taken over, so south also drops Three, and the dialog must
    // not bring them back.
    const [one, two] = south.tournament!.teams!.red!.members;
    south.team.updateTeam('red', { members: [one!, { ...two!, name: 'Corrected There' }] });
    await south.syncNow();
    return { status: 'set', unchecked: null, deck: null, onTeam: null };
  });
  await press('Use this deck');
  const { members } = north.session.tournament!.teams!.red!;
  expect(members.map(({ name, deck: beys }) => [name, beys?.length ?? 0])).toEqual([
    ['One', 1],
    ['Corrected There', 0],
  ]);
});

test('a team that is back among the sign-ups stays in the event when another laptop has paired round 1', async () => {
  const { north, south, press } = await manageOnNorth();
  vi.stubGlobal('confirm', () => true);
  // Round 1 is paired before the answer says that the team went back to the sign-ups, so north
  // learns of both at nearly the same moment.
  vi.mocked(staffSetTeamRole).mockImplementation(async () => {
    south.team.draw(1);
    expect(await south.team.startRoundRobin()).toBeNull();
    await south.syncNow();
    return { status: 'updated', unchecked: { entry: 'red' }, deck: null, onTeam: null };
  });
  await press('Make ★');
  const { players, rounds } = north.session.tournament!;
  // Without a droppedRound the player is still in, so the pairing made on south keeps its team.
  expect([rounds.length, players[0]!.droppedRound]).toEqual([1, undefined]);
});

test('a new name that is half typed outlasts another change of the team', async () => {
  const { press } = await manageOnNorth();
  vi.stubGlobal('confirm', () => true);
  vi.mocked(staffSetTeamRole).mockResolvedValue({ status: 'updated', unchecked: null, deck: null, onTeam: null });
  // The same element is read again at the end, so a field that was mounted anew or reset would
  // fail the test.
  const field = screen.getByLabelText('Team name');
  fireEvent.change(field, { target: { value: 'Crimson' } });
  await press('Make ★');
  expect(field).toHaveProperty('value', 'Crimson');
});
