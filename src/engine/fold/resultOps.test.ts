/*
 * Plays ops on a single match and checks its status, score and winner together with the audit. The
 * table covers taps, undos, absolute scores, confirmations, claims and releases, each case on a
 * fresh desk so that nothing carries over. The tests after it cover counted finishes, the limit of
 * the tap ledger, and matches decided by games.
 */
import { expect, test } from 'vitest';
import { newDesk, type TestDesk } from '../../../tests/kit/newDesk';
import { liveTaps } from '../ops/liveTaps';

/**
 * The round id `r` makes the first match `r-1`, the id that the expected messages and the game
 * payloads rely on.
 */
const started = () => newDesk().register('ana', 'ben').pairRound({ roundId: 'r' });
const live = { final: false };
const onMatch = (text: string) => `match r-1: ${text}`;

test.each<{ play: (desk: TestDesk) => unknown; score: string; told?: string[]; because: string }>([
  {
    // The taps give 2:1, and the undo takes away the whole 2 of `t`, not a single point.
    play: (desk) => desk.tap(1, 'a', { tapId: 't', pts: 2 }).tap(1, 'b').undo(1, 't'),
    score: 'live 0:1',
    because: 'an undo takes its tap back',
  },
  {
    // An undo is remembered by tap id even before its tap is known, so the tap never counts and
    // the match doesn't start.
    play: (desk) => desk.undo(1, 't').tap(1, 'a', { tapId: 't' }),
    score: 'upcoming 0:0',
    because: 'the undo came first',
  },
  {
    // Both taps make 2, the first undo leaves 1, and the second finds `t` already taken back.
    play: (desk) => desk.tap(1, 'a').tap(1, 'a', { tapId: 't' }).undo(1, 't').undo(1, 't'),
    score: 'live 1:0',
    because: 'two desks took the same tap back',
  },
  {
    // The tap id alone makes a duplicate: the second tap is for the other side and still doesn't
    // count.
    play: (desk) => desk.tap(1, 'a', { tapId: 't' }).tap(1, 'b', { tapId: 't' }),
    score: 'live 1:0',
    told: [`ignored: ${onMatch('duplicate tap t')}`],
    because: 'a tap was sent twice',
  },
  {
    // The tap brings 3, then the absolute score sets 1. Undoing the tap would give 1 - 3 = -2,
    // which is held at 0.
    play: (desk) => desk.tap(1, 'a', { tapId: 't', pts: 3 }).final(1, '1-0', live).undo(1, 't'),
    score: 'live 0:0',
    because: 'points never fall below 0',
  },
  {
    play: (desk) => desk.final(1, '4-2').tap(1, 'b', { tapId: 't' }).undo(1, 't'),
    score: 'final 4:2 ana',
    told: [`ignored: ${onMatch('tap after final')}`, `ignored: ${onMatch('undo after final')}`],
    because: 'late taps are kept but never count',
  },
  { play: (desk) => desk.final(1, '4-4'), score: 'final 4:4', because: 'a draw has no winner' },
  {
    play: (desk) => desk.final(1, '4-2').final(1, '3-0', live),
    score: 'final 4:2 ana',
    told: [`ignored: ${onMatch('stale live tick after final')}`],
    because: 'a live score arrived late',
  },
  {
    // Without `v2` the op passes for one of an older desk, and its absolute 0-3 must not overwrite
    // the tapped point.
    play: (desk) => desk.tap(1, 'a').final(1, '0-3', { ...live, v2: undefined }),
    score: 'live 1:0',
    told: [`ignored: ${onMatch('pre-V2 absolute tick on a tap-scored match')}`],
    because: 'an older desk knows nothing of the taps',
  },
  {
    // Unlike a live score, a final in the old form does win over the taps, but it leaves a
    // conflict in the audit.
    play: (desk) => desk.tap(1, 'a').final(1, '0-4', { v2: undefined }),
    score: 'final 0:4 ben',
    told: [`result_conflict: ${onMatch('pre-V2 final 0-4 over tapped 1-0')}`],
    because: 'a final of an older desk stands and is told',
  },
  {
    play: (desk) =>
      desk.final(1, '0-0', { ...live, claim: { id: 'j', name: 'Jo' } }).final(1, '0-0', { ...live, release: true }),
    score: 'upcoming 0:0',
    because: 'a judge took the match and gave it back',
  },
  {
    play: (desk) => desk.tap(1, 'a').final(1, '0-0', { ...live, release: true }),
    score: 'live 1:0',
    told: [`ignored: ${onMatch('release refused — points on the board')}`],
    because: 'a match with points stays in play',
  },
  {
    // The op reopens and releases at once. The refusal covers both halves, so the match even stays
    // final.
    play: (desk) => desk.final(1, '4-2').final(1, '4-2', { ...live, reopen: true, release: true }),
    score: 'final 4:2 ana',
    told: [`ignored: ${onMatch('release refused — points on the board')}`],
    because: 'nor does taking back a final give its points away',
  },
  {
    // `uf` names the confirmation that is undone. The last op repeats that `fc` and is dropped,
    // which leaves the match live with its points.
    play: (desk) =>
      desk
        .final(1, '4-2', { fc: 'first' })
        .final(1, '4-2', { ...live, reopen: true, uf: 'first' })
        .final(1, '4-2', { fc: 'first' }),
    score: 'live 4:2',
    told: [`ignored: ${onMatch('final of first — that confirm was undone')}`],
    because: 'a late copy of an undone confirmation',
  },
  {
    // The correction holds the final when `first` comes again. An id that has already finalized
    // the match can't do so twice, or the late copy would bring back 4:2.
    play: (desk) =>
      desk.final(1, '4-2', { fc: 'first' }).final(1, '2-4', { fc: 'second' }).final(1, '4-2', { fc: 'first' }),
    score: 'final 2:4 ben',
    told: [`ignored: ${onMatch('final of first — that confirm finalized it before')}`],
    because: 'a late copy after a correction',
  },
  {
    // The final belongs to `first`, so undoing `other` has nothing to reopen.
    play: (desk) => desk.final(1, '4-2', { fc: 'first' }).final(1, '0-0', { ...live, reopen: true, uf: 'other' }),
    score: 'final 4:2 ana',
    told: [`ignored: ${onMatch('reopen of other — the final it holds is not that confirm’s')}`],
    because: 'somebody else confirmed meanwhile',
  },
])('$score: $because', ({ play, score, told = [] }) => {
  const desk = started();
  play(desk);
  // The defaults let a match that was never scored read as 0:0.
  const { status, pointsA = 0, pointsB = 0, winnerId } = desk.match(1);
  expect(`${status} ${pointsA}:${pointsB}${winnerId ? ` ${winnerId}` : ''}`).toBe(score);
  // A case without `told` asserts that nothing at all was reported.
  expect(desk.told).toEqual(told);
});

test('finishes and penalties are counted for their side, and a final of an older desk keeps them', () => {
  const desk = started()
    .tap(1, 'a', { finish: 'burst', pts: 2 })
    .tap(1, 'a', { finish: undefined, penalty: true, tapId: 'p' });
  // The burst gives 2 points and the penalty 1, both to side a.
  expect(desk.match(1)).toMatchObject({ pointsA: 3, finishesA: { burst: 1, penalty: 1 } });
  desk.undo(1, 'p').final(1, '2-0', { v2: undefined });
  // The undo takes the penalty out of the counts, and the older final of 2-0 leaves the burst
  // standing.
  expect(desk.match(1).finishesA).toEqual({ spin: 0, over: 0, burst: 1, xtreme: 0 });
  expect(liveTaps(desk.match(1))).toHaveLength(1);
});

test('the ledger of a match takes 256 taps', () => {
  const desk = started();
  const { id: matchId } = desk.match(1);
  // Each tap has its own id, otherwise the duplicate check would answer before the limit does. Tap
  // 257 is the one refused.
  for (let tap = 1; tap <= 257; tap++) desk.appendRaw('SCORE_DELTA', { matchId, tapId: `t${tap}`, side: 'a', pts: 1 });
  expect(desk.match(1).taps).toHaveLength(256);
  expect(desk.told).toEqual([`invalid: ${onMatch('tap ledger full')}`]);
});

test('games decide a match; a corrected winner of another device is reported', () => {
  const desk = started();
  const game = { matchId: 'r-1', loserId: null, finishType: 'burst', points: 2 } as const;
  // Game 2 is entered before game 1 on purpose: the match must list them by number.
  desk.append('ENTER_GAME_RESULT', { ...game, gameNo: 2, winnerId: 'ana' });
  desk.append('ENTER_GAME_RESULT', { ...game, gameNo: 1, winnerId: 'ana' });
  expect(desk.match(1)).toMatchObject({ status: 'final', winnerId: 'ana', games: [{ gameNo: 1 }, { gameNo: 2 }] });
  // The amendment leaves one game each, so the match loses its winner and is live again.
  desk.appendRaw('AMEND_RESULT', { ...game, gameNo: 1, winnerId: 'ben' }, { deviceId: 'other' });
  expect(desk.match(1)).toMatchObject({ status: 'live', winnerId: null });
  expect(desk.result.audit).toMatchObject([
    {
      action: 'result_conflict',
      detail: 'match r-1 game 1: ana → ben',
      before: { winnerId: 'ana' },
      after: { winnerId: 'ben' },
    },
  ]);
});
