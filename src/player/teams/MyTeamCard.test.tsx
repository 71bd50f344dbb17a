/*
 * Renders the team card against mocked backend calls and checks what stays on screen when the card
 * reads again. The tests put the server's state into one shared object through hear, which then
 * announces a feed change inside act, so the card has read it before the next assertion. Teams are
 * made through the real form, and requests from elsewhere arrive through askTeamCard. Two of the
 * tests let a request fail and then let a later read show that it worked after all.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { notifyFeedChanged } from '../../backend/events/eventFeed';
import type { MyTeam } from '../../backend/teams/myTeam';
import { MyTeamCard } from './MyTeamCard';
import { askTeamCard } from './teamRequests';

/**
 * Vitest lifts vi.mock above the imports, so the object that its factories read must be hoisted
 * too. It outlives a single test, which is why each test calls hear before it renders.
 */
const server = vi.hoisted(() => ({ my: null as unknown, isGone: false }));
vi.mock('../../backend/teams/myTeam', () => ({ fetchMyTeam: async () => server.my, peekMyTeam: () => null }));
vi.mock('../../backend/teams/playerTeams', () => ({
  createTeam: async () => {
    if (server.isGone) throw new Error('offline');
    const members = [{ handle: 'dino', name: 'Dino', status: 'declined_recently' }];
    return { status: 'created', teamName: 'Quay Sharks', members, leftTeam: null };
  },
  setTeamEventDeck: () => Promise.reject(new Error('offline')),
}));
vi.mock('../../backend/players/playerDecks', () => ({
  listMyDecks: async () => ['Main', 'Spare'].map((name) => ({ id: name, name, combos: [] })),
  peekMyDecks: () => null,
}));

const sharks = { id: 'sharks', name: 'Quay Sharks', myRole: 'captain', members: [], invites: [], registrations: [] };

/** What others did, or this player on another phone, and the card reads again. */
async function hear(team: object | null) {
  server.my = { team, invites: [] } as unknown as MyTeam;
  await act(async () => notifyFeedChanged());
}
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));

async function makeSharks() {
  await hear(null);
  render(<MyTeamCard />);
  fireEvent.click(await screen.findByRole('button', { name: 'Create a team' }));
  // Two blanks are typed while the server's name has one. The card compares the sent name with the
  // read one exactly, so the receipt survives the next read only if the form passes on the name
  // with one blank.
  fireEvent.change(screen.getByLabelText('Team name'), { target: { value: 'Quay  Sharks' } });
  press('Create the team');
}

test.each([
  {
    who: 'joins another team',
    does: () => hear({ ...sharks, name: 'Pier Owls', myRole: 'player' }),
    sees: 'PIER OWLS',
  },
  { who: 'asks for their own', does: () => act(async () => askTeamCard({ show: true })), sees: 'QUAY SHARKS' },
])('the receipt of a new team stays when the card reads again; whoever $who sees that one', async ({ does, sees }) => {
  await makeSharks();
  await screen.findByText('declined this week — try again later');
  await hear(sharks);
  screen.getByText('declined this week — try again later');
  await does();
  screen.getByText(sees);
});

test('a team whose making got no answer takes the place of the form once it is read', async () => {
  server.isGone = true;
  await makeSharks();
  await screen.findByRole('alert');
  await hear(sharks);
  screen.getByText('QUAY SHARKS');
});

test('a deck whose saving got no answer reads as saved once it is, and the choice of another one stays open', async () => {
  const cup = { event: 'cup', title: 'Cup', open: true, onLineup: true, myDeck: { id: 'Main', name: 'Main' } };
  await hear({ ...sharks, registrations: [cup] });
  render(<MyTeamCard />);
  fireEvent.click(await screen.findByRole('button', { name: 'Change deck' }));
  fireEvent.click(await screen.findByLabelText(/Spare/));
  press('Save deck');
  await screen.findByRole('alert');
  // The saving itself was rejected, so the tick can come only from this read, in which the
  // registered deck equals the one still chosen.
  await hear({ ...sharks, registrations: [{ ...cup, myDeck: { id: 'Spare', name: 'Spare' } }] });
  screen.getByText('Saved ✓');
  fireEvent.click(screen.getByLabelText(/Main/));
  expect(screen.queryByText('Saved ✓')).toBeNull();
  screen.getByRole('button', { name: 'Save deck' });
});
