import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import type { EventTeams, RegisteredTeam } from '../../../backend/teamRegistrations';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { TeamsTab } from '../roster/TeamsTab';

const registration: Partial<RegisteredTeam> = {
  team: { id: 'red', slug: 'red', name: 'Red', logoUrl: null, status: 'unofficial', registeredOrg: null },
  complete: true,
  reserveRequired: false,
  members: ['Ana', 'Ben', 'Cem'].map((name, pos) => {
    return { pos, name, role: 'player', handle: name, displayName: null, account: true, deck: null };
  }),
  lineup: [],
  joinedAfter: [],
  pendingInvites: [],
  conflicts: [],
};

test('a check-in that did not reach the server can be sent after a reload, and a removed entry frees the team', async () => {
  const hall = createHall({
    cloud: {
      ...createMemoryCloud(() => 1).cloud,
      findBoardPost: async () => ({ id: 'post', status: 'upcoming', accepting: true }),
      findBoardPostStrict: async () => ({ id: 'post', status: 'upcoming', accepting: true }),
      listEventTeams: async () =>
        ({ eventId: 'post', gate: { reserveRequired: false }, teams: [registration] }) as unknown as EventTeams,
      callTopTeamsRpc: async () => ({ kind: 'unavailable' }),
      checkinTeamRegistration: async () => {
        throw new Error('offline');
      },
    },
  });
  vi.stubGlobal('confirm', () => true);
  const press = async (name: string) => {
    fireEvent.click(screen.getByRole('button', { name }));
    await act(() => hall.settle());
  };
  async function show(desk: ReturnType<typeof hall.createDesk>) {
    function Tab() {
      const session = useSyncExternalStore(desk.store.subscribe, desk.store.getState);
      return <TeamsTab t={session.tournament!} store={session} onNext={{ label: 'Groups', go: () => {} }} />;
    }
    render(<Tab />);
    await act(() => hall.settle());
  }

  const desk = hall.createDesk('north');
  await desk.start();
  const id = desk.session.create('Team Cup', defaultTournamentConfig());
  await desk.session.team.convertToTeams({ size: 3 });
  await hall.pass(2000);
  await show(desk);
  await press('Check in');
  await press('Check in team');
  await hall.pass(5000);
  cleanup();

  const reloaded = hall.createDesk('north', desk.kill());
  await reloaded.start();
  await reloaded.session.openLocal(id);
  await show(reloaded);
  await press('Mark checked in as T1');
  await press('Remove');
  expect(screen.getByRole('button', { name: 'Check in' })).toBeTruthy();
});
