/*
 * Checks group play from the draw to the end of the phase: the round robin schedule, the seeded
 * draw, the pairings of a round after somebody left, when the phase or event is over, and the
 * suggested plans. Draws are repeated over many sizes and seeds, because their rules must hold for
 * more than one lucky shuffle.
 */
import { describe, expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { clampGroupCount, drawGroups, drawGroupsSeeded, eventGroups } from './drawGroups';
import { isDecidedWithoutKnockout, isFirstPhaseComplete } from './eventShape';
import { groupRoundPairings } from './groupRoundPairings';
import { pairKey } from './pairKey';
import { maxRoundRobinRounds, roundRobinSchedule } from './roundRobinSchedule';
import { suggestGroupFormats } from './suggestGroupFormats';

describe('a round robin', () => {
  test('of four, written out', () => {
    expect(
      roundRobinSchedule(['a', 'b', 'c', 'd']).map((round) => round.map((pair) => pair.join('')).join(' ')),
    ).toEqual(['da bc', 'ac bd', 'ab cd']);
  });

  test('of 2 to 40 brings every pair together once, and sides are fair', () => {
    for (let size = 2; size <= 40; size++) {
      const ids = Array.from({ length: size }, (_, index) => `e${index}`);
      const rounds = roundRobinSchedule(ids);
      expect(rounds).toHaveLength(maxRoundRobinRounds([ids]));
      // With an odd size one entry rests each round, so 5 entries give 4 different ids.
      for (const round of rounds) expect(new Set(round.flat()).size).toBe(size - (size % 2));
      const pairs = rounds.flat();
      expect(pairs).toHaveLength((size * (size - 1)) / 2);
      expect(new Set(pairs.map(([a, b]) => pairKey(a, b))).size).toBe(pairs.length);
      for (const id of ids) {
        const asA = pairs.filter(([a]) => a === id).length;
        // Of 3 matches an entry plays 1 or 2 as the first side; of 4 it plays exactly 2.
        expect(Math.abs(2 * asA - (size - 1)), `${id} of ${size}`).toBeLessThanOrEqual(1);
      }
    }
  });
});

describe('a draw', () => {
  test('depends on the seed alone', () => {
    const groups = [
      ['b', 'a', 'e'],
      ['c', 'f', 'd'],
    ];
    expect(drawGroupsSeeded(['a', 'b', 'c', 'd', 'e', 'f'], 2, 'abc')).toEqual(groups);
    // Reversed ids and a repeated one give the same groups, since the draw removes duplicates and
    // sorts before it shuffles.
    expect(drawGroupsSeeded(['f', 'c', 'e', 'b', 'd', 'a', 'a'], 2, 'abc')).toEqual(groups);
  });

  test('keeps the entries of one person as far apart as possible', () => {
    const ana = { accountHandle: 'ana' };
    for (let seed = 0; seed < 30; seed++) {
      const event = eventWhere({ players: 'a b c d e f g h', entries: { a: ana, b: ana, c: ana } });
      const ids = event.players.map((player) => player.id);
      const together = drawGroups(event, ids, 2, `${seed}`).map((group) => group.filter((id) => 'abc'.includes(id)));
      // Three entries in two groups can't all be apart, so the best split is 2 and 1.
      expect(new Set(together.map((group) => group.length))).toEqual(new Set([1, 2]));
      // Without the first player only two of Ana's entries are drawn, and these must be separated
      // under every seed.
      const group = drawGroups(event, ids.slice(1), 2, `${seed}`).find((members) => members.includes('b'));
      expect(group).not.toContain('c');
    }
  });

  // Seven entries fill at most 3 groups of two or more, and 40 would allow 20 but stop at 16. Zero
  // or no wish gives 1, even for a single entry.
  test.each([
    [7, 5, 3],
    [40, 20, 16],
    [3, 0, 1],
    [1, undefined, 1],
  ])('%d entries in %s groups make %d', (entries, wanted, count) => {
    expect(clampGroupCount(entries, wanted)).toBe(count);
  });
});

test('a match of somebody who left falls away, or is won by walkover; later rounds do not shift', () => {
  // Round 1 is the schedule's first round for a to d, so round 2 would be a against c and b
  // against d.
  const left = { players: 'a b c d', groups: ['a b c d'], swiss: ['d v a, b v c'] };
  const round2 = (entries: Record<string, object>) => {
    const event = eventWhere({ ...left, entries });
    return groupRoundPairings(event, eventGroups(event), 2);
  };
  // The schedule still counts c, so a rests rather than getting a new opponent, and b against d
  // stays in place.
  expect(round2({ c: { droppedRound: 1 } })).toEqual({
    pairings: [{ playerAId: 'b', playerBId: 'd', g: 0 }],
    resting: ['a'],
  });
  expect(round2({ c: { droppedRound: 1, walkover: true } })).toEqual({
    pairings: [
      { playerAId: 'a', playerBId: 'c', g: 0, walkover: true },
      { playerAId: 'b', playerBId: 'd', g: 0 },
    ],
    resting: [],
  });
});

test('the first phase is over after its last match, the event only without a knockout to come', () => {
  const groups = ['a b', 'c d'];
  const played = { players: 'a b c d', groups, swiss: ['a 4-1 b, c 4-2 d'] };
  // The score 3:2, unlike 4-2, leaves the match open and the phase with it.
  expect(isFirstPhaseComplete(eventWhere({ ...played, swiss: ['a 4-1 b, c 3:2 d'] }))).toBe(false);
  expect(isDecidedWithoutKnockout(eventWhere(played))).toBe(true);
  const withKnockout = eventWhere({ ...played, phases: { first: 'rr', ko: true } });
  expect([isFirstPhaseComplete(withKnockout), isDecidedWithoutKnockout(withKnockout)]).toEqual([true, false]);
});

test('group plans read as a sentence, the most sensible first', () => {
  // Each bracket of 4 plays 2 matches a round, so 4 brackets fill the 8 stadiums, and two from
  // each make 8.
  expect(suggestGroupFormats(16, 8)[0]?.line).toBe(
    '4 brackets of 4 · 3 rounds · 8 matches per round · about 1 h on 8 stadiums · top 2 per bracket → 8-team knockout',
  );
  // Groups of 3 and 4 both need 3 rounds and play 1 + 2 matches in each. Without times, the
  // stadiums go unmentioned too.
  expect(suggestGroupFormats(7, 0, { showTime: false }).map((plan) => plan.line)).toContain(
    '2 brackets of 3–4 · 3 rounds · 3 matches per round · top 2 per bracket → 4-team knockout',
  );
  expect(suggestGroupFormats(9, 8).every((plan) => plan.groups > 1)).toBe(true);
  expect(suggestGroupFormats(1, 8)).toEqual([]);
});
