import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { TeamMatchDialog } from './TeamMatchDialog';

/** The first match of Red against Blue, open on a guest's laptop. */
async function openMatch(size: 3 | 5 = 3) {
  const desk = createHall().createDesk('north', new Map(), null);
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team } = desk.session;
  team.makeTeamEvent(undefined, { size });
  team.addTeams(
    ['Red', 'Blue'].map((name) => ({
      name,
      members: ['One', 'Two', 'Three', 'Four', 'Five'].map((player) => ({ name: `${name} ${player}` })),
    })),
  );
  team.draw(1);
  expect(await team.startRoundRobin()).toBeNull();
  const event = () => desk.session.tournament!;
  const match = () => event().rounds[0]!.matches[0]!;
  const onClose = vi.fn();
  function Dialog() {
    const session = useSyncExternalStore(desk.store.subscribe, desk.store.getState);
    return (
      <TeamMatchDialog t={session.tournament!} store={session} matchId={match().id} locked={null} onClose={onClose} />
    );
  }
  render(<Dialog />);
  return { desk, team, event, match, onClose, note: () => event().teamNotes?.[match().id] };
}

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }));
const pick = (label: string, option: string) => {
  const field = screen.getByLabelText<HTMLSelectElement>(label);
  const { value } = within(field).getByRole<HTMLOptionElement>('option', { name: option });
  fireEvent.change(field, { target: { value } });
};
const isOff = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name }).disabled;

test('boards are written down one by one, and then make the result', async () => {
  const { event, match, note } = await openMatch();
  for (const n of [1, 2, 3]) {
    press(`Record board ${n}`);
    const more = (side: string, kind: string) =>
      fireEvent.click(
        within(screen.getByRole('group', { name: side })).getByRole('button', { name: `One ${kind} more` }),
      );
    pick('Player of Red', `Red ${['One', 'Two', 'Three'][n - 1]}`);
    expect(isOff('Save board')).toBe(true);
    pick('Player of Blue', 'Blue One');
    more('Blue', 'Spin');
    more('Red', 'Xtreme');
    expect(screen.getByText('Leading: Red 3–1 (not yet 4)')).toBeTruthy();
    more('Red', 'Pen +1');
    expect(screen.getByText('Board: Red 4–1')).toBeTruthy();
    press('Save board');
  }
  expect([note()!.boards![3]!.finA, note()!.boards![3]!.finB]).toContainEqual({
    spin: 0,
    over: 0,
    burst: 0,
    xtreme: 1,
    penalty: 1,
  });
  press(/^Set the result to (3–0|0–3) from the boards$/);
  expect(match().status).toBe('final');
  expect(event().players.find(({ id }) => id === match().winnerId)!.displayName).toBe('Red');
  expect(screen.queryByRole('button', { name: /from the boards/ })).toBeNull();
});

test('what another laptop does to a board that is being edited is shown, and nothing typed here is lost', async () => {
  const { team, match, onClose } = await openMatch();
  press('Record board 1');
  pick('Player of Red', 'Red Two');
  act(() => team.saveBoard(match().id, 1, { a: 'x', b: 'y', pa: 1, pb: 4 }));
  expect(screen.getByText(/another device recorded this board/)).toBeTruthy();
  expect(screen.getByLabelText<HTMLSelectElement>('Player of Red').selectedOptions[0]!.text).toBe('Red Two');
  vi.stubGlobal('confirm', () => false);
  press('Close');
  expect(onClose).not.toHaveBeenCalled();
  press('Cancel');
  press('Close');
  expect(onClose).toHaveBeenCalled();
});
