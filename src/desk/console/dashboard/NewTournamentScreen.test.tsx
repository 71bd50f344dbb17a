/*
 * Drives the new-tournament form the way a user would, through roles and labels, and checks what
 * reaches the three create callbacks. The cases cover how cut, prize places and format limit each
 * other, what survives a change of format, and how refused numbers block creation. openScreen
 * renders the form with fresh mocks for a test and fills in the name, without which the Create
 * buttons stay disabled.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { NewTournamentScreen } from './NewTournamentScreen';

const pick = (name: RegExp) => fireEvent.click(screen.getByRole('radio', { name }));
const select = (label: RegExp, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } });
const type = (label: string, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } });

function openScreen() {
  // The rest parameter gives the mock's calls a type that can be taken apart later, as the last
  // check on the scoring config does.
  const onCreate = vi.fn(async (..._asked: unknown[]) => {});
  const onCreatePhases = vi.fn(async (..._asked: unknown[]) => {});
  const onCreateTeams = vi.fn(async (..._asked: unknown[]) => {});
  render(<NewTournamentScreen onCreate={onCreate} onCreatePhases={onCreatePhases} onCreateTeams={onCreateTeams} />);
  // The spaces around the name are deliberate: the tests expect "Friday Cup", so they also prove
  // that the name is trimmed.
  type('Tournament name', '  Friday Cup ');
  return { onCreate, onCreatePhases, onCreateTeams };
}

test.each([
  {
    choose: () => {},
    button: 'Create tournament',
    config: { swissRounds: 5, topCut: 8, autoTopCut: true, placements: 3 },
    because: 'the defaults keep the cut of the list beside the automatic one',
  },
  {
    // The order matters. 16 prize places can be picked only while the cut is 16; lowering the cut
    // to 4 afterwards must bring the places down to 4.
    choose: () => {
      select(/Top cut/, '16');
      select(/Prize places/, '16');
      select(/Top cut/, '4');
    },
    button: 'Create tournament',
    config: { topCut: 4, autoTopCut: false, placements: 4 },
    because: 'a smaller cut plays out fewer places',
  },
  {
    choose: () => pick(/^None/),
    button: 'Create tournament',
    config: { topCut: 0, autoTopCut: false, placements: 3 },
    because: 'the standings decide',
  },
  {
    // The 8 places chosen for single elimination must not leak into double elimination, which
    // hands over 4.
    choose: () => {
      pick(/^Single elimination only/);
      select(/Prize places/, '8');
      pick(/^Double elimination only/);
    },
    button: 'Create double-elimination event',
    config: { bracketOnly: true, topCut: 0, elimination: 'double', placements: 4 },
    because: 'double elimination decides four places',
  },
])('$config: $because', ({ choose, button, config }) => {
  const { onCreate } = openScreen();
  choose();
  fireEvent.click(screen.getByRole('button', { name: button }));
  expect(onCreate).toHaveBeenCalledExactlyOnceWith('Friday Cup', expect.objectContaining(config));
});

// The 3 brackets are chosen before the detour to Swiss. The plan must show 1 bracket again, which
// proves that the options were reset, while Top 4 is picked after the return and must count.
test('a round robin hands over its plan, and starts afresh after another first phase was looked at', () => {
  const { onCreatePhases } = openScreen();
  pick(/^Round robin/);
  fireEvent.click(screen.getByRole('button', { name: '3 brackets' }));
  pick(/^Swiss/);
  pick(/^Round robin/);
  fireEvent.click(screen.getByRole('button', { name: 'Top 4' }));
  fireEvent.click(screen.getByRole('button', { name: 'Create round-robin event' }));
  const plan = { who: 'solo', first: 'rr', ko: true, koSize: 4, brackets: 1 };
  expect(onCreatePhases).toHaveBeenCalledExactlyOnceWith('Friday Cup', expect.objectContaining(plan));
});

// Double elimination is chosen as a solo player first, so switching to 5v5 asks for a pair that
// isn't offered. The picker moves it to brackets with a knockout, which arrives as "groups".
test('teams cannot play double elimination: they get the format they usually play', () => {
  const { onCreateTeams } = openScreen();
  pick(/^Double elimination only/);
  pick(/^5v5/);
  fireEvent.click(screen.getByRole('button', { name: 'Create 5v5 team event' }));
  expect(onCreateTeams).toHaveBeenCalledExactlyOnceWith('Friday Cup', 'groups', 5);
});

test('a number that other desks would refuse is named beside its field and creates nothing', () => {
  const { onCreate } = openScreen();
  fireEvent.click(screen.getByRole('button', { name: /^Advanced/ }));
  const create = screen.getByRole('button', { name: 'Create tournament' });
  // A row is put right before the next one is spoilt, so a single field is wrong at each click and
  // the invalid mark can't come from another one.
  for (const [label, wrong, right] of [
    ['First to (game points)', '0', '5'],
    ['Champion points', '1.5', '0'],
    ['Spin', '-1', ''],
  ] as const) {
    type(label, wrong);
    fireEvent.click(create);
    expect(screen.getByLabelText(label).getAttribute('aria-invalid')).toBe('true');
    type(label, right);
  }
  expect(onCreate).not.toHaveBeenCalled();
  // With the fields repaired the same button works. The emptied Spin field counts as 0 points,
  // Over keeps its default of 2, and 0 champion points are accepted although 1.5 was not.
  fireEvent.click(create);
  const [, config] = onCreate.mock.calls[0]!;
  expect(config).toMatchObject({ championshipPoints: 0, scoring: { firstTo: 5, finishPoints: { spin: 0, over: 2 } } });
});

test('the arrow keys lead from one choice to the next', () => {
  openScreen();
  const [solo, threes] = screen.getAllByRole('radio');
  fireEvent.keyDown(solo!, { key: 'ArrowDown' });
  expect(document.activeElement).toBe(threes);
});
