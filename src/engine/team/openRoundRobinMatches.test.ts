/*
 * Checks how many round robin matches a team still has ahead, and whether a withdrawn team must be
 * given walkovers. Both tests use a group of six with two rounds paired, where team a has played f
 * and is paired with e.
 */
import { expect, test } from 'vitest';
import { eventWhere, type Story } from '../../../tests/kit/eventWhere';
import type { EventState, EventTeam } from '../model/event';
import { needsWalkover, openRoundRobinMatches } from './openRoundRobinMatches';
import { TEAM_FORMAT_3V3 } from './teamFormatPreset';

const six = 'a b c d e f';
// The schedule of six: a–f, then a–e, a–d, a–c, a–b.
const twoRounds = ['a 4-1 f, b 4-1 e, c 4-1 d', 'a vs e, f 4-1 d, b 4-1 c'];

// For team a the four are e, already paired, and d, c and b from the rounds to come. Once b has
// dropped out, three are left.
test.each<{ story: Partial<Story>; open: number; because: string }>([
  { story: { groups: [six], swiss: twoRounds }, open: 4, because: 'one is paired, three are still to come' },
  {
    story: { groups: [six], swiss: twoRounds, entries: { b: { droppedRound: 2 } } },
    open: 3,
    because: 'nobody plays who has left',
  },
  { story: { swiss: twoRounds }, open: 0, because: 'a Swiss has no schedule' },
  {
    story: { groups: [six], swiss: twoRounds, knockout: ['winners 1: a vs b'] },
    open: 0,
    because: 'the knockout has begun',
  },
])('$open open matches: $because', ({ story, open }) => {
  const event = eventWhere({ players: six, ...story });
  expect(openRoundRobinMatches(event, 'a')).toBe(open);
  // The same story is counted again as a team event, with phases filled in where the story gave
  // none; the number must not change.
  const teams = { ...event, format: { ...TEAM_FORMAT_3V3 }, phases: event.phases ?? { first: 'swiss', ko: true } };
  expect(openRoundRobinMatches(teams as EventState, 'a')).toBe(open);
});

test.each([
  { annul: false, walkover: undefined, needed: true },
  { annul: true, walkover: undefined, needed: false },
  { annul: false, walkover: true as const, needed: false },
])(
  'withdrawn, annulled $annul, given away already $walkover: walkover needed $needed',
  ({ annul, needed, walkover }) => {
    // The withdrawal and its annul flag sit on the team, while a walkover already given sits on
    // the entry, so the check needs both records.
    const team: EventTeam = { members: [], withdrawal: { reason: '', annul } };
    const event = eventWhere({
      players: six,
      groups: [six],
      swiss: twoRounds,
      entries: { a: walkover ? { walkover } : {} },
    });
    expect(needsWalkover({ ...event, format: TEAM_FORMAT_3V3, teams: { a: team } }, 'a')).toBe(needed);
  },
);
