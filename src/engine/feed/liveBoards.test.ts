/*
 * Checks which messages of a judge are believed and what the feed then shows. The cases share a
 * team event whose first match has one board recorded, so board 2 is the next to claim. By default
 * the sender also holds the match, and a case overrides only what it is about.
 */
import { expect, test } from 'vitest';
import { teamEventWhere } from '../../../tests/kit/teamEventWhere';
import { buildLiveBoards, isValidLivePoints, validateLiveBoardClaim, validateLiveBoardPoints } from './liveBoards';

const event = teamEventWhere({
  teams: { red: 'ron rio ria', blue: 'ben bob bea' },
  swiss: ['red 1:0 blue', 'red v blue'],
  boards: { 'swiss-1-m1': ['ron 4-0 ben'] },
});
const matchId = 'swiss-1-m1';
const sender = { holderId: 'j1', senderId: 'j1' };

// The trailing side must have fewer than 4 points, so 4–3 passes and 4–4 does not. A side may
// reach 9 but not 10, and fractions or digits sent as text fail.
test.each([
  [4, 3, true],
  [9, 0, true],
  [4, 4, false],
  [10, 0, false],
  [2.5, 1, false],
  ['1', 1, false],
])('live points %s–%s: %s', (pa, pb, valid) => {
  expect(isValidLivePoints(pa, pb)).toBe(valid);
});

test.each([
  { claim: { n: 2, a: 'rio', b: 'bob' }, ok: true, because: 'the next board' },
  { claim: { n: 3, a: 'rio', b: 'bob' }, ok: false, because: 'board 2 is not recorded' },
  { claim: { n: 3, a: 'rio', b: 'bob' }, options: { recordsBoard: 2 }, ok: true, because: 'the same note records it' },
  { claim: { n: 2, a: 'bob', b: 'rio' }, ok: false, because: 'members of the wrong teams' },
  {
    claim: { n: 2, a: 'rio', b: 'bob' },
    options: { senderId: 'j2' },
    ok: false,
    because: 'another judge holds the match',
  },
  {
    claim: { n: 2, a: 'rio', b: 'bob' },
    options: { holderId: '', senderId: '' },
    ok: false,
    because: 'nobody holds it',
  },
  { claim: null, ok: false, because: 'a broken message' },
])('a claim of $claim: $because', ({ claim, options, ok }) => {
  expect(validateLiveBoardClaim(event, matchId, claim, { ...sender, ...options })).toEqual(ok ? claim : null);
});

test('points must name the claimed pair; a finish nobody knows is left out', () => {
  const message = { n: 2, a: 'rio', b: 'bob', pa: 3, pb: 1, last: { side: 'a', ft: 'xtreme' } };
  const board = { n: 2, a: 'rio', b: 'bob' };
  const validate = (sent: object, claimed = board) =>
    validateLiveBoardPoints(event, matchId, sent, { ...sender, board: claimed });
  expect(validate(message)).toEqual({ ...board, pa: 3, pb: 1, lf: 'x', ls: 'a' });
  // Every plain object inherits toString, so this passes only if the finish is looked up among own
  // keys. The points survive without it.
  expect(validate({ ...message, last: { side: 'a', ft: 'toString' } })).toEqual({ ...board, pa: 3, pb: 1 });
  // The board number matches the claim but the pair does not, so the whole message is refused.
  expect(validate(message, { n: 2, a: 'ria', b: 'bob' })).toBeNull();
});

test('the feed takes the points when they fit the claim, and shows nothing of a match not begun', () => {
  const stage = { broadcast: null, championId: null };
  const claim = { n: 2, a: 'rio', b: 'bob' };
  const points = { ...claim, pa: 1, pb: 0 };
  // Only the first round is kept, which makes its match the featured one.
  const now = { ...event, rounds: event.rounds.slice(0, 1) };
  expect(buildLiveBoards(now, { [matchId]: claim }, stage, { [matchId]: points })).toEqual({ [matchId]: points });
  // The points name rio and the claim names ria: the claim wins and is shown without points.
  expect(buildLiveBoards(now, { [matchId]: { ...claim, a: 'ria' } }, stage, { [matchId]: points })).toEqual({
    [matchId]: { n: 2, a: 'ria', b: 'bob' },
  });
  expect(buildLiveBoards(event, { 'swiss-2-m1': { n: 1, a: 'rio', b: 'bob' } }, stage, null)).toBeNull();
});
