import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import { findTeamNote } from '../../../engine/model/findInEvent';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { WithdrawTeamDialog } from './WithdrawTeamDialog';

test('a team that leaves keeps the result that another laptop has just entered', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const eventId = north.session.create('Team Cup', defaultTournamentConfig());
  const { team } = north.session;
  team.makeTeamEvent(undefined, { koOnly: true });
  team.addTeams(['Red', 'Blue'].map((name) => ({ name, members: [] })));
  const [id] = north.session.tournament!.players.map((player) => player.id);
  await team.startStraightKnockout(north.session.tournament!.players.map((player) => player.id));
  await hall.pass(5000);
  await south.session.openCloud(eventId);
  await hall.settle();
  const match = () => north.session.tournament!.rounds[0]!.matches[0]!;
  south.session.team.setResult(match().id, 2, 1);
  await south.session.syncNow();

  const onClose = vi.fn();
  const { session } = north;
  render(<WithdrawTeamDialog t={session.tournament!} store={session} id={id!} regNo={new Map()} onClose={onClose} />);
  fireEvent.change(screen.getByLabelText(/^Type the team name/), { target: { value: 'red' } });
  fireEvent.click(screen.getByRole('button', { name: 'Withdraw Red' }));
  await act(() => hall.settle());
  expect(onClose).toHaveBeenCalled();
  expect([match().pointsA, match().pointsB]).toEqual([2, 1]);
  expect(findTeamNote(north.session.tournament!, match().id)?.forfeit).toBeUndefined();
});
