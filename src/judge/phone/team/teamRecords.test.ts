/*
 * Tests how a phone's team records survive two copies, one in local storage and one in a mirror
 * that answers late. `openPhone` fills both and holds the mirror's answer back until `readMirror`,
 * so a test can open and change records before it arrives. The cases then look at recovery, at
 * joining copies that went separate ways, and at which old records are removed.
 */
import { expect, test } from 'vitest';
import { memoryTexts } from '../../../../tests/kit/memoryTexts';
import type { JudgeMirror, MirrorRecord } from '../link/judgeMirror';
import { mergeTeamRecords, type Battle, type TeamRecord } from './teamRecord';
import { createTeamRecords } from './teamRecords';

const DAY = 24 * 60 * 60 * 1000;
const NOW = Date.parse('2027-03-07T09:00:00Z');
const [spin, over, burst]: Battle[] = [
  { side: 'a', ft: 'spin' },
  { side: 'b', ft: 'over' },
  { side: 'a', ft: 'burst' },
];
/**
 * A record with nothing but the board in play. The cast is needed because battles taken out of an
 * array by position may be typed as undefined.
 */
const on = (n: number, ...taps: (Battle | undefined)[]): TeamRecord => ({ cur: { n, taps: taps as Battle[] } });

/** A phone whose mirror answers when the test says so. */
function openPhone(
  local: Record<string, object>,
  mirrored: Record<string, { c: number; record: object; at?: number }>,
) {
  const stored = new Map(Object.entries(local).map(([k, record]) => [k, JSON.stringify(record)]));
  const texts = memoryTexts(stored);
  // `at` takes the value of `c` unless a test gives its own, so a record's age follows from its
  // stamp.
  const table = new Map<string, MirrorRecord>(
    Object.entries(mirrored).map(([k, { c, record, at = c }]) => [k, { k, c, v: JSON.stringify(record), at }]),
  );
  let answer = () => {};
  // The promise runs its function at once, so `answer` is already the real resolver before a test
  // can call it.
  const isAsked = new Promise<void>((resolve) => (answer = resolve));
  const mirror: JudgeMirror = {
    put: (k, c, v) => void table.set(k, { k, c, v, at: NOW }),
    get: async (k) => table.get(k) ?? null,
    withPrefix() {
      // Collected when the mirror is asked, not when it answers: what a test writes in between is
      // missing from the answer.
      const found = [...table.values()];
      return isAsked.then(() => found);
    },
    remove: async (keys) => keys.forEach((k) => table.delete(k)),
  };
  const records = createTeamRecords({ texts, storedKeys: () => [...stored.keys()], mirror, now: () => NOW });
  const readMirror = () => {
    answer();
    return records.ready();
  };
  return { records, texts, table, readMirror };
}

test('what local storage lost is found in the mirror and stored again', async () => {
  const { records, texts, readMirror } = openPhone({}, { 'kvt_team_j:m1': { c: 5, record: { la: ['x'], _mc: 5 } } });
  await readMirror();
  // Opening comes after the read here. Local storage has nothing, which counts as stamp 0, so the
  // known copy with stamp 5 is written back to it.
  records.open('m1');
  expect(records.get('m1')).toEqual({ la: ['x'] });
  expect(texts.get('kvt_team_j:m1')).toContain('"la":["x"]');
});

test('battles tapped before the mirror was read stand behind those it brings', async () => {
  const { records, readMirror } = openPhone(
    { 'kvt_team_j:m1': { ...on(2, spin), _mc: 1 } },
    { 'kvt_team_j:m1': { c: 2, record: on(2, spin, over, over) } },
  );
  // The order matters: the mirror is asked first, then the match is opened with the local copy as
  // its base, and only then come the new battles. Stamp 2 beats the base's 1, so the copies are
  // merged instead of one replacing the other.
  void records.ready();
  records.open('m1');
  records.update('m1', (record) => ({ ...record, ...on(2, spin, burst, burst) }));
  await readMirror();
  // The shared spin stands once, then the mirror's two battles, then the two tapped here.
  expect(records.get('m1').cur!.taps).toEqual([spin, over, over, burst, burst]);
});

// The third row differs in the board number, so the battles can't be put in one line: this phone's
// board stays and the other goes to `lostCur`.
test.each([
  { theirs: on(2, spin, over), mine: on(2, spin, burst), result: on(2, spin, over, burst), because: 'both went on' },
  { theirs: on(2, spin, over), mine: on(2, spin), result: on(2, spin, over), because: 'nothing was done here' },
  {
    theirs: on(2, over),
    mine: on(3, burst),
    result: { ...on(3, burst), lostCur: [{ n: 2, taps: [over] }] },
    because: 'another board is played here',
  },
  { theirs: { end: 1 }, mine: { la: ['x'] }, result: { end: 1, la: ['x'] }, because: 'each changed something else' },
] as const)('two copies of a record become one: $because', ({ theirs, mine, result }) => {
  const base = on(2, spin);
  // Lays each row over the base, so a row that names only `end` or `la` leaves the board in play
  // unchanged.
  const whole = (record: object) => ({ ...base, ...record }) as TeamRecord;
  expect(mergeTeamRecords(base, whole(theirs), whole(mine))).toEqual(whole(result));
});

test('last month’s records go, unless the phone was only put away or its clock was wrong', async () => {
  // One day past the 30 that a record is kept.
  const old = { c: NOW - 31 * DAY, record: { started: 1 } };
  const recent = { c: NOW, record: { started: 1 } };
  const wrongClock = { c: Date.parse('2001-01-01'), record: { started: 1 } };
  // The old record is in both places and must go from both. No test step opens it, as an opened
  // record would be kept.
  const busy = openPhone(
    { 'kvt_team_j:o': { _mc: old.c } },
    { 'kvt_team_j:o': old, 'kvt_team_j:r': recent, 'kvt_team_j:w': wrongClock },
  );
  await busy.readMirror();
  expect([...busy.table.keys()]).toEqual(['kvt_team_j:r', 'kvt_team_j:w']);
  expect(busy.texts.get('kvt_team_j:o')).toBeNull();
  // Age is measured from the newest record known. With this one alone the difference is 0, so a
  // phone that was put away keeps it.
  const quiet = openPhone({}, { 'kvt_team_j:o': old });
  await quiet.readMirror();
  expect(quiet.table.size).toBe(1);
});
