/*
 * Builds a 1v1 and a team event from the same groups, result and phases, so that a different
 * answer about their end comes from the kind of event.
 */
import { expect, test } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import { teamEventWhere } from '../../../../tests/kit/teamEventWhere';
import { isDecidedWithoutKnockout } from '../../../engine/pairing/eventShape';
import { isEventOver } from './eventFacts';

test('standings that decide end a 1v1 event; teams go on until the organizer has crowned one of them', () => {
  const played = { groups: ['red blue'], swiss: ['red 2-1 blue'], phases: { first: 'rr' as const, ko: false } };
  const solo = eventWhere({ ...played, players: 'red blue' });
  const teams = teamEventWhere({ ...played, teams: { red: 'ron rio ria', blue: 'ben bea bo' } });
  // Without this, the false for teams below could just as well come from standings that decide
  // nothing yet.
  expect([solo, teams].map(isDecidedWithoutKnockout)).toEqual([true, true]);
  expect([solo, teams].map((tournament) => isEventOver({ tournament, championId: null }))).toEqual([true, false]);
  expect(isEventOver({ tournament: teams, championId: 'red' })).toBe(true);
});
