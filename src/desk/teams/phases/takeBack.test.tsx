/*
 * Plays through team events on simulated desks and checks what the phase screens do when results
 * change behind an action. The first test reopens a match of an earlier Swiss round and expects
 * the next pairing to be refused. The second has one desk score a match while the other is being
 * asked whether to take the round back. Both check the screen as well as the stored event.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { createHall, type Desk } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import type { TeamEvent } from '../../../engine/model/event';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { GroupsTab } from './GroupsTab';
import { SwissTab } from './SwissTab';
import { TeamKnockoutTab } from './TeamKnockoutTab';

/**
 * Reads the ids when called, so the event and its teams must exist by then.
 */
const teamsOf = ({ session }: Desk) => session.tournament!.players.map(({ id }) => id);

test('a match of an earlier round that another laptop reopened is named, and holds the next Swiss round back', async () => {
  const desk = createHall().createDesk('north', new Map(), null);
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team } = desk.session;
  team.makeTeamEvent();
  team.setPhases({ first: 'swiss', ko: true });
  team.addTeams(['Red', 'Blue', 'Gold', 'Green'].map((name) => ({ name, members: [] })));
  await team.startSwiss({ teams: 4, rounds: 3 });
  // Gives each match of the round a 2:1 result. Rounds count from 1 and the array from 0, hence
  // the minus one.
  const finish = (round: number) => {
    for (const { id } of desk.session.tournament!.rounds[round - 1]!.matches) void team.setResult(id, 2, 1);
  };
  finish(1);
  await team.pairSwissRound({ round: 2 });
  // Round 2 is already paired at this point, so finishing it leaves the reopened match of round 1
  // as the one thing in the way.
  void team.reopen(desk.session.tournament!.rounds[0]!.matches[0]!.id);
  finish(2);
  // The store answers a refusal with a text instead of throwing, and the text must name round 1,
  // not the latest round.
  expect(await team.pairSwissRound({ round: 3 })).toMatch(/^Round 1 still has 1 open match/);
  const event = desk.session.tournament as TeamEvent;
  render(<SwissTab t={event} store={desk.session} onGoKnockout={() => {}} />);
  // The button is still there because 2 of 3 rounds are paired; only the open result disables it.
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Pair round 3' }).disabled).toBe(true);
  // Clicking the entry for the open match must lead to the round it belongs to, although round 2
  // is the latest.
  fireEvent.click(screen.getByRole('button', { name: /^Round 1 · .* vs / }));
  expect(screen.getByRole('dialog', { name: 'Swiss · Round 1' })).toBeTruthy();
});

test.each([
  {
    Tab: GroupsTab,
    button: 'Take back round 1',
    async start(desk: Desk) {
      desk.session.team.draw(1);
      await desk.session.team.startRoundRobin();
    },
    answer: 'A round-1 match has already started or has a score — it can no longer be taken back.',
  },
  {
    Tab: TeamKnockoutTab,
    button: 'Undo start',
    start: (desk: Desk) => desk.session.team.startStraightKnockout(teamsOf(desk)),
    answer: 'A knockout match has already started — it can no longer be taken back.',
  },
])('"$button" hears what another laptop scores while its question stands', async ({ Tab, button, start, answer }) => {
  // Both desks share one in-memory cloud, which is how a result entered on south can reach north.
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Team Cup', defaultTournamentConfig());
  // The button's label also selects the event type, so renaming that label in the table means
  // changing it here too.
  north.session.team.makeTeamEvent(undefined, { koOnly: button === 'Undo start' });
  north.session.team.addTeams(['Red', 'Blue', 'Gold', 'Green'].map((name) => ({ name, members: [] })));
  await start(north);
  // South opens the event by its id from the cloud, so north's start needs time to arrive there
  // first.
  await hall.pass(5000);
  await south.session.openCloud(id);
  await hall.settle();

  const matchId = south.session.tournament!.rounds[0]!.matches[0]!.id;
  // Stands in for the browser's question: south scores and begins to sync before the answer is
  // yes. A confirm must return at once, so that work is only begun here and finishes when the hall
  // settles.
  vi.stubGlobal('confirm', () => {
    void south.session.team.setResult(matchId, 2, 1);
    void south.session.syncNow();
    return true;
  });
  // Subscribes to north's store so that the screen renders again when the session changes; fixed
  // props would keep showing the event as it was before the sync.
  function Screen() {
    const session = useSyncExternalStore(north.store.subscribe, () => north.session);
    return <Tab t={session.tournament as TeamEvent} store={session} onGoKnockout={() => {}} />;
  }
  render(<Screen />);
  fireEvent.click(screen.getByRole('button', { name: button }));
  await act(() => hall.settle());
  expect(screen.getByRole('alert').textContent).toBe(answer);
  // South's score is now on north and the round still exists, so the result was not lost to the
  // take-back.
  expect(north.session.tournament!.rounds[0]!.matches[0]!.pointsA).toBe(2);
  // Opening a match clears the refusal, since it may be the very match that the refusal was about.
  fireEvent.click(screen.getAllByRole('button', { name: /Red|Blue/ })[0]!);
  expect(screen.queryByText(answer)).toBeNull();
});
