/*
 * Renders the judge's screen on a phone from the test kit and drives it from both ends: list()
 * stands in for the desk sending a new match list, press() for the judge's finger. The tests put
 * lists, taps and Back in an order that could leave something stale on the screen, then check what
 * is rendered. The part catalog is mocked so that a test decides when photos arrive.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { openListedPhone } from '../../../tests/kit/listedPhone';
import type { CatalogPart } from '../../backend/players/partCatalog';
import { JudgingScreen } from './JudgingScreen';

/**
 * Does nothing until listPartCatalog is called; each call puts the resolve of its own promise
 * here. An answer given before that call would be lost.
 */
let answerCatalog = (_parts: CatalogPart[]) => {};
vi.mock('../../backend/players/partCatalog', () => ({
  listPartCatalog: () => new Promise<CatalogPart[]>((resolve) => (answerCatalog = resolve)),
}));

async function openScreen(resumeMatch: string | null = null) {
  const phone = await openListedPhone();
  render(<JudgingScreen judging={phone.judging} resumeMatch={resumeMatch} onLeave={() => {}} />);
  return { ...phone, list: (...matches: object[]) => act(() => phone.list(...matches)) };
}

/**
 * Takes the first match, since a pattern such as /Ana/ may fit several buttons; with none,
 * getAllByRole throws.
 */
const press = (name: string | RegExp) => act(async () => fireEvent.click(screen.getAllByRole('button', { name })[0]!));

test('"Confirm anyway" stays armed when the judge’s own tap reaches the desk, and not for another score', async () => {
  const { judging, list } = await openScreen();
  const match = { id: 'm1', aScore: 3, una: 3 };
  await list(match);
  await press(/Ana/);
  await press(/start judging/);
  await press(/^Spin/);
  await press(/^Confirm winner/);
  const tap = judging.getState().taps[0]!.id;
  // The score moves from 3 to 4, but the list names the judge's own tap, so the armed button has
  // to stay.
  await list({ ...match, aScore: 4, recentTaps: [tap] });
  expect(screen.getByRole('button', { name: /^⚠ Confirm anyway/ })).toBeTruthy();
  // Now bScore is 1 and no further tap is named: the judge armed the button for another score than
  // this.
  await list({ ...match, aScore: 4, bScore: 1, recentTaps: [tap] });
  expect(screen.getByRole('button', { name: /^Confirm winner/ })).toBeTruthy();
  judging.stop();
});

test('a pair that leaves the list and comes back is not asked about again', async () => {
  const { judging, list } = await openScreen();
  await list({ id: 'm1' });
  await press(/Ana/);
  await list();
  await list({ id: 'm1' });
  expect(screen.queryByRole('dialog')).toBeNull();
  judging.stop();
});

test('photos that come after the question for a deck wait for the next deck: its buttons stand still', async () => {
  const { judging, list } = await openScreen();
  const check = { entryLabel: 'Ana', deckName: 'Deck 1', combos: [{ blade: 'Dran Sword' }] };
  const deckChecks = ['ana', 'ben'].map((playerId) => ({ ...check, playerId }));
  await list({ id: 'm1', deckChecks });
  await press(/Ana/);
  await press(/start judging/);
  await vi.dynamicImportSettled();
  await act(async () =>
    answerCatalog([{ partType: 'blade', name: 'Dran Sword', imageUrl: '/sword.png' } as CatalogPart]),
  );
  expect(screen.queryByRole('img', { name: 'Dran Sword' })).toBeNull();
  await press(/Correct deck/);
  expect(screen.getByRole('img', { name: 'Dran Sword' })).toBeTruthy();
  judging.stop();
});

test('Back from the list leads on at once, also while an undone match is on its way', async () => {
  const { judging, list } = await openScreen();
  await list({ id: 'm1', aScore: 4 });
  await press(/Ana/);
  await press(/start judging/);
  await press(/^Confirm winner/);
  await list();
  await press('Undo');
  await act(async () => history.back());
  expect(await screen.findByRole('dialog', { name: 'Leave judging?' })).toBeTruthy();
  await press(/^Stay/);
  await list({ id: 'm1', aScore: 4 });
  expect(screen.getByText(/^↶ Reopening Ana vs Ben/)).toBeTruthy();
  judging.stop();
});

test('reloaded in a match, Back before the list: the match opens under the question, and Back leads out of it', async () => {
  // Builds the history that a reload inside a match finds: a plain entry, the guard of the list,
  // the guard of the match. The first Back lands on the list's guard before any list has come.
  history.replaceState(null, '');
  history.pushState({ kvtJudgeGuard: true }, '');
  history.pushState({ kvtJudgeGuard: true, kvtJudgeMatch: true }, '');
  const { judging, list } = await openScreen('m1');
  // Nothing of this event is waiting, so the other code alone has to bring up the warning.
  judging.setOthers(['QQQQQQ']);
  await act(async () => history.back());
  await screen.findByRole('dialog', { name: 'Leave judging?' });
  expect(screen.getByText('Another event’s organizer doesn’t have everything yet.')).toBeTruthy();
  await list({ id: 'm1' });
  await press(/^Stay/);
  expect(screen.getByRole('group', { name: 'Ana' })).toBeTruthy();
  await act(async () => history.back());
  expect(await screen.findByText(/pick the match/)).toBeTruthy();
  judging.stop();
});
