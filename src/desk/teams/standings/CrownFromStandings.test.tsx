/*
 * Plays a three-team round robin through a desk session and renders the crown panel together with
 * the standings table, both fed from the same store. playCircle builds the event, enters the
 * results and returns what is needed to change them later. The test then orders the tie with the
 * move buttons, crowns a team, corrects results and checks when the panel offers another champion.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import type { TeamEvent } from '../../../engine/model/event';
import { findEntry } from '../../../engine/model/findInEvent';
import { isFirstPhaseComplete } from '../../../engine/pairing/eventShape';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { teamStandings } from '../../../engine/team/teamStandings';
import { CrownFromStandings } from './CrownFromStandings';
import { TeamStandingsTable } from './TeamStandingsTable';

/** Red beats Blue, Blue beats Gold and Gold beats Red, each 3–0: nothing parts them, and no knockout follows. */
async function playCircle() {
  const desk = createHall().createDesk('north', new Map(), null);
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team } = desk.session;
  team.makeTeamEvent();
  team.setPhases({ first: 'rr', ko: false });
  team.addTeams(['Red', 'Blue', 'Gold'].map((name) => ({ name, members: [{ name: `${name} One` }] })));
  team.draw(1);
  expect(await team.startRoundRobin()).toBeNull();

  const event = () => desk.session.tournament!;
  const nameOf = (id: string | null) => findEntry(event(), id ?? '')?.displayName ?? '';
  // Finds the match whichever side each team was drawn on and turns the score to fit: a win for
  // Red is 3–0 when Red is player A and 0–3 when Red is player B.
  const setWinner = (pair: string, winner: string) => {
    const matches = event().rounds.flatMap((round) => round.matches);
    const match = matches.find(({ playerAId, playerBId }) =>
      [nameOf(playerAId), nameOf(playerBId)].every((name) => pair.includes(name)),
    );
    const [a, b] = nameOf(match?.playerAId ?? null) === winner ? [3, 0] : [0, 3];
    if (match) void team.setResult(match.id, a!, b!);
  };
  const finish = () => ['Red Blue', 'Blue Gold', 'Gold Red'].forEach((pair) => setWinner(pair, pair.split(' ')[0]!));
  // Three teams need three rounds, each with one pair and one team sitting out. The results go in
  // before the next round is paired, and the last finish() below covers round 3.
  for (const round of [2, 3]) {
    finish();
    expect(await team.pairNextRound({ round })).toBeNull();
  }
  finish();

  function Screen() {
    // Read through the store's subscription, so that results set outside React draw both
    // components again.
    const session = useSyncExternalStore(desk.store.subscribe, () => desk.session);
    const t = session.tournament as TeamEvent;
    const shared = { t, regNo: registrationNumbers(t.players), store: session };
    return (
      <>
        <CrownFromStandings {...shared} />
        <TeamStandingsTable {...shared} group={teamStandings(t)[0]} locked={false} decide={isFirstPhaseComplete(t)} />
      </>
    );
  }
  render(<Screen />);
  return { desk, nameOf, setWinner };
}

/**
 * Leaves out the header row and takes the first team name in each remaining row.
 */
const order = () =>
  within(screen.getByRole('table'))
    .getAllByRole('row')
    .slice(1)
    .map((row) => /Red|Blue|Gold/.exec(row.textContent)![0]);
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }));

test('a tie for 1st is put in order by hand, then crowned; a late correction offers the other team', async () => {
  const { desk, nameOf, setWinner } = await playCircle();
  // The crown asks through window.confirm, which has to say yes here.
  vi.stubGlobal('confirm', () => true);
  expect(order()).toEqual(['Red', 'Blue', 'Gold']);
  expect(screen.getByText('⚠ A tie for 1st — decide it with ▲▼ before the crown.')).toBeTruthy();
  expect(screen.queryByRole('button', { name: /Crown/ })).toBeNull();

  const up = screen.getByRole('button', { name: 'Move Blue up' });
  up.focus();
  fireEvent.click(up);
  expect(order()).toEqual(['Blue', 'Red', 'Gold']);
  expect(document.activeElement, 'a key held too long does nothing more').toBe(up);
  // Blue is first by now, so its up button is only aria-disabled: it still takes the click and
  // keeps the focus, but the order stays.
  fireEvent.click(up);
  expect(order()).toEqual(['Blue', 'Red', 'Gold']);
  expect(screen.getAllByText('tied on everything — in the order you set')).toHaveLength(3);

  await act(async () => press('🏆 Crown Blue'));
  expect(nameOf(desk.session.championId)).toBe('Blue');
  // Turns Red's win round. Blue now has two wins, Gold one and Red none, so the crowned team still
  // leads and nothing is offered.
  act(() => setWinner('Red Blue', 'Blue'));
  expect(screen.queryByText(/A result changed after the crown/)).toBeNull();
  // With this and the win over Red, Gold has two wins to Blue's one, and the standings no longer
  // agree with the crown.
  act(() => setWinner('Blue Gold', 'Gold'));
  act(() => setWinner('Gold Red', 'Gold'));
  expect(screen.getByText(/A result changed after the crown: the standings now put Gold 1st/)).toBeTruthy();
  await act(async () => press('Crown Gold instead'));
  expect(nameOf(desk.session.championId)).toBe('Gold');
});
