/*
 * Checks the withdraw dialog while two desks share one event through an in-memory cloud. The
 * helper builds the event on north, opens it on south and renders the dialog on north; each test
 * then lets south enter a result before north presses the button. One test expects the withdrawal
 * to go through with that result kept, the other expects a refusal because the announced terms no
 * longer hold.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { createHall, type Desk } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import { findTeamNote } from '../../../engine/model/findInEvent';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { WithdrawTeamDialog } from './WithdrawTeamDialog';

/** Two laptops with the same event of two teams: the first one is about to let Red go. */
async function openOnNorth(start: (team: Desk['session']['team'], ids: string[]) => Promise<unknown>, koOnly = false) {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const eventId = north.session.create('Team Cup', defaultTournamentConfig());
  const { team } = north.session;
  team.makeTeamEvent(undefined, { koOnly });
  team.addTeams(['Red', 'Blue'].map((name) => ({ name, members: [] })));
  const ids = north.session.tournament!.players.map((player) => player.id);
  // `start` must answer null, so an event that refuses to start stops the test here and not in a
  // later assertion.
  expect(await start(team, ids)).toBeNull();
  await hall.pass(5000);
  await south.session.openCloud(eventId);
  await hall.settle();

  const onClose = vi.fn();
  const { session } = north;
  render(
    <WithdrawTeamDialog t={session.tournament!} store={session} id={ids[0]!} regNo={new Map()} onClose={onClose} />,
  );
  // `red` passes for `Red` because the dialog compares without case; until the names match, the
  // button is disabled.
  fireEvent.change(screen.getByLabelText(/^Type the team name/), { target: { value: 'red' } });
  async function withdraw() {
    fireEvent.click(screen.getByRole('button', { name: 'Withdraw Red' }));
    await act(() => hall.settle());
  }
  return { north, south, onClose, withdraw };
}

test('a team that leaves keeps the result that another laptop has just entered', async () => {
  const { north, south, onClose, withdraw } = await openOnNorth((team, ids) => team.startStraightKnockout(ids), true);
  // Looked up anew on each call, since the desk's tournament may be another object after a sync.
  const match = () => north.session.tournament!.rounds[0]!.matches[0]!;
  void south.session.team.setResult(match().id, 2, 1);
  await south.session.syncNow();
  await withdraw();
  expect(onClose).toHaveBeenCalled();
  expect([match().pointsA, match().pointsB]).toEqual([2, 1]);
  expect(findTeamNote(north.session.tournament!, match().id)?.forfeit).toBeUndefined();
});

test('nobody leaves on other terms than the form has named', async () => {
  const { north, south, onClose, withdraw } = await openOnNorth((team) => {
    team.draw(1);
    return team.startRoundRobin();
  });
  // Two teams in one round robin leave a single match, so south's 2–1 result brings the count from
  // 1 to 0 and changes the sentence.
  expect(screen.getByText(/get the win \(W\/O\) for the 1 match left/)).toBeTruthy();
  void south.session.team.setResult(south.session.tournament!.rounds[0]!.matches[0]!.id, 2, 1);
  await south.session.syncNow();
  await withdraw();
  expect(screen.getByRole('alert').textContent).toMatch(/^The event changed while syncing/);
  expect(onClose).not.toHaveBeenCalled();
  expect(north.session.tournament!.players[0]!.droppedRound).toBeUndefined();
});
