/*
 * Pins down the Swiss pairing rules, first with small hand-written events and then by playing
 * random fields round by round. The small cases compare the pairing as text, so the order of pairs
 * and the sides count as well. The random fields check rules instead of exact pairs, with met
 * pairs and byes recorded by the test itself.
 */
import { expect, test } from 'vitest';
import { eventWhere, type Story } from '../../../tests/kit/eventWhere';
import { playRound, randomField } from '../../../tests/kit/playRounds';
import { pairKey, samePersonPairs } from './pairKey';
import { pairSwissOrder, swissRoundPairings, type Pairing } from './swissRoundPairings';

const text = (pairing: Pairing) => pairing.map((pair) => `${pair.playerAId}-${pair.playerBId ?? 'bye'}`).join(' ');
/**
 * Entries given this same handle count as one person in the stories below.
 */
const samePerson = { accountHandle: 'ana' };

test.each<{ because: string; story: Story; pairs: string }>([
  { because: 'neighbours meet, the last rests', story: { players: 'a b c d e f g' }, pairs: 'a-b c-d e-f g-bye' },
  {
    because: 'one person does not start against themselves',
    story: { players: 'a b c d', entries: { a: samePerson, b: samePerson } },
    pairs: 'a-c b-d',
  },
  {
    because: 'two entries of one person are all there is',
    story: { players: 'a b', entries: { a: samePerson, b: samePerson } },
    pairs: 'a-b',
  },
  {
    because: 'one person may meet later on; an open match counts as met',
    story: { players: 'a b c d', entries: { a: samePerson, b: samePerson }, swiss: ['a v c, b v d'] },
    pairs: 'a-b c-d',
  },
  {
    because: 'everybody has met: a rematch is better than no round',
    story: { players: 'a b c d', swiss: ['a v b, c v d', 'a v c, b v d', 'a v d, b v c'] },
    pairs: 'a-b c-d',
  },
  {
    because: 'who left is neither paired nor rested',
    story: { players: 'a b c d e', entries: { c: { droppedRound: 1 }, e: { droppedRound: 0 } } },
    pairs: 'a-b d-bye',
  },
])('$because', ({ story, pairs }) => {
  const event = eventWhere(story);
  // The round number matters: only round 1 keeps the entries of one person apart, so a story with
  // a round already played tests the later rule.
  expect(text(swissRoundPairings(event, event.rounds.length + 1))).toBe(pairs);
});

// The bye goes to the lowest entry without one, here c once d and e have rested. When everybody
// has rested, it falls back to the last, e.
test.each([
  { rested: ['d', 'e'], bye: 'c' },
  { rested: ['a', 'b', 'c', 'd', 'e'], bye: 'e' },
])('after byes of $rested the bye goes to $bye', ({ rested, bye }) => {
  const pairing = pairSwissOrder(['a', 'b', 'c', 'd', 'e'], new Set(), new Set(rested));
  expect(pairing.at(-1)).toEqual({ playerAId: bye, playerBId: null, isBye: true });
});

test('fields of 2 to 128: everybody plays, nobody twice, no rematch, no second bye', () => {
  // Takes each size up to 20, then steps of 9, which end exactly on 128.
  for (let size = 2; size <= 128; size += size < 20 ? 1 : 9) {
    let event = randomField(`swiss${size}`, size);
    const met = new Set<string>();
    const rested = new Set<string>();
    const onePerson = samePersonPairs(event);
    // Beyond half the field a rematch can become unavoidable.
    for (let round = 1; round <= Math.min(7, Math.floor(size / 2)); round++) {
      const pairing = swissRoundPairings(event, round);
      // A bye adds an empty list that flattens away, so its holder is listed once and odd fields
      // also add up to their size.
      const ids = pairing.flatMap((pair) => [pair.playerAId, pair.playerBId ?? []].flat());
      // The set size shows that nobody is missing; the list length shows that nobody appears
      // twice.
      expect(new Set(ids).size, `${size} entries, round ${round}`).toBe(size);
      expect(ids).toHaveLength(size);
      for (const { playerAId, playerBId } of pairing) {
        if (playerBId === null) {
          expect(rested.has(playerAId), `second bye of ${playerAId}`).toBe(false);
          rested.add(playerAId);
          continue;
        }
        const key = pairKey(playerAId, playerBId);
        expect(met.has(key), `${size} entries, round ${round}: rematch ${key}`).toBe(false);
        // No person has more than two entries, so four are always enough to keep them apart.
        if (round === 1 && size >= 4) expect(onePerson.has(key), `${key} is one person`).toBe(false);
        met.add(key);
      }
      // The next pairing must start from the event with this round in it, since earlier opponents
      // and byes are read from there.
      event = playRound(event, { roundNumber: round }, pairing);
    }
  }
});
