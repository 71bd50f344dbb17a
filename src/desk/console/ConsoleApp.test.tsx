/*
 * Plays an organizer's or a player's way through the rendered console, finding things by role,
 * label and text as a person would. The desk behind it comes from the test kit and lies in the
 * shared `laptop`, which a test must assign before it renders, because the mocked store reads that
 * variable. Where a test needs a certain answer from the cloud, it hands one to the hall. Address,
 * history state and timers are shared as well, so they are put back after each test.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { createHall, type Desk } from '../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../tests/kit/memoryCloud';
import type { Organization } from '../../backend/communities/organizations';
import { defaultTournamentConfig } from '../../engine/presets/soloDefaults';
import ConsoleApp from './ConsoleApp';
// Loaded on demand, but not on a test's time.
import './dashboard/Dashboard';
import './EventWorkspace';
import './TeamWorkspace';

let laptop: Desk;
// Vitest lifts this call above the imports, when `laptop` has no value yet. That works because
// both functions read the variable when they are called, not when the factory runs.
vi.mock('../store/useTournament', () => ({
  deskOfPage: () => laptop,
  useTournament: () => useSyncExternalStore(laptop.store.subscribe, laptop.store.getState),
}));
// The list of the organization's events never arrives, so whoever waits for it goes on only
// through a time limit. The module's other exports stay real.
vi.mock('../../backend/events/tournaments', async (original) => ({
  ...(await original<object>()),
  listOrgTournaments: () => new Promise(() => {}),
}));

vi.mock('../../backend/communities/orgDashboard', () => ({ fetchOrgDashboard: async () => ({ eventsList: [] }) }));

// A test that fails halfway would otherwise leave its faked timers and its query to the next one,
// and the console reads that query when it starts.
afterEach(() => {
  vi.useRealTimers();
  history.replaceState(null, '', '/');
});

test('an event is made although the Wi-Fi leaves the look for its title in the cloud hanging', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  laptop = hall.createDesk('desk');
  await laptop.start();
  // A player finds their profile here, unless they came to run something.
  history.replaceState(null, '', '/?host=1');
  render(<ConsoleApp onSignIn={() => {}} onJudge={() => {}} />);
  const name = await screen.findByLabelText('Tournament name');
  // Faked only after the field was found, since that search waits on timers of its own.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  fireEvent.change(name, { target: { value: 'Friday Cup' } });
  fireEvent.click(screen.getByRole('button', { name: 'Create tournament' }));
  // The lookup never settles, so the ten seconds must carry the console past its time limit; after
  // that the empty fallback list lets the event be made.
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  vi.useRealTimers();
  await screen.findByRole('heading', { name: 'Friday Cup' });
});

test('a 3v3 event opens at its top, on its teams, and takes a pasted list', async () => {
  laptop = createHall().createDesk('desk', new Map(), null);
  await laptop.start();
  render(<ConsoleApp onSignIn={() => {}} onJudge={() => {}} />);
  fireEvent.change(await screen.findByLabelText('Tournament name'), { target: { value: 'Team Cup' } });
  fireEvent.click(screen.getByRole('radio', { name: /^3v3/ }));
  // Without this the page would stand at 0 anyway, and the check of `scrollY` below would prove
  // nothing.
  window.scrollTo(0, 400);
  fireEvent.click(screen.getByRole('button', { name: 'Create 3v3 Swiss event' }));
  fireEvent.click(await screen.findByRole('button', { name: 'Paste a list' }));
  expect(scrollY).toBe(0);
  // Red names three players and Blue one, so of the two lines one is a full 3v3 team: the button
  // offers 1 and the tab counts 1.
  fireEvent.change(screen.getByLabelText('One team per line'), { target: { value: 'Red; Ana; Ben; Cem\nBlue; Dia' } });
  fireEvent.click(screen.getByRole('button', { name: 'Add 1 team' }));
  expect(await screen.findByRole('tab', { name: 'Teams 1', selected: true })).toBeTruthy();
});

test('nobody begins an event on a page that their own dashboard is about to replace', async () => {
  const { cloud } = createMemoryCloud(() => 1);
  // Holds the place of the promise's resolver, which takes over as soon as the desk asks for its
  // organization.
  let answer = (_organization: Organization) => {};
  const fetchOrganization = () => new Promise<Organization>((resolve) => (answer = resolve));
  laptop = createHall({ cloud: { ...cloud, fetchOrganization } }).createDesk('desk');
  // Not awaited until the end: the page has to be seen while the organization is still unanswered.
  const started = laptop.start();
  render(<ConsoleApp onSignIn={() => {}} onJudge={() => {}} />);
  await screen.findByText('Organizer Console', { exact: false });
  // Means something only after the search above: the page has been drawn by then, and still offers
  // no form.
  expect(screen.queryByLabelText('Tournament name')).toBeNull();
  await act(async () => answer({ name: 'Spin Club', verified: true } as Organization));
  await screen.findByText('Overview');
  await started;
});

test('organizers who host from the players’ app come to their dashboard, with or without an event', async () => {
  const { cloud } = createMemoryCloud(() => 1);
  const fetchOrganization = async () => ({ name: 'Spin Club', verified: true }) as Organization;
  laptop = createHall({ cloud: { ...cloud, fetchOrganization } }).createDesk('desk');
  await laptop.start();
  // Both halves of this test use the same address. What differs is the history state beside it:
  // `kvtHost` is set for the first and gone for the second, which has an open event instead.
  history.replaceState({ kvtHost: true, kvtUser: null }, '', '/?shell=1');
  render(<ConsoleApp onSignIn={() => {}} onJudge={() => {}} />);
  fireEvent.click(await screen.findByRole('button', { name: 'Run dashboard' }));
  await screen.findByText('Overview');
  history.replaceState(null, '', '/?shell=1');
  act(() => void laptop.session.create('Cup', defaultTournamentConfig()));
  fireEvent.click(await screen.findByRole('button', { name: '← Dashboard' }));
  await screen.findByText('Overview');
  // A reload shows it again.
  expect(location.search).toBe('?organize=1');
});

test('a player who signs in is asked whether the event of a guest is theirs', async () => {
  const { cloud } = createMemoryCloud(() => 1);
  laptop = createHall({ cloud: { ...cloud, fetchMyOrg: async () => null } }).createDesk('desk', new Map(), null);
  await laptop.start();
  // Made before the account is set, so the event belongs to a guest when the player signs in.
  laptop.session.create('Friday Cup', defaultTournamentConfig());
  laptop.account.setUser('player');
  render(<ConsoleApp onSignIn={() => {}} onJudge={() => {}} />);
  fireEvent.click(await screen.findByRole('button', { name: 'Save in my account' }));
  await screen.findByRole('button', { name: 'Sync' });
  expect(screen.queryByText('Local mode')).toBeNull();
});

test('a link to a post that was deleted says so', async () => {
  const { cloud } = createMemoryCloud(() => 1);
  const fetchOrganization = async () => ({ name: 'Spin Club', verified: true }) as Organization;
  laptop = createHall({ cloud: { ...cloud, fetchOrganization } }).createDesk('desk');
  await laptop.start();
  const alert = vi.fn();
  vi.stubGlobal('alert', alert);
  // The memory cloud holds no event of this name, so the request in the address must fail. The
  // query has to go as well, or a reload would ask for the same event again.
  history.replaceState(null, '', '/?run=gone');
  render(<ConsoleApp onSignIn={() => {}} onJudge={() => {}} />);
  // Polled, because the alert comes only after the cloud has answered.
  await expect.poll(() => alert).toHaveBeenCalledWith(expect.stringContaining('no longer on the events board'));
  expect(location.search).toBe('');
});

test('nobody leaves a changed setup for another tab without being asked', async () => {
  laptop = createHall().createDesk('desk', new Map(), null);
  await laptop.start();
  render(<ConsoleApp onSignIn={() => {}} onJudge={() => {}} />);
  fireEvent.change(await screen.findByLabelText('Tournament name'), { target: { value: 'Cup' } });
  fireEvent.click(screen.getByRole('button', { name: 'Create tournament' }));
  // Answers no to each question, so a tab that opens all the same was opened without asking.
  const ask = vi.fn(() => false);
  vi.stubGlobal('confirm', ask);
  const open = (name: RegExp) => fireEvent.click(screen.getByRole('tab', { name }));
  await screen.findByRole('tab', { name: /Settings/ });
  open(/Settings/);
  open(/Players/);
  expect(ask, 'nothing changed').not.toHaveBeenCalled();
  open(/Settings/);
  // The refused change of tab must leave the field on the page with its 9; drawing the settings
  // afresh would lose it.
  fireEvent.change(screen.getByLabelText('Champion points'), { target: { value: '9' } });
  open(/Players/);
  expect(screen.getByLabelText('Champion points')).toHaveProperty('value', '9');
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Save setup' })));
  open(/Players/);
  // Counts over the whole test: one question for the unsaved 9, none before the change and none
  // after saving.
  expect(ask).toHaveBeenCalledOnce();
  expect(screen.getByRole('tab', { name: /Players/, selected: true })).toBeTruthy();
});

test('without a mouse, every step from the review to the crown begins at its head', async () => {
  laptop = createHall().createDesk('desk', new Map(), null);
  await laptop.start();
  vi.stubGlobal('confirm', () => true);
  // Four players make two Swiss matches in the single round, and a cut of 4 takes them all on to
  // the semifinals. With `autoTopCut` off, the knockout waits for its button.
  laptop.session.create('Cup', { ...defaultTournamentConfig(), swissRounds: 1, topCut: 4, autoTopCut: false });
  for (const name of ['Ana', 'Ben', 'Cem', 'Dia']) laptop.session.registerPlayer(name);
  render(<ConsoleApp onSignIn={() => {}} onJudge={() => {}} />);
  const playRound = () =>
    act(async () => {
      // Reads the matches from the session at the time of the call, so the same helper serves
      // Swiss and knockout. Finished ones are skipped, which leaves earlier rounds as they were.
      for (const { id, status } of laptop.session.tournament!.rounds.flatMap((round) => round.matches)) {
        if (status !== 'final') await laptop.session.enterResult(id, 4, 0);
      }
    });
  // Each pair is the button to press and the text that must have the focus afterwards. The second
  // goes back to the roster, so the review is entered twice.
  const steps: [press: RegExp, head: RegExp][] = [
    [/^Review & start/, /^Before you start/],
    [/Back to roster/, /^Add players/],
    [/^Review & start/, /^Before you start/],
    [/^Start Swiss/, /^0 \/ 1 Swiss rounds/],
    [/^Start Swiss match/, /^1 \/ 1 Swiss rounds/],
    [/^Proceed to knockout/, /^Top 4 Knockout/],
    [/^Start Top 4/, /^Top 4 pairs/],
    [/^Start knockout rounds/, /^Semifinals/],
    [/^Advance/, /^Final/],
    [/^Crown/, /^(Ana|Ben|Cem|Dia)/],
  ];
  for (const [press, head] of steps) {
    const button = await screen.findByRole('button', { name: press });
    // `fireEvent.click` moves no focus. Set here, it stands where a keyboard user's would, and the
    // console has to carry it on.
    button.focus();
    await act(async () => void fireEvent.click(button));
    expect(document.activeElement!.textContent).toMatch(head);
    // Looks at the pattern's own source, not at the page. It holds for both Swiss heads, the
    // semifinals and the final, whose matches need results before the next button can be pressed.
    if (/1 Swiss|Semifinals|Final/.test(head.source)) await playRound();
  }
});
