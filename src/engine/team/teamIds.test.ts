/*
 * Pins one round id and one match id to literal values, then checks that changing the draw, the
 * round number or the order of the sides changes a match id.
 */
import { expect, test } from 'vitest';
import { teamMatchId, teamRoundId } from './teamIds';

test('ids never change: events that were played hold them', () => {
  expect(teamRoundId('event', 'draw', 'swiss', 'rr', 3)).toBe('9c110b53-365e-5cbb-96fa-aa1f299cab56');
  // The null side enters the hashed name as "bye".
  expect(teamMatchId('event', 'draw', 'swiss', 'sw', 1, 'red', null)).toBe('411fcfe9-a8d3-533b-9310-ec5045d8af96');
});

test('each part of the name makes another id, the order of the sides too', () => {
  const ids = [
    teamMatchId('event', 'draw', 'swiss', 'rr', 3, 'red', 'blue'),
    teamMatchId('event', 'draw', 'swiss', 'rr', 3, 'blue', 'red'),
    teamMatchId('event', 'other', 'swiss', 'rr', 3, 'red', 'blue'),
    teamMatchId('event', 'draw', 'swiss', 'rr', 4, 'red', 'blue'),
  ];
  expect(new Set(ids).size).toBe(ids.length);
});
