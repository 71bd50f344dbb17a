/*
 * Tests the roster tab through its screen: forms are opened, typed into and saved, and the event
 * in the desk's session is then checked. showTeams builds the common start, a team event with Red,
 * Blue and Gold of three players each, and hands back functions that read the current event. The
 * small helpers find rows, buttons and fields by what a user reads, so a changed label breaks
 * them. Tests about two laptops add a second desk on a shared in-memory cloud, where one desk has
 * to sync before the other can notice anything.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import type { EventTeamMember } from '../../../engine/model/event';
import { isOutOfEvent } from '../../../engine/model/findInEvent';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { TOO_LATE_TEXT } from '../draft/teamDraft';
import { TeamsTab } from './TeamsTab';

/** The tab on a laptop, a guest's unless another one is given, with three teams of three. */
async function showTeams(desk = createHall().createDesk('north', new Map(), null)) {
  // The steps depend on each other: the desk must run before it can create an event, the event
  // must become a team event before it takes teams, and all of it is done before the first render.
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team } = desk.session;
  team.makeTeamEvent(undefined, { size: 3 });
  // Handles follow the pattern RedOne, BlueTwo, GoldThree. The teams are added in this order, so
  // players[0], [1] and [2] are Red, Blue and Gold in the tests below.
  team.addTeams(
    ['Red', 'Blue', 'Gold'].map((name) => ({
      name,
      members: ['One', 'Two', 'Three'].map((player) => ({ name: `${name} ${player}`, handle: `${name}${player}` })),
      captain: 0,
    })),
  );
  // Subscribes to the store as the real screen must: changes that a test makes directly on the
  // session reach the rendered tab as new props.
  function Tab() {
    const session = useSyncExternalStore(desk.store.subscribe, () => desk.session);
    return <TeamsTab t={session.tournament!} store={session} onNext={{ label: 'Groups', go: () => {} }} />;
  }
  render(<Tab />);
  // A function and not a value, because the tournament is to be read anew after each action. idOf
  // and membersOf build on it and show the current state as well.
  const event = () => desk.session.tournament!;
  const idOf = (name: string) => event().players.find(({ displayName }) => displayName === name)!.id;
  return { team, event, idOf, membersOf: (name: string) => event().teams![idOf(name)]!.members };
}

/**
 * Each team has its own Edit button, so queries are bound to the list item around the name. The
 * name must appear in exactly one span, or getByText throws.
 */
const row = (name: string) => within(screen.getByText(name, { selector: 'span' }).closest('li')!);
/**
 * A string has to match the whole accessible name: "Add team" in the form is not confused with "+
 * Add team" on the tab.
 */
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }));
/** The form asks the other laptops first. */
const save = () => act(async () => press('Save team'));
/**
 * Sets the whole value in one change event and does not move the focus. A test that depends on the
 * focus handlers of a field has to fire them itself.
 */
const type = (label: string, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } });

/**
 * Pairs the event and starts round 1, which closes the roster to new teams. The teams must be
 * drawn first; null from startRoundRobin is taken as success. Running both inside act lets the tab
 * render the new round before the test goes on.
 */
async function startRoundOne({ team }: Awaited<ReturnType<typeof showTeams>>) {
  await act(async () => {
    team.draw(1);
    expect(await team.startRoundRobin()).toBeNull();
  });
}

test('somebody who plays for another team is found, and comes over only after two questions', async () => {
  const { membersOf } = await showTeams();
  const confirm = vi.fn(() => true);
  vi.stubGlobal('confirm', confirm);
  fireEvent.click(row('Red').getByRole('button', { name: 'Edit' }));
  type('Player 3 name', 'Ben');
  type('Player 3 handle', '@bluetwo');
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Save team' }).disabled).toBe(true);
  press('Move them here…');
  expect(confirm).toHaveBeenCalledTimes(2);
  await save();
  expect(membersOf('Red').map(({ handle }) => handle)).toEqual(['RedOne', 'RedTwo', 'bluetwo']);
  expect(membersOf('Blue').map(({ name }) => name)).toEqual(['Blue One', 'Blue Three']);
  expect(await screen.findByText(/Moved @bluetwo from T2 Blue — it has 2 players now/)).toBeTruthy();
});

test.each([
  { handles: ['@re', '@', '@b', '@ben'], keeps: false, because: 'the beys were the other player’s' },
  { handles: ['@redonee', '@redone'], keeps: true, because: 'a slip was mended' },
  { handles: ['@red', ''], keeps: true, because: 'it is the same player, without an account' },
  { handles: [], keeps: true, because: 'only the name was corrected' },
])('a handle typed as $handles: $because', async ({ handles, keeps }) => {
  const { team, idOf, membersOf } = await showTeams();
  const [first, ...others] = membersOf('Red');
  const deck = [{ blade: 'Dran Sword' }];
  // The deck is put on the roster before the form opens, so that the draft starts with it.
  act(() => team.updateTeam(idOf('Red'), { members: [{ ...first!, deck }, ...others] }));
  fireEvent.click(row('Red').getByRole('button', { name: 'Edit' }));
  type('Player 1 name', 'Ana');
  // The row takes its snapshot on focus, which a change event does not cause. Here it holds the
  // new name Ana together with the old handle and deck.
  fireEvent.focus(screen.getByLabelText('Player 1 handle'));
  for (const handle of handles) type('Player 1 handle', handle);
  await save();
  const [{ name, deck: beys }] = membersOf('Red') as [EventTeamMember];
  expect([name, beys !== undefined]).toEqual(['Ana', keeps]);
});

// The other laptop is played by a direct update on the same session while the form is open. It
// renames the first player and drops the second. The saved roster has two players, so the form
// must have followed both changes and still kept the name typed in the third row.
test('rows that another laptop changes follow while the form is open; what was typed here stays', async () => {
  const { team, idOf, membersOf } = await showTeams();
  fireEvent.click(row('Red').getByRole('button', { name: 'Edit' }));
  type('Player 3 name', 'Corrected Here');
  const [first, , third] = membersOf('Red');
  act(() => team.updateTeam(idOf('Red'), { members: [{ ...first!, name: 'Changed There' }, third!] }));
  await save();
  expect(membersOf('Red').map(({ name }) => name)).toEqual(['Changed There', 'Corrected Here']);
});

/** The tab on one laptop, while another one has the event open. */
async function showTeamsOnTwoLaptops() {
  // Network calls fail at once, so the desks can meet nowhere but in the memory cloud.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  const tab = await showTeams(north);
  // Passing time comes before south opens the event by its id, because north's event has to be in
  // the cloud by then.
  await hall.pass(5000);
  await south.start();
  await south.session.openCloud(tab.event().id);
  return { ...tab, south };
}

// The first save finds south's change and stops with a message in place of overwriting it; the
// second one goes through. Different players were changed on the two sides, so the result holds
// both: the first name from here, the second from there.
test('two laptops save the same team at once: the second sees what the first one saved, and both count', async () => {
  const { south, idOf, membersOf } = await showTeamsOnTwoLaptops();
  fireEvent.click(row('Red').getByRole('button', { name: 'Edit' }));
  type('Player 1 name', 'Corrected Here');
  const [first, ...others] = membersOf('Red');
  south.session.team.updateTeam(idOf('Red'), { members: [first!, { ...others[0]!, name: 'Changed There' }] });
  // Without this sync the form would have nothing to find when it asks the other laptops, and the
  // first save would pass straight away.
  await south.session.syncNow();
  await save();
  expect(screen.getByText(/Another laptop changed this team/)).toBeTruthy();
  await save();
  expect(membersOf('Red').map(({ name }) => name)).toEqual(['Corrected Here', 'Changed There']);
});

// Covers both ways of adding. The single form is refused because south has already saved Storm,
// and is cancelled. The pasted list loses Hornets, its button goes from 2 teams to 1, and a second
// press adds Lions alone.
test('two laptops add the same team at once: the second is told, and the team stands on the list once', async () => {
  const { south, event } = await showTeamsOnTwoLaptops();
  press('+ Add team');
  type('Team name', 'Storm');
  type('Player 1 name', 'Ana');
  type('Player 1 handle', '@ana');
  south.session.team.addTeams([{ name: 'Storm', members: [{ name: 'Ana', handle: 'ana' }] }]);
  await south.session.syncNow();
  await act(async () => press('Add team'));
  expect(screen.getByText(/Another laptop saved a team with this name or these players/)).toBeTruthy();
  press('Cancel');
  press('Paste a list');
  type('One team per line', 'Hornets; Ben; Cem; Dia\nLions; Eva; Fay; Gil');
  south.session.team.addTeams([{ name: 'Hornets', members: [{ name: 'Ben' }] }]);
  await south.session.syncNow();
  await act(async () => press('Add 2 teams'));
  expect(screen.getByText(/a team with this name is already on the roster/)).toBeTruthy();
  await act(async () => press('Add 1 team'));
  const names = event().players.map(({ displayName }) => displayName);
  // Storm and Hornets come from south and stand here once each; Lions is the one team that this
  // laptop added.
  expect(names.join(', ')).toBe('Red, Blue, Gold, Storm, Hornets, Lions');
});

// Answering "no" to the question keeps the dialog, so its add button must still be there. For
// leaving the page, dispatchEvent returns false when a listener has called preventDefault, which
// works just for an event created as cancelable.
test('a pasted list asks before it is closed, and before the page goes', async () => {
  await showTeams();
  vi.stubGlobal('confirm', () => false);
  press('Paste a list');
  type('One team per line', 'Storm; Ana; Ben; Cem');
  press('Close');
  expect(screen.getByText('Add 1 team')).toBeTruthy();
  // False: somebody wants to stay.
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(false);
});

// A changed name on somebody with results is ambiguous, so the first save asks one question per
// player and the second save carries out the answers. The mid tells the outcome: a substitute gets
// a new one, while a corrected name keeps the old one and the results tied to it.
test('a new name on a player who has played: a substitute starts anew, a corrected name keeps the results', async () => {
  const tab = await showTeams();
  await startRoundOne(tab);
  const { team, event, membersOf } = tab;
  const [match] = event().rounds[0]!.matches;
  const [first, second] = membersOf('Red');
  // Both players need a saved board, since the questions are about players who have played.
  act(() => {
    team.saveBoard(match!.id, 1, { a: first!.mid, b: 'x', pa: 4, pb: 1 });
    team.saveBoard(match!.id, 2, { a: second!.mid, b: 'y', pa: 4, pb: 1 });
  });
  fireEvent.click(row('Red').getByRole('button', { name: 'Edit' }));
  type('Player 1 name', 'Stand In');
  type('Player 2 name', 'Red Twoo');
  await save();
  // The alerts come in the order of the rows: the first belongs to Stand In, the second to Red
  // Twoo.
  const answers = screen.getAllByRole('alert').map((question) => within(question));
  fireEvent.click(answers[0]!.getByRole('button', { name: /substitute/ }));
  fireEvent.click(answers[1]!.getByRole('button', { name: /same player/ }));
  await save();
  const [standIn, corrected] = membersOf('Red');
  expect([standIn!.name, standIn!.mid === first!.mid]).toEqual(['Stand In', false]);
  expect([corrected!.name, corrected!.mid]).toEqual(['Red Twoo', second!.mid]);
});

// Red Three moves from the reserve's row into the second one by name, and a newcomer becomes the
// reserve. The mid must follow the person and not the place: the second row ends with Three's mid,
// and the newcomer gets one that none of the three had.
test('a reserve who takes the place of somebody who left keeps their results, whoever is the reserve then', async () => {
  const { team, idOf, membersOf } = await showTeams();
  const [one, two, three] = membersOf('Red');
  act(() => team.updateTeam(idOf('Red'), { reserveMid: three!.mid }));
  fireEvent.click(row('Red').getByRole('button', { name: 'Edit' }));
  type('Player 2 name', 'Red Three');
  type('Reserve name', 'Newcomer');
  await save();
  const [first, second, newcomer] = membersOf('Red');
  expect([first!.mid, second!.mid]).toEqual([one!.mid, three!.mid]);
  expect([one!.mid, two!.mid, three!.mid]).not.toContain(newcomer!.mid);
});

// Gold is removed and a form is left open before the pairing, so both are caught by it. The form
// has to notice the start while it is open, and Gold's Reinstate must leave droppedRound at 0.
test('once round 1 is paired no form and no "Reinstate" brings in a team that would never play', async () => {
  const tab = await showTeams();
  act(() => tab.team.removeBeforeStart(tab.idOf('Gold')));
  press('+ Add team');
  type('Team name', 'Late');
  await startRoundOne(tab);
  expect(screen.getByText(`✗ ${TOO_LATE_TEXT}`)).toBeTruthy();
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Add team' }).disabled).toBe(true);
  press('Cancel');
  fireEvent.click(row('Gold').getByRole('button', { name: 'Reinstate' }));
  expect(tab.event().players[2]!.droppedRound).toBe(0);
  // Two places show the text now: the line that replaces the add buttons, and the status message
  // after Reinstate.
  expect(screen.getAllByText(TOO_LATE_TEXT)).toHaveLength(2);
});

// The same removal as in the test above, but after the pairing: Gold has droppedRound 0 and still
// stands in the draw. It has matches to play, so Reinstate must work.
test('a team that was removed while another laptop paired it can come back', async () => {
  const tab = await showTeams();
  await startRoundOne(tab);
  act(() => tab.team.removeBeforeStart(tab.idOf('Gold')));
  fireEvent.click(row('Gold').getByRole('button', { name: 'Reinstate' }));
  expect(tab.event().players[2]!.droppedRound ?? null).toBeNull();
});

// Taking round 1 back leaves the withdrawal on the team although nothing is started any more. The
// button says Restore in that state, yet the withdrawal has to be undone as well.
test('a team that withdrew in a round 1 that was taken back can come back', async () => {
  const tab = await showTeams();
  await startRoundOne(tab);
  const { team, event } = tab;
  const [match] = event().rounds[0]!.matches;
  // One match takes two of the three teams, so exactly one is found that does not play in it.
  const resting = event().players.find(({ id }) => id !== match!.playerAId && id !== match!.playerBId)!;
  act(() => {
    team.withdraw(resting.id, { reason: 'Withdrew', annul: false, forfeitOpen: false });
    expect(team.undoRoundRobin()).toBeNull();
  });
  fireEvent.click(row(resting.displayName).getByRole('button', { name: 'Restore' }));
  expect(isOutOfEvent(event(), resting.id)).toBe(false);
});

// In a group of three Blue has two matches, the number that the form must name. The button wakes
// up when the team's name is typed; " blue " shows that case and outer spaces are ignored.
// Afterwards the entry carries the walkover and Blue's matches are marked as such.
test('a team withdraws in the brackets: the form says who gets the wins, and they get them', async () => {
  const tab = await showTeams();
  await startRoundOne(tab);
  fireEvent.click(row('Blue').getByRole('button', { name: 'Withdraw / DQ' }));
  expect(screen.getByText(/opponents get the win \(W\/O\) for the 2 matches left/)).toBeTruthy();
  const confirm = screen.getByRole<HTMLButtonElement>('button', { name: 'Withdraw Blue' });
  expect(confirm.disabled).toBe(true);
  type('Type the team name to confirm: Blue', ' blue ');
  await act(async () => void fireEvent.click(confirm));
  const { players, teams, rounds } = tab.event();
  expect(players[1]).toMatchObject({ droppedRound: 1, walkover: true });
  expect(teams![players[1]!.id]!.withdrawal).toEqual({ reason: 'Withdrew', annul: false });
  const theirs = rounds[0]!.matches.filter(({ playerAId, playerBId }) =>
    [playerAId, playerBId].includes(players[1]!.id),
  );
  expect(theirs.every(({ wo }) => wo)).toBe(true);
});
