/*
 * Renders the notice with made-up battles and checks its grouping, wording, dismissal and text
 * direction. The battle helper fills in a whole salvaged result, so each test names only what
 * differs. Details and "Got it" are pressed like a user would, since the list of battles and the
 * stored dismissal depend on them.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import type { SalvagedResult } from '../../../engine/salvage/salvageOrphanedResults';
import { NotCountedNotice } from './NotCountedNotice';

const event = eventWhere({ players: 'ana ben cem dia' });
const battle = (change: Partial<SalvagedResult>): SalvagedResult => ({
  matchId: 'm1',
  kind: 'stepback',
  roundNumber: 3,
  playerAId: 'ana',
  playerBId: 'ben',
  a: 2,
  b: 1,
  final: false,
  judges: [],
  ...change,
});

test('battles are counted by cause and round, and named with who scored them', () => {
  // The first two share kind and round and so fall under one heading; the refused one gets its
  // own. That gives the counts 2 and 1 expected below.
  const rows = [
    battle({ judges: ['a laptop desk', 'Mika'] }),
    battle({ matchId: 'm2', playerAId: 'gone', playerBId: null, final: true }),
    battle({ matchId: 'm3', kind: 'refused' }),
  ];
  const { container } = render(<NotCountedNotice tournament={event} rows={rows} />);
  // textContent joins heading and paragraph without a space, hence "back2" and "won1".
  expect(container.textContent).toMatch(/taken back2 battles were scored.*the other pairing won1 battle was scored/s);
  fireEvent.click(screen.getByRole('button', { name: 'Details' }));
  // The second row covers a player who is not in the event, shown as "#? —", and a missing
  // opponent, shown as a bare dash.
  expect(screen.getAllByRole('listitem').map((item) => item.textContent)).toEqual([
    "#1 ana vs #2 ben — 2–1 (a laptop desk, Mika's phone)",
    '#? — vs — — confirmed 2–1',
    '#1 ana vs #2 ben — 2–1',
  ]);
});

test('a knockout that gave way is told once, whatever rounds it had', () => {
  // Rounds 1 to 3 differ, but the knockout heading carries no round number, so all three battles
  // land in one section.
  const rows = [1, 2, 3].map((roundNumber) => battle({ matchId: `m${roundNumber}`, kind: 'knockout', roundNumber }));
  render(<NotCountedNotice tournament={event} rows={rows} />);
  expect(screen.getAllByText(/was paired twice/)).toHaveLength(1);
  screen.getByText(/^3 battles were scored/);
});

test.each([
  { swiss: ['ana 4-0 ben'], isTold: true },
  { swiss: ['ana 4-0 ben', 'ana vs ben'], isTold: false },
])('rounds played from another round 1 can come back until round 2 is paired: $isTold', ({ swiss, isTold }) => {
  // The second case adds a further Swiss pairing of the same two players, which makes a round 2
  // and takes the advice away.
  const story = { players: 'ana ben', swiss };
  const { container } = render(<NotCountedNotice tournament={eventWhere(story)} rows={[battle({ kind: 'round1' })]} />);
  expect(container.textContent!.includes('“Re-shuffle round 1”')).toBe(isTold);
});

test('what was read stays away until a score changes, whatever was stored before', () => {
  // Valid JSON that is not a list has to count as nothing dismissed rather than break the notice.
  localStorage.setItem('kvt_notcounted:event', '{"not": "a list"}');
  const show = (row: SalvagedResult) => render(<NotCountedNotice tournament={event} rows={[row]} />);
  const first = show(battle({}));
  fireEvent.click(screen.getByRole('button', { name: 'Got it' }));
  expect(first.container.textContent).toBe('');
  // This is a new mount, so it stays empty only if the dismissal was read back from storage.
  expect(show(battle({})).container.textContent).toBe('');
  // Changing a from 2 to 3 changes the battle's key, which the stored list does not hold.
  expect(show(battle({ a: 3 })).container.textContent).toContain('Not counted');
});

test('an Arabic name does not turn the score beside it round', () => {
  const story = { players: 'ana ben', entries: { ben: { displayName: 'ليلى' } } };
  render(<NotCountedNotice tournament={eventWhere(story)} rows={[battle({ a: 3 })]} />);
  fireEvent.click(screen.getByRole('button', { name: 'Details' }));
  // The two escapes are Unicode's first-strong isolate and its closing mark: they keep the
  // right-to-left name from reordering the score.
  expect(screen.getByRole('listitem').textContent).toBe('#1 ana vs #2 \u2068ليلى\u2069 — 3–1');
});
