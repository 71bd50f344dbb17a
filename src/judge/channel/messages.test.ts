/*
 * Feeds partly broken messages and presence to the readers and checks what is left: unusable
 * fields vanish, while a message without a field it can't do without reads as null.
 */
import { expect, expectTypeOf, test } from 'vitest';
import type { JudgeMatch } from './judgeSnapshot';
import { presentJudges, readDeskMessage, readPhoneMessage } from './messages';

const judge = { judgeId: 'j1', judgeName: 'Tobin', tok: 'key' };

test('a write that cannot be used still says whom to answer', () => {
  // The side 'c' and the text '3' as points are unusable and `more` is unknown: all three are left
  // out, the rest stays.
  const sent = { ...judge, matchId: 'm1', side: 'c', pts: '3', finish: 'spin', tapId: 'j1:x:t1', more: 'later builds' };
  expect(readPhoneMessage('tap', sent)).toEqual({ ...judge, matchId: 'm1', finish: 'spin', tapId: 'j1:x:t1' });
  // One character over the limit of 200 drops the id, while the three fields about the judge fall
  // back to empty text.
  expect(readPhoneMessage('tap', { tapId: 'x'.repeat(201) })).toEqual({ judgeId: '', judgeName: '', tok: '' });
  expect(readPhoneMessage('tap', 'tap')).toBeNull();
  // An ack must name its write, so without `cid` there is no message.
  expect(readDeskMessage('ack', { hk: '1' })).toBeNull();
  expect(readDeskMessage('ack', { cid: 'f1', sb: 1, vr: 'unknown' })).toEqual({ cid: 'f1', sb: 1 });
});

test('one broken match does not take the list away', () => {
  const match = { id: 'm1', aName: 'Ana', bName: 'Ben', aScore: 1, bScore: 0, firstTo: 4, stage: 'swiss', done: false };
  const list = readDeskMessage('matches', {
    tournamentName: 'Cup',
    finishPoints: { spin: 1, over: 2, burst: 2, xtreme: 3 },
    matches: [match, { ...match, id: 7 }, { ...match, id: 'm2', recentTaps: 'none', penA: 1 }],
    v: 2,
    sv: 'abc123',
    sq: 4,
  });
  // The numeric id costs the second match its place, but the unusable `recentTaps` costs the third
  // only that field.
  expect(list?.matches).toEqual([match, { ...match, id: 'm2', penA: 1 }]);
  expect(list).toMatchObject({ sv: 'abc123', sq: 4, v: 2 });
  expectTypeOf<JudgeMatch['stage']>().toEqualTypeOf<'swiss' | 'knockout'>();
  expectTypeOf<JudgeMatch['penA']>().toEqualTypeOf<number | undefined>();
});

test('each judge counts once, by what was published last', () => {
  // The newer entry of j1 stands first, so its time decides and not its position. In j2 the plain
  // text is skipped and the empty name becomes 'Judge'; j3 has no judgeId and is left out.
  const state = {
    j1: [
      { judgeId: 'j1', judgeName: 'Tobin', matchId: 'm2', at: 20, own: true },
      { judgeId: 'j1', judgeName: 'Tobin', matchId: 'm1', at: 10 },
    ],
    j2: [{ judgeId: 'j2', judgeName: '', matchId: null }, 'nothing'],
    j3: [{ at: 1 }],
  };
  expect(presentJudges(state)).toEqual([
    { judgeId: 'j1', judgeName: 'Tobin', matchId: 'm2', at: 20, own: true },
    { judgeId: 'j2', judgeName: 'Judge', matchId: null },
  ]);
});
