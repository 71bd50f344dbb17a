/*
 * Runs the update dialog against a desk whose cloud refuses the call, and checks that the reason
 * reaches the reader. The path goes from the button through the real officialTeams store and back
 * into the dialog.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { expect, test } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import type { ServerTeam } from '../../../backend/teams/topTeams';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { UpdateOfficialTeamDialog } from './UpdateOfficialTeamDialog';

test('a refused update says why', async () => {
  // Every call of this kind is refused with the same message, whichever function the store asks
  // for; the rest of the cloud remains the in-memory one.
  const callTopTeamsRpc = async () => ({ kind: 'refused' as const, message: 'That team was disbanded.' });
  const hall = createHall({ cloud: { ...createMemoryCloud(() => 1).cloud, callTopTeamsRpc } });
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  desk.session.team.makeTeamEvent();
  desk.session.team.addTeams([{ id: 'red', name: 'Red', members: [{ name: 'Ana' }] }]);
  const team = { id: 't', name: 'Red', members: [] } as Partial<ServerTeam> as ServerTeam;
  // The dialog gets its store by props, so this wrapper subscribes and passes the current session
  // on. With a fixed session, a note set after the click would not be drawn.
  function Dialog() {
    const now = useSyncExternalStore(desk.store.subscribe, () => desk.session);
    return <UpdateOfficialTeamDialog t={now.tournament!} store={now} id="red" team={team} onClose={() => {}} />;
  }
  render(<Dialog />);
  fireEvent.click(screen.getByRole('button', { name: 'Update the official team' }));
  // The click starts asynchronous work that nothing here can await directly; settling inside act
  // lets it finish and React redraw before the check.
  await act(() => hall.settle());
  // The dialog has no wording of its own that begins with “Not saved:”, so this text shows that it
  // passed on what the store said.
  expect(screen.getByText('Not saved: That team was disbanded.')).toBeTruthy();
});
