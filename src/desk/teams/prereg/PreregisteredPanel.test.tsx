/*
 * Runs the Teams tab against a scripted cloud and follows a registration through check-in,
 * editing, removal, undo and linking. The shared setup makes a team event with one signed-up team,
 * Red, and returns helpers that render the tab and press its buttons. Each test overrides only the
 * cloud calls or registration fields that matter to it. Work that has to be in place before the
 * first render, such as adding entries or loading links, is done between the setup and show.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { createHall, type Desk } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import type { EventTeams, LineupEntry, RegisteredTeam } from '../../../backend/teams/teamRegistrations';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import type { DeskCloud } from '../../store/context/deskCloud';
import { TeamsTab } from '../roster/TeamsTab';

/**
 * The handles are the names in lower case, so Ana is ana both online and at the desk.
 */
const lineup = ['Ana', 'Ben', 'Cem'].map((name): LineupEntry => ({ name, handle: name.toLowerCase(), role: 'player' }));

/** A laptop with a team event for which Red signed up online. */
async function openSignedUp(red: Partial<RegisteredTeam>, cloud: Partial<DeskCloud>) {
  // By default Red is complete, has no conflicts and has not been checked in, so the row can offer
  // a plain check-in.
  const registration: Partial<RegisteredTeam> = {
    team: { id: 'red', slug: 'red', name: 'Red', logoUrl: null, status: 'unofficial', registeredOrg: null },
    complete: true,
    reserveRequired: false,
    members: lineup.map((player, pos) => ({ ...player, pos, displayName: null, account: true, deck: null })),
    lineup: [],
    joinedAfter: [],
    pendingInvites: [],
    conflicts: [],
    ...red,
  };
  // This gate has no tournamentId, so the panel shows none of its lock controls unless a test
  // brings its own list.
  const teams = { eventId: 'post', gate: { reserveRequired: false }, teams: [registration] } as unknown as EventTeams;
  const hall = createHall({
    cloud: {
      ...createMemoryCloud(() => 1).cloud,
      findBoardPostStrict: async () => ({ id: 'post', status: 'upcoming', accepting: true }),
      listEventTeams: async () => teams,
      // Links to official teams are unavailable by default; a test about links replaces this call.
      callTopTeamsRpc: async () => ({ kind: 'unavailable' }),
      searchPlayerAccounts: async () => [],
      ...cloud,
    },
  });
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  await desk.session.team.convertToTeams({ size: 3 });
  await hall.pass(2000);
  // Questions put through confirm are answered with yes, so no press stops at one.
  vi.stubGlobal('confirm', () => true);

  return {
    hall,
    desk,
    async show(laptop: Desk) {
      // The session is read through the store's subscription, so the tab renders anew when the
      // desk changes, without the test passing new props.
      function Tab() {
        const session = useSyncExternalStore(laptop.store.subscribe, () => laptop.session);
        return <TeamsTab t={session.tournament!} store={session} onNext={{ label: 'Groups', go: () => {} }} />;
      }
      render(<Tab />);
      await act(() => hall.settle());
    },
    async press(name: string) {
      // getByRole throws when no button or more than one has the name, so each press also checks
      // that the choice is clear.
      fireEvent.click(screen.getByRole('button', { name }));
      await act(() => hall.settle());
    },
  };
}

test('a check-in that did not reach the server can be sent after a reload, and a removed entry frees the team', async () => {
  const { hall, desk, show, press } = await openSignedUp(
    {},
    {
      // The entry gets onto the desk's list, but the server never confirms it. From here on only
      // the desk knows of the check-in.
      checkinTeamRegistration: async () => {
        throw new Error('offline');
      },
    },
  );
  await show(desk);
  await press('Check in');
  await press('Check in team');
  await hall.pass(5000);
  cleanup();

  // The new desk starts from what kill hands over, so the unsent check-in must have been stored
  // and not just held in memory.
  const reloaded = hall.createDesk('north', desk.kill());
  await reloaded.start();
  await reloaded.session.openLocal(desk.session.tournament!.id);
  await show(reloaded);
  await press('Mark checked in as T1');
  // An unsent check-in counts only while its entry is in the event. With T1 removed, the team is
  // free to check in from the start.
  await press('Remove');
  expect(screen.getByRole('button', { name: 'Check in' })).toBeTruthy();
});

test('a substitute brings the deck picked online; who was left without one at the desk stays without', async () => {
  const checkedIn = { checkedInAt: '2026-03-07', entryId: 'entry', lineup, lineupSaved: true };
  const combos = [{ blade: 'Dran Sword' }];
  const { desk, show, press } = await openSignedUp(checkedIn, {
    // The server has a deck for every handle it is asked about, Ana and Ben included. That makes
    // it visible if the desk hands decks to players who were already on the entry.
    checkinTeamRegistration: async (_post, _team, _entry, handles) => ({
      conflicts: [],
      moved: [],
      auto: [],
      decks: handles.map((handle) => ({ handle, deck: { id: handle, name: 'Main', combos } })),
    }),
  });
  // The entry has the id that the registration names, and its three players have no decks at the
  // desk.
  desk.session.team.addTeams([
    { id: 'entry', name: 'Red', members: lineup.map(({ name, handle }) => ({ name, handle: handle! })) },
  ]);
  await show(desk);
  await press('Edit');
  // Dia takes the place of Cem, the third player. The handle is typed with its @, as people write
  // it.
  fireEvent.change(screen.getByLabelText('Player 3 name'), { target: { value: 'Dia' } });
  fireEvent.change(screen.getByLabelText('Player 3 handle'), { target: { value: '@dia' } });
  await press('Save team');
  const { members } = desk.session.tournament!.teams!.entry!;
  expect(members.map(({ name, deck }) => [name, deck])).toEqual([
    ['Ana', undefined],
    ['Ben', undefined],
    ['Dia', combos],
  ]);
});

test('whom the desk took onto its own team comes onto the lineup when that is the team that signed up', async () => {
  const checkin = vi.fn<DeskCloud['checkinTeamRegistration']>(async () => {
    return { conflicts: [], moved: [], auto: [], decks: null };
  });
  // Ana is reported as moved to a team called Red, which is here the very team that signed up.
  const conflicts = [{ name: 'Ana', handle: 'ana', team: 'Red', moved: true }];
  const { desk, show, press } = await openSignedUp({ conflicts }, { checkinTeamRegistration: checkin });
  desk.session.team.addTeams([{ name: 'Red', members: lineup.map(({ name, handle }) => ({ name, handle: handle! })) }]);
  await show(desk);
  await press('Mark checked in as T1');
  // The fifth argument has to name Ana as a move and still list all three players, so the conflict
  // does not cost her the place.
  expect(checkin.mock.lastCall![4]).toMatchObject({ lineup, move: ['ana'] });
});

const linkedTo = (entryId: string) => ({ links: [{ entryId, team: { id: 'red', name: 'Red' } }], can_edit: true });

test('a link to an entry that is out is no check-in: the team comes onto the list anew', async () => {
  const callTopTeamsRpc = async () => ({ kind: 'ok' as const, data: linkedTo('old') });
  const { desk, show } = await openSignedUp({}, { callTopTeamsRpc });
  desk.session.team.addTeams([{ id: 'old', name: 'Red', members: [] }]);
  // The entry is out of the event but the server's link still points to it, which is the state
  // under test.
  desk.session.team.removeBeforeStart('old');
  // The links are loaded before the tab is shown; otherwise the missing "Linked to T1" would prove
  // nothing.
  await desk.session.officialTeams.load();
  await show(desk);
  expect(screen.getByRole('button', { name: 'Check in' })).toBeTruthy();
  expect(screen.queryByText(/Linked to T1/)).toBeNull();
});

test('a removed team frees its players with "Undo", which unlinks it first', async () => {
  const calls: string[] = [];
  const { desk, show, press } = await openSignedUp(
    { checkedInAt: '2026-03-07', entryId: 'old', lineup, lineupSaved: true },
    {
      callTopTeamsRpc: async (name) => {
        // Both kinds of call go into one list, so their order can be compared at the end.
        calls.push(name);
        return { kind: 'ok', data: name === 'link_official_teams' ? {} : linkedTo('old') };
      },
      undoTeamCheckin: async () => void calls.push('undo'),
    },
  );
  desk.session.team.addTeams([{ id: 'old', name: 'Red', members: [] }]);
  await desk.session.officialTeams.load();
  await show(desk);
  // While the entry is still in the event, there is no check-in to undo.
  expect(screen.queryByRole('button', { name: 'Undo' })).toBeNull();
  await press('Remove');
  await press('Undo');
  // Status reads may come at any point and are left out. What remains must be the unlinking and
  // then the undo.
  expect(calls.filter((name) => name !== 'team_event_status')).toEqual(['link_official_teams', 'undo']);
  expect(screen.getByText("Red's check-in undone.")).toBeTruthy();
});

test('a link that moves to another entry is followed by a new look at the sign-ups', async () => {
  // The cloud call reads this variable each time it runs, so changing it later moves the link for
  // the next refresh.
  let entryId = 'one';
  const listEventTeams = vi.fn(async () => null);
  const { desk, hall, show } = await openSignedUp(
    {},
    {
      listEventTeams,
      callTopTeamsRpc: async () => ({ kind: 'ok', data: { links: [{ entryId, team: { id: 'red', name: 'Red' } }] } }),
    },
  );
  await desk.session.officialTeams.load();
  await show(desk);
  // Reads made while loading and rendering are forgotten, so the count below belongs to the moved
  // link alone.
  listEventTeams.mockClear();
  entryId = 'two';
  void desk.session.officialTeams.refresh();
  await act(() => hall.settle());
  // Exactly one read: none would leave the list stale, and more would mean that the refresh sets
  // itself off again.
  expect(listEventTeams).toHaveBeenCalledOnce();
});

test('who signed up shows as soon as the event that was made for their post has been linked to it', async () => {
  const linkBoardPost = vi.fn<DeskCloud['linkBoardPost']>(async () => 'ok');
  // Only the first attempt to link fails; later ones answer ok.
  linkBoardPost.mockRejectedValueOnce(new Error('offline'));
  const { desk, hall, show } = await openSignedUp(
    {},
    {
      findBoardPostStrict: async () =>
        linkBoardPost.mock.calls.length > 1 ? { id: 'post', status: 'live', accepting: true } : null,
      fetchBoardPostFormat: async () => ({ teamSize: 3, eventFormat: null, tournamentId: null, status: 'upcoming' }),
      linkBoardPost,
    },
  );
  void desk.session.runCommunityEvent('post', 'Team Night');
  await hall.settle();
  await show(desk);
  expect(screen.queryByRole('button', { name: 'Check in' })).toBeNull();
  // The retry comes within this second, and the tab must pick up the teams without being opened
  // again.
  await act(() => hall.pass(1000));
  expect(screen.getByRole('button', { name: 'Check in' })).toBeTruthy();
});

test('once sign-up is locked one button leads on, before round 1 and after it', async () => {
  // A gate with a tournamentId, closed and with a lock time, is what makes the panel offer its own
  // way on.
  const gate = { tournamentId: 'cup', open: false, lockedAt: '2026-03-07' };
  const { desk, show } = await openSignedUp({}, { listEventTeams: async () => ({ gate, teams: [] }) as never });
  await show(desk);
  const { team } = desk.session;
  // Both the tab and the panel can lead on. Counting the buttons catches two at once, and
  // getAllByRole already fails on none.
  const countNext = () => screen.getAllByRole('button', { name: 'Next: Groups →' }).length;
  expect(countNext()).toBe(1);
  act(() => void team.addTeams(['Red', 'Blue', 'Gold'].map((name) => ({ name, members: [] }))));
  expect(countNext()).toBe(1);
  team.draw(1);
  await act(async () => {
    await team.startRoundRobin();
  });
  expect(desk.session.tournament!.rounds).toHaveLength(1);
  expect(countNext()).toBe(1);
});
