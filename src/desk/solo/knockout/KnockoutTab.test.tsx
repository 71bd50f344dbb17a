/*
 * Renders the knockout tab on events written as short stories and checks which stage it shows, who
 * is crowned, what the hall gets to see and how a refused undo is reported. Most tests hand the
 * tab a bare session object with just the fields they touch. One drives a real desk from start to
 * confirmation, because its warning depends on what earlier crownings leave behind.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { eventWhere, type Story } from '../../../../tests/kit/eventWhere';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import type { TournamentSession } from '../../store/deskStore';
import { KnockoutTab } from './KnockoutTab';

/**
 * One played Swiss round. The default config asks for two more, so a story that needs Swiss to be
 * complete sets swissRounds to 1.
 */
const SWISS = ['ana 4-1 dia, ben 4-2 cem'];
/**
 * Renders the tab and returns a function that renders it again with another story. The new story
 * replaces the old one over the defaults, while `more` stays as it was given at first.
 */
const show = (story: Partial<Story>, more: Partial<TournamentSession> = {}) => {
  const tab = (next: Partial<Story>) => {
    const tournament = eventWhere({ players: 'ana ben cem dia', swiss: SWISS, ...next });
    // The cast hides that the other session members are undefined: a test that presses a button
    // has to pass the action behind it in `more`.
    const session = { tournament, knockoutChampion: null, championId: null, completed: false, ...more };
    return <KnockoutTab session={session as TournamentSession} onGoStart={() => {}} />;
  };
  const { rerender } = render(tab(story));
  return (next: Partial<Story>) => rerender(tab(next));
};

/**
 * Round one is over here: one bye and one final result, so the call sheet has nothing left to
 * call.
 */
const BYES = 'winners 1: ana bye, ben 4-1 cem';

test.each<{ story: Partial<Story>; broadcast?: 'cut' | 'knockout'; text: string; because: string }>([
  { story: { config: { topCut: 0 } }, text: 'This tournament has no top cut configured.', because: 'Swiss decides' },
  { story: {}, text: 'Finish all Swiss rounds to unlock the top cut.', because: 'two rounds are missing' },
  {
    story: { config: { swissRounds: 1, elimination: 'double' } },
    text: 'Swiss is complete. Seed the top 4 into a double-elimination bracket.',
    because: 'all is played',
  },
  {
    story: {
      players: 'ana ben cem',
      swiss: ['ana 4-1 ben, cem bye'],
      config: { swissRounds: 1, elimination: 'double' },
    },
    text: '3 players made the cut, and a losers bracket needs 4, 8, 16 or 32: this knockout will be played as single elimination.',
    because: 'the fourth place stays empty',
  },
  {
    story: { swiss: [], config: { bracketOnly: true, topCut: 0 } },
    text: 'Single elimination · not started',
    because: 'a straight bracket starts on the roster',
  },
  {
    story: { knockout: ['winners 1: ana bye, ben vs cem'] },
    broadcast: 'cut',
    text: 'Top 4 pairs',
    because: 'a bye is no play: the pairs are still to be called',
  },
  {
    story: { knockout: ['winners 1: ana bye, ben 1:0 cem'] },
    broadcast: 'cut',
    text: 'Semifinals',
    because: 'a match is under way',
  },
  { story: { knockout: [BYES] }, broadcast: 'knockout', text: 'Semifinals', because: 'the hall sees the bracket' },
])('"$text", as $because', ({ story, broadcast, text }) => {
  show(story, { broadcast: broadcast ?? null });
  expect(screen.getByText(text)).toBeTruthy();
});

test('the champion is crowned with the points of the event', () => {
  const story = { knockout: ['winners 1: ana 4-1 ben'], config: { championshipPoints: 6 } };
  const crownChampion = vi.fn(async () => null);
  // The bracket has a winner but championId is still null, which is the state that offers the
  // crown button.
  show(story, { knockoutChampion: 'ana', crownChampion });
  fireEvent.click(screen.getByRole('button', { name: 'Crown & award 6 pts' }));
  expect(crownChampion).toHaveBeenCalledWith('ana', { force: false });

  // Another laptop corrected the final while this one crowned.
  cleanup();
  // The bracket now says ana while the crown went to ben, and that contradiction raises the alert.
  // The numbers follow registration: ana is #1, ben #2.
  show(story, { knockoutChampion: 'ana', championId: 'ben', completed: true });
  expect(screen.getByRole('alert').textContent).toMatch(/^⚠ #2 ben is crowned, but .* #1 ana won it/);
});

// Runs on a real desk: Ana wins 4–0 and is crowned, the same match is then corrected to 0–4 and
// Ben is crowned as well.
test('who was crowned before the final was corrected is named until its result is confirmed', async () => {
  const desk = createHall().createDesk('desk', undefined, null);
  await desk.start();
  desk.session.create('Friday Cup', defaultTournamentConfig({ bracketOnly: true, topCut: 0 }));
  for (const name of ['Ana', 'Ben']) desk.session.registerPlayer(name);
  // Two players make a bracket of one match, so the first match of the first round is also the
  // final.
  await desk.session.bracket.start(desk.session.tournament!.players.map(({ id }) => id));
  const { id, playerAId, playerBId } = desk.session.tournament!.rounds[0]!.matches[0]!;
  await desk.session.enterResult(id, 4, 0);
  await desk.session.crownChampion(playerAId);
  await desk.session.enterResult(id, 0, 4);
  await desk.session.crownChampion(playerBId!);

  // Subscribes to the store, so each press below is followed by a render with the session it has
  // changed.
  function Tab() {
    const session = useSyncExternalStore(desk.store.subscribe, () => desk.session);
    return <KnockoutTab session={session as TournamentSession} onGoStart={() => {}} />;
  }
  render(<Tab />);
  expect(screen.getByRole('alert').textContent).toMatch(/^⚠ #1 Ana was crowned, too/);
  // The async act lets the promises started by a press settle before the next button is looked up.
  const press = (name: RegExp) => act(async () => void fireEvent.click(screen.getByRole('button', { name })));
  // Opens the final, confirms its unchanged 0–4 and then accepts the second question; the alert
  // goes only after that.
  await press(/Ana.*Ben/);
  await press(/^Confirm as it stands · 0–4/);
  await press(/^⚠ Confirm anyway/);
  expect(screen.queryByRole('alert')).toBeNull();
});

// With a cut of two among four players the final settles places one and two, while the third comes
// from the Swiss standings.
test('a prize place that no match settles is not “playing out”', () => {
  const top2 = { config: { topCut: 2 } };
  show({ ...top2, knockout: ['winners 1: ana vs ben'] });
  fireEvent.click(screen.getByRole('button', { name: 'Show' }));
  const notes = () => screen.getAllByText(/^(Decided|playing out…|by Swiss)$/).map((note) => note.textContent);
  expect(notes()).toEqual(['playing out…', 'playing out…', 'by Swiss']);
  cleanup();
  // No press on Show is needed this time: the choice made above outlives the cleanup.
  show({ ...top2, knockout: ['winners 1: ana 4-1 ben'] }, { knockoutChampion: 'ana' });
  expect(notes()).toEqual(['Decided', 'Decided', 'by Swiss']);
});

test('the places wait behind a press until the champion is crowned', () => {
  // Clears the choice to show the places, which an earlier test may have stored; otherwise the
  // list would be open from the start.
  localStorage.removeItem('kvt_placings_hidden');
  const story = { config: { topCut: 2 }, knockout: ['winners 1: ana 4-1 ben'] };
  show(story, { knockoutChampion: 'ana' });
  expect(screen.getByText(/^Hidden while the event is running/)).toBeTruthy();
  cleanup();
  show(story, { knockoutChampion: 'ana', championId: 'ana' });
  expect(screen.getByText('🥇')).toBeTruthy();
});

test('a double press that shows the bracket to the hall does not take it away again', () => {
  const setBroadcast = vi.fn(() => null);
  show({ knockout: ['winners 1: ana vs ben'] }, { cloudEnabled: true, broadcast: 'knockout', setBroadcast });
  const back = screen.getByRole('button', { name: 'Back to cut reveal' });
  // The detail of a click is its count, so 2 stands for the second click of a double press and
  // must be ignored, while 1 is a press of its own.
  fireEvent.click(back, { detail: 2 });
  expect(setBroadcast).not.toHaveBeenCalled();
  fireEvent.click(back, { detail: 1 });
  expect(setBroadcast).toHaveBeenCalledExactlyOnceWith('cut');
});

test('a start that another laptop has scored on is not taken back, and the tab says why', async () => {
  const straight = { swiss: [], config: { bracketOnly: true, topCut: 0 } };
  vi.stubGlobal('confirm', () => true);
  // Plays the other laptop: while the undo waits for the fresh event, the tab is rendered with
  // ana's first match already scored. `update` is assigned further down, before the press that
  // leads here.
  const freshEvent = async () => {
    update({ ...straight, knockout: ['winners 1: ana 4-1 dia, ben vs cem'] });
    return eventWhere({ players: 'ana' });
  };
  // Refuses the way the bracket action does, by returning a text.
  const bracket = { undoStart: () => 'A first-round match has already started.' } as TournamentSession['bracket'];
  const update = show({ ...straight, knockout: ['winners 1: ana vs dia, ben vs cem'] }, { freshEvent, bracket });
  fireEvent.click(screen.getByRole('button', { name: 'Undo start' }));
  expect((await screen.findByRole('alert')).textContent).toBe('A first-round match has already started.');
  // The card with the button is gone by now, so the refusal has to be shown by something that
  // outlives it.
  expect(screen.queryByRole('button', { name: 'Undo start' })).toBeNull();
});
