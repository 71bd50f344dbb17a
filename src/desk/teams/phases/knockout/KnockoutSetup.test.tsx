/*
 * Plays a one-round Swiss of six teams on a test desk and checks that the knockout can't be
 * started while the tie at the top-4 line is open. It then reads the question asked before the
 * start and checks that the final's switch is held while the start runs. The steps build on each
 * other, so their order matters.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../../tests/kit/deskWorld';
import type { TeamEvent } from '../../../../engine/model/event';
import { defaultTournamentConfig } from '../../../../engine/presets/soloDefaults';
import { KnockoutSetup } from './KnockoutSetup';

test('a knockout waits until the organizer has ordered the teams tied at its line', async () => {
  const desk = createHall().createDesk('north', new Map(), null);
  await desk.start();
  const { create } = desk.session;
  create('Team Cup', defaultTournamentConfig());
  const { team } = desk.session;
  team.makeTeamEvent();
  team.setPhases({ first: 'swiss', ko: true });
  team.setFormat({ koSize: 4 });
  team.addTeams(['Red', 'Blue', 'Gold', 'Green', 'Grey', 'Pink', 'Red'].map((name) => ({ name, members: [] })));
  // Two laptops had checked it in.
  desk.session.dropPlayer(desk.session.tournament!.players.at(-1)!.id);
  await team.startSwiss({ teams: 6, rounds: 1 });
  // The same 2–1 everywhere leaves three winners and three losers with equal records. The winners
  // fill three of the four places, so three teams are tied for the last one.
  for (const { id } of desk.session.tournament!.rounds[0]!.matches) void team.setResult(id, 2, 1);
  function Screen() {
    // Rerenders the screen when the store moves to a new session, so each press below is checked
    // against fresh props.
    const session = useSyncExternalStore(desk.store.subscribe, () => desk.session);
    return <KnockoutSetup t={session.tournament as TeamEvent} store={session} />;
  }
  render(<Screen />);

  expect(screen.queryByText(/^Withdrawn/), 'Red plays').toBeNull();
  // Three teams lost alike, and one place is left for them.
  const start = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Start knockout' });
  const marks = () => screen.getAllByText(/^(in|out)$/).map((mark) => mark.textContent);
  expect(marks()).toEqual(['in', 'out', 'out']);
  expect(start().disabled).toBe(true);
  fireEvent.click(screen.getByRole('button', { name: 'Keep this order' }));
  expect(start().disabled).toBe(false);
  // An order that has been accepted can still be changed, and the tie stays decided.
  fireEvent.click(screen.getAllByRole('button', { name: /^Move .* up$/ })[1]!);
  expect(screen.getByText('The top-4 line was decided by the TO (▲▼ to change it).')).toBeTruthy();
  // Answers no at first, so the first press only reveals the question and starts nothing.
  const confirm = vi.fn((_question: string) => false);
  vi.stubGlobal('confirm', confirm);
  fireEvent.click(start());
  expect(confirm.mock.calls[0]![0]).toMatch(/^Start the 4-team knockout\?\n\n#1 .* vs #4 .*\n#2 .* vs #3 /);

  // While it starts, nothing else is pressed here: the store would refuse it, unseen.
  const longFinal = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Best of 5' });
  expect(longFinal().disabled).toBe(false);
  confirm.mockReturnValue(true);
  fireEvent.click(start());
  // Checked straight after the press, without waiting, because the hold must already be there
  // while the start is still running.
  expect(longFinal().disabled).toBe(true);
  // The Swiss was round 1, so a second round shows that the knockout has been paired. The start is
  // asynchronous, hence the poll.
  await expect.poll(() => desk.session.tournament!.rounds).toHaveLength(2);
});
