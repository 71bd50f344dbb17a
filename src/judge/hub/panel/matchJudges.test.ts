/*
 * Checks which name stands beside a live match, and whether it is marked as syncing or offline.
 * Each case gives some of the sources (judges on the channel, a claim, taps, writes around a
 * closed page), and `judgeOf` builds a one-match event from them and returns the entry for that
 * match.
 */
import { expect, test } from 'vitest';
import { newDesk } from '../../../../tests/kit/newDesk';
import type { PresentJudge } from '../../channel/messages';
import { matchJudges } from './matchJudges';

const ann: PresentJudge = { judgeId: 'ann', judgeName: 'Ann', matchId: null };

/** A match that lives by the taps of these judges. */
function judgeOf({
  taps = [],
  judges = [],
  claim,
  writing = [],
}: {
  taps?: (string | undefined)[];
  judges?: PresentJudge[];
  claim?: string;
  writing?: string[];
}) {
  const desk = newDesk().register('ana', 'ben').pairRound();
  const { id } = desk.match(1);
  // An undefined judge leaves the field out, as in a tap that carries no judge's id.
  for (const judgeId of taps) desk.tap(1, 'a', { ...(judgeId && { judgeId }) });
  // The cases can't know the id of the paired match: whatever they put in `matchId` or `pm` is
  // replaced by the real one, and null stays null.
  const at = (list: PresentJudge[]) =>
    list.map((judge) => ({ ...judge, matchId: judge.matchId && id, ...(judge.pm && { pm: [id] }) }));
  const claims = new Map(claim ? [[id, { id: claim, name: claim }]] : []);
  const present = at(judges);
  return matchJudges(desk.event, {
    judges: present,
    claims,
    nameOf: (judgeId) => ({ ann: 'Ann' })[judgeId],
    // Offline takes both: no entry on the channel and no writes under way.
    isOffline: (_match, judgeId) => !writing.includes(judgeId) && !present.some((judge) => judge.judgeId === judgeId),
  }).get(id);
}

test.each([
  { given: { judges: [{ ...ann, matchId: 'm' }] }, judge: { name: 'Ann', syncing: false }, because: 'on the match' },
  { given: { judges: [{ ...ann, pm: ['m'] }] }, judge: { name: 'Ann', syncing: true }, because: 'writes still wait' },
  { given: { claim: 'Bo' }, judge: { name: 'Bo', syncing: false, offline: true }, because: 'claimed and gone' },
  { given: { taps: ['ann'] }, judge: { name: 'Ann', syncing: false, offline: true }, because: 'scored and gone' },
  {
    given: { taps: ['ann'], writing: ['ann'] },
    judge: { name: 'Ann', syncing: false },
    because: 'the app still writes',
  },
  { given: { taps: ['ann'], judges: [ann] }, judge: undefined, because: 'present and busy elsewhere' },
  { given: { taps: [undefined] }, judge: { name: 'A phone judge', syncing: false, offline: true }, because: 'no id' },
  { given: { taps: ['desk:north'] }, judge: undefined, because: 'a laptop scored' },
])('beside a match stands $judge.name: $because', ({ given, judge }) => {
  // An `offline: false` would fail here: the field must be missing for a judge who is not offline.
  expect(judgeOf(given)).toEqual(judge);
});
