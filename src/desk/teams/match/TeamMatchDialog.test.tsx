/*
 * Drives the match dialog through its visible controls against a real desk session. openMatch
 * builds an event with two teams of five and renders the dialog on the live store, so a change
 * made straight through team acts like one from another laptop. Each test then presses and picks
 * by label, and checks both the screen and the stored match. Which team is side a is left to the
 * draw, so the checks allow for either order.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { finishesOf } from '../../../../tests/kit/teamEventWhere';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { TeamMatchDialog } from './TeamMatchDialog';

/** The first match of Red against Blue, open on a guest's laptop. */
async function openMatch({ final = false } = {}) {
  const desk = createHall().createDesk('north', new Map(), null);
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team } = desk.session;
  team.makeTeamEvent(undefined, { koOnly: final });
  team.addTeams(
    ['Red', 'Blue'].map((name) => ({
      name,
      members: ['One', 'Two', 'Three', 'Four', 'Five'].map((player) => ({ name: `${name} ${player}` })),
    })),
  );
  const event = () => desk.session.tournament!;
  // With only two teams the knockout consists of the final, so its first match is the best of 5
  // that the repick test needs.
  if (final) {
    expect(await team.setFinalBo(5)).toBeNull();
    expect(await team.startStraightKnockout(event().players.map(({ id }) => id))).toBeNull();
  } else {
    team.draw(1);
    expect(await team.startRoundRobin()).toBeNull();
  }
  // A function, as is note, so that each check reads the event as it is now and not as it was when
  // the dialog opened.
  const match = () => event().rounds[0]!.matches[0]!;
  const { id } = match();
  const onClose = vi.fn();
  const alert = vi.fn();
  vi.stubGlobal('alert', alert);
  function Dialog() {
    // Subscribes to the store so that changes made outside the dialog render it again, which the
    // tests about other devices rely on.
    const session = useSyncExternalStore(desk.store.subscribe, () => desk.session);
    return <TeamMatchDialog t={session.tournament!} store={session} matchId={id} locked={null} onClose={onClose} />;
  }
  render(<Dialog />);
  return { desk, team, event, match, onClose, alert, note: () => event().teamNotes?.[match().id] };
}

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }));
const pick = (label: string, option: string) => {
  const field = screen.getByLabelText<HTMLSelectElement>(label);
  // Looks up the value behind the visible name, because the options carry generated member ids.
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
    // Blue has no player yet and no finish is entered, so the board can't be saved.
    expect(isOff('Save board')).toBe(true);
    pick('Player of Blue', 'Blue One');
    more('Blue', 'Spin');
    // An Xtreme brings Red 3 points against 1 for Blue's Spin. The penalty point below lifts Red
    // to 4, which decides the board.
    more('Red', 'Xtreme');
    expect(screen.getByText('Leading: Red 3–1 (not yet 4)')).toBeTruthy();
    more('Red', 'Pen +1');
    expect(screen.getByText('Board: Red 4–1')).toBeTruthy();
    press('Save board');
  }
  // Red may be side a or b, so it is enough that one of the two holds these finishes.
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
  // Once the match is final with the same points as the boards, there is nothing left to set and
  // the button goes.
  expect(screen.queryByRole('button', { name: /from the boards/ })).toBeNull();
});

test('what another laptop does to a board that is being edited is shown, and nothing typed here is lost', async () => {
  const { team, match, onClose } = await openMatch();
  press('Record board 1');
  pick('Player of Red', 'Red Two');
  // Stands for the other laptop: it writes to the store directly while the form for the same board
  // is open.
  act(() => team.saveBoard(match().id, 1, { a: 'x', b: 'y', pa: 1, pb: 4 }));
  expect(screen.getByText(/another device recorded this board/)).toBeTruthy();
  expect(screen.getByLabelText<HTMLSelectElement>('Player of Red').selectedOptions[0]!.text).toBe('Red Two');
  // Answers no to the question about unsaved entries, so the first Close must leave the dialog
  // open. After Cancel nothing is unsaved, and the second Close gets through although confirm
  // would still say no.
  vi.stubGlobal('confirm', () => false);
  press('Close');
  expect(onClose).not.toHaveBeenCalled();
  press('Cancel');
  press('Close');
  expect(onClose).toHaveBeenCalled();
});

test('more points than a board can hold are refused in its form, where they can be mended', async () => {
  const { team, match, event } = await openMatch();
  const midOf = (id: string | null) => event().teams![id!]!.members[0]!.mid;
  const [a, b] = [midOf(match().playerAId), midOf(match().playerBId)];
  // 20 Xtreme at 3 points and 20 Over at 2 make 100, one more than allowed. One Over less makes
  // 98, and the board can be saved again.
  const finA = { spin: 0, over: 20, burst: 0, xtreme: 20 };
  act(() => team.saveBoard(match().id, 1, { a, b, finA }));
  press('Edit board 1');
  expect(screen.getByText('A board counts at most 99 points a side.')).toBeTruthy();
  expect(isOff('Save board')).toBe(true);
  fireEvent.click(screen.getAllByRole('button', { name: 'One Over less' })[0]!);
  expect(isOff('Save board')).toBe(false);
});

test('an Arabic team name does not turn the score of a board round', async () => {
  const { team, match, event } = await openMatch();
  const { id } = event().players.find(({ displayName }) => displayName === 'Red')!;
  // Only the side that Red was drawn on gets the finishes, so that the score reads 6–0 for the
  // renamed team.
  const side = match().playerAId === id ? 'a' : 'b';
  act(() => {
    team.updateTeam(id, {}, 'الصقور');
    team.saveBoard(match().id, 1, { a: '', b: '', [side === 'a' ? 'finA' : 'finB']: finishesOf('xx') });
  });
  // The two escapes are the invisible Unicode marks that open and close an isolated run of text.
  // Without them the direction of the Arabic name could carry over to the digits that follow.
  expect(screen.getByText(/^Boards say/).textContent).toContain('\u2068الصقور\u2069');
  press('Edit board 1');
  expect(screen.getByText('Board: \u2068الصقور\u2069 6–0')).toBeTruthy();
});

test('a best-of-5 final: the lineup is picked from again, and picks end at the first gap', async () => {
  const { note } = await openMatch({ final: true });
  press('Set lineup');
  for (const side of ['Red', 'Blue']) {
    pick(`Board 1, ${side}`, `${side} One`);
    // The same player on two boards of the lineup keeps Save off until board 2 gets somebody else.
    pick(`Board 2, ${side}`, `${side} One`);
    expect(isOff('Save lineup')).toBe(true);
    pick(`Board 2, ${side}`, `${side} Two`);
    pick(`Board 3, ${side}`, `${side} Three`);
  }
  pick('Board 4 pick, Red', 'Red One');
  // Red One has board 1 and the pick for board 4, which makes two games, so board 5 offers only
  // the other two of the lineup.
  const choices = within(screen.getByLabelText('Board 5 pick, Red')).getAllByRole('option');
  expect(choices.map(({ textContent }) => textContent)).toEqual(['—', 'Red Two', 'Red Three']);
  // Blue leaves board 4 empty, so this pick lies behind a gap and is dropped on saving. That is
  // why Blue ends with 3 entries and Red with 4.
  pick('Board 5 pick, Blue', 'Blue Two');
  press('Save lineup');
  expect(note()!.lineup!.a).toHaveLength(4);
  expect(note()!.lineup!.b).toHaveLength(3);
});

test("a judge's phone has the match: a result and a forfeit ask first", async () => {
  const { desk, match, note } = await openMatch();
  act(() => desk.session.judges.setMatchJudges(new Map([[match().id, { name: 'Kim', syncing: false }]])));
  const confirm = vi.fn(() => false);
  vi.stubGlobal('confirm', confirm);
  // A blank answer is not a cancel: the forfeit goes through with the default reason.
  vi.stubGlobal('prompt', () => ' ');
  press('Red 2–1');
  press('Forfeit → Red wins 3–0');
  // One question for the score and one for the forfeit. Both were answered no, so the match has
  // not even started.
  expect(confirm).toHaveBeenCalledTimes(2);
  expect(match().status).toBe('upcoming');
  confirm.mockReturnValue(true);
  await act(async () => press('Forfeit → Red wins 3–0'));
  expect(note()!.forfeit!.reason).toBe('Forfeit');
  expect(screen.queryByText(/^Lineup/)).toBeNull();
  press('Reopen at 0–0 (play it)');
  // Withdrawing the forfeit removes the whole note, and the match is live, not upcoming.
  expect([match().status, note()]).toEqual(['live', undefined]);
});

test('a board that is being filled in while another laptop takes the round back does not vanish without a word', async () => {
  const { team, alert } = await openMatch();
  press('Record board 1');
  pick('Player of Red', 'Red One');
  // Taking the round back removes the match under the open form. The dialog then renders nothing,
  // and the notice must fire exactly once as the form unmounts.
  await act(async () => expect(team.undoRoundRobin()).toBeNull());
  expect(alert).toHaveBeenCalledOnce();
});
