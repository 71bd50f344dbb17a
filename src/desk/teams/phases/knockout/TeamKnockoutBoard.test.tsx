/*
 * Runs the team knockout board against a real desk session and checks what it shows when teams
 * leave, a refusal comes late or a final has to change hands. A helper starts the knockout, gives
 * each first-round match a 2–1 result and renders the board through a store subscription, so
 * changes made on the session reach the screen. Each test then presses the buttons as a desk
 * would, with the browser's confirm replaced where a question comes up.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../../tests/kit/deskWorld';
import type { TeamEvent } from '../../../../engine/model/event';
import { defaultTournamentConfig } from '../../../../engine/presets/soloDefaults';
import { TeamKnockoutBoard } from './TeamKnockoutBoard';

/** The first round of a knockout whose first teams have won. */
async function showKnockout(...names: string[]) {
  const desk = createHall().createDesk('north', new Map(), null);
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team } = desk.session;
  team.makeTeamEvent(undefined, { koOnly: true });
  team.addTeams(names.map((name) => ({ id: name, name, members: [] })));
  await team.startStraightKnockout(names);
  // Taken before the results go in, so these objects are useful for their ids only; the current
  // result has to be read from the session again.
  const { matches } = desk.session.tournament!.rounds[0]!;
  // The first team of each match wins 2–1. With Red, Blue, Gold and Green as seeds 1 to 4, Red and
  // Blue go through.
  for (const { id } of matches) void team.setResult(id, 2, 1);
  function Board() {
    const session = useSyncExternalStore(desk.store.subscribe, () => desk.session);
    return <TeamKnockoutBoard t={session.tournament as TeamEvent} store={session} />;
  }
  render(<Board />);
  // The first match is the final only when two names were given, which is how the one test that
  // reads it calls this.
  return { desk, team, final: matches[0]! };
}

/**
 * Gives undefined when there is no such button, so a missing crown can be compared like a label.
 */
const crownButton = () => screen.queryByRole('button', { name: /Crown/ })?.textContent;

test('a team that won and then left is not announced for the next round', async () => {
  const { team } = await showKnockout('Red', 'Blue', 'Gold', 'Green');
  // Without annulling, Blue's win stays on record: the match still has Blue as winner, and only
  // the check for teams out of the event can drop the name.
  act(() => team.withdraw('Blue', { reason: 'Left', annul: false }));
  const confirm = vi.fn((_question: string) => false);
  vi.stubGlobal('confirm', confirm);
  fireEvent.click(screen.getByRole('button', { name: 'Advance → Final' }));
  // The line break right after Red matters: a second name would follow as a comma and fail this.
  expect(confirm.mock.calls[0]![0]).toContain('Through: Red\n');
});

test('why nothing was paired can still be read after the match that was opened meanwhile', async () => {
  const { team } = await showKnockout('Red', 'Blue', 'Gold', 'Green');
  vi.stubGlobal('confirm', () => true);
  // Replaced by the promise's own resolve below, so the test decides when the refusal arrives.
  let answer = (_refusal: string) => {};
  vi.spyOn(team, 'advanceKnockout').mockReturnValue(new Promise((resolve) => (answer = resolve)));
  fireEvent.click(screen.getByRole('button', { name: 'Advance → Final' }));
  // Opening a match clears the refusal shown so far. The answer comes after that, so it has to
  // outlast the closing of the match.
  fireEvent.click(screen.getByRole('button', { name: /^T1 ?Red/ }));
  await act(async () => answer('The event changed while syncing.'));
  fireEvent.click(screen.getByRole('button', { name: 'Close' }));
  expect(screen.getByRole('alert').textContent).toBe('The event changed while syncing.');
});

test('a disqualified winner is not crowned, and the final can go to the other team, after the crown too', async () => {
  const { desk, team, final } = await showKnockout('Red', 'Blue');
  expect(crownButton()).toBe('🏆 Crown Red');
  await act(async () => expect(await desk.session.crownChampion('Red')).toBeNull());
  act(() => team.withdraw('Red', { reason: 'DQ', annul: false }));
  const answer = '#1 Red is out of the event, so the final must go to #2 Blue: correct its result first.';
  expect(screen.getByText(`⚠ ${answer}`)).toBeTruthy();
  // The button is read first and the store asked second: the screen offers no crown, and a direct
  // call is refused with the same sentence as the warning.
  expect([crownButton(), await desk.session.crownChampion('Red')]).toEqual([undefined, answer]);
  fireEvent.click(screen.getByRole('button', { name: /^T1 ?Red/ }));
  fireEvent.click(screen.getByRole('button', { name: 'Blue 2–1' }));
  // Lets the pending promises and the renders they cause finish before the result is read.
  await act(async () => {});
  expect(desk.session.tournament!.rounds[0]!.matches.find(({ id }) => id === final.id)!.winnerId).toBe('Blue');
  expect(crownButton()).toBe('🏆 Crown Blue');

  // Another laptop disqualifies that one, too, while the question stands.
  vi.stubGlobal('confirm', () => {
    team.withdraw('Blue', { reason: 'DQ', annul: false });
    return true;
  });
  fireEvent.click(screen.getByRole('button', { name: /Crown/ }));
  expect((await screen.findByRole('alert')).textContent).toContain('both out of the event');
  fireEvent.click(screen.getByRole('button', { name: /^T1 ?Red/ }));
  expect(screen.queryByRole('alert'), 'the result can be corrected now').toBeNull();
});
