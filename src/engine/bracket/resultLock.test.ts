/*
 * Checks when a final result may still be corrected and which of the two locks holds it otherwise.
 * A table of knockout cases shares a few bracket scripts, each extended from a shorter one or
 * written out in full. Two more tests cover Swiss rounds and byes.
 */
import { expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { resultLockOf, type ResultLock } from './resultLock';

const SINGLE = ['winners 1: ana 4-1 dia, ben 4-2 cem'];
const SINGLE_ENDED = [...SINGLE, 'winners 2: ana 4-3 ben', 'bronze 2: dia 4-0 cem'];
const DOUBLE = ['winners 1: ana 4-1 dia, ben 4-2 cem', 'winners 2: ana 4-3 ben', 'losers 1: dia 4-0 cem'];
const DOUBLE_ENDED = [...DOUBLE, 'losers 2: dia 4-1 ben', 'grand_final 1: ana 1-4 dia', 'grand_final 2: ana 4-1 dia'];
/**
 * The two matches of the first placement round feed both later ones: hal and gil won and play on
 * for 5th, eva and fay lost and play on for 7th.
 */
const PLACES = [
  'winners 1: ana 4-1 hal, dia 4-1 eva, ben 4-1 gil, cem 4-1 fay',
  'placement 4: hal 4-1 eva, gil 4-1 fay',
  'winners 2: ana 4-1 dia, ben 4-1 cem',
  'placement 4: hal 4-1 gil',
  'placement 6: eva 4-1 fay',
  'winners 3: ana 4-1 ben',
  'bronze 3: dia 4-1 cem',
];

// `round` is the position in `rounds`, counted from 1, and not the number in the text: in
// `SINGLE_ENDED`, 3 means the bronze match, and in its reversed copy it means "winners 1".
test.each<{ rounds: string[]; round: number; crowned?: string; lock: ResultLock | null; because: string }>([
  { rounds: SINGLE, round: 1, lock: null, because: 'nobody was paired again' },
  { rounds: SINGLE_ENDED, round: 1, lock: 'played-on', because: 'the final stands' },
  { rounds: SINGLE_ENDED, round: 2, lock: null, because: 'the final may be corrected until the crown' },
  { rounds: SINGLE_ENDED, round: 2, crowned: 'ana', lock: 'crowned', because: 'it made the champion' },
  { rounds: SINGLE_ENDED, round: 2, crowned: 'ben', lock: null, because: 'the final was corrected after the crown' },
  { rounds: SINGLE_ENDED, round: 3, crowned: 'ana', lock: null, because: 'third place is still open' },
  { rounds: DOUBLE, round: 2, lock: null, because: 'its loser waits for the losers bracket' },
  { rounds: DOUBLE_ENDED, round: 2, lock: 'played-on', because: 'its loser came back into the grand final' },
  { rounds: DOUBLE_ENDED, round: 5, lock: 'played-on', because: 'the reset is paired' },
  { rounds: DOUBLE_ENDED, round: 6, lock: null, because: 'nothing comes after the reset' },
  { rounds: PLACES, round: 2, crowned: 'ana', lock: 'played-on', because: 'it fed the games for 5th and 7th place' },
  { rounds: PLACES, round: 4, crowned: 'ana', lock: null, because: '5th place fed nothing' },
  { rounds: SINGLE_ENDED.toReversed(), round: 3, lock: 'played-on', because: 'a round brought back stands last' },
  { rounds: SINGLE_ENDED.toReversed(), round: 2, lock: null, because: 'nothing follows the final' },
  {
    rounds: ['winners 1: ana 1-4 dia, ben 4-2 cem', 'winners 2: ana 4-3 ben'],
    round: 1,
    crowned: 'ana',
    lock: null,
    because: 'ana lost and played on: the result has to fit',
  },
  {
    rounds: ['winners 1: ana 3:3 dia, ben 4-2 cem', 'winners 2: ana 4-3 ben'],
    round: 1,
    lock: null,
    because: 'it is open',
  },
])(
  'knockout round $round of $rounds.length, crowned $crowned: $lock, as $because',
  ({ rounds, round, crowned, lock }) => {
    const event = eventWhere({ players: 'ana ben cem dia eva fay gil hal', knockout: rounds });
    // The first match of the round stands for all of it. A case without `crowned` is an event
    // without a champion.
    expect(resultLockOf(event, event.rounds[round - 1]!.matches[0]!, crowned ?? null)).toBe(lock);
  },
);

test('an open match of an earlier Swiss round is not locked, whatever came after it', () => {
  const event = eventWhere({ players: 'ana ben cem dia', swiss: ['ana 3:2 ben, cem 4-1 dia', 'ana v cem, ben v dia'] });
  const [open, final] = event.rounds[0]!.matches;
  // Both matches are in round 1 and all four players were paired again, yet the lock falls on the
  // finished match alone.
  expect([open!, final!].map((match) => resultLockOf(event, match, null))).toEqual([null, 'played-on']);
  // Even a champion locks no open match, because the status is checked before the crown.
  expect(resultLockOf(event, open!, 'ana')).toBeNull();
});

test('a bye is no opponent: two byes of one round do not lock each other', () => {
  const event = eventWhere({ players: 'ana ben', knockout: ['winners 1: ana bye', 'winners 2: ben bye'] });
  // Both byes have an empty side. If that counted as a player, the bye of ben would look like a
  // later match of ana's round 1 opponent and lock it.
  expect(resultLockOf(event, event.rounds[0]!.matches[0]!, null)).toBeNull();
});
