/*
 * Follows claims on matches through silence, reloads and moves to another match. Judges on the
 * channel are passed in by hand for each list, and the clock is moved past the limits for silence
 * and for writes. Two sets of claims that share one `texts` act as the tab before and after a
 * reload.
 */
import { expect, test, vi } from 'vitest';
import { memoryTexts } from '../../../../tests/kit/memoryTexts';
import { createTestClock } from '../../../../tests/kit/testClock';
import type { PresentJudge } from '../../channel/messages';
import { createMatchClaims } from './matchClaims';

const SECOND = 1000;
const on = (judgeId: string, matchId: string | null): PresentJudge => ({ judgeId, judgeName: judgeId, matchId });

function openClaims(texts = memoryTexts()) {
  const clock = createTestClock(async () => {});
  const onChange = vi.fn<() => void>();
  const claims = createMatchClaims('cup', { ...clock.time, texts, onChange });
  // Making a list also prunes claims, so asking for the holder can itself hand a match over.
  const holderOf = (matchId: string, ...present: PresentJudge[]) => claims.holdersForList(present).get(matchId)?.id;
  return { ...clock, claims, texts, onChange, holderOf };
}

test('a judge who drops off keeps the match for 15 seconds; then it is whose phone is on it', async () => {
  const { claims, holderOf, onChange, pass } = openClaims();
  claims.claim('m1', { id: 'ann', name: 'Ann' });
  expect(holderOf('m1', on('ann', 'm1'), on('bo', 'm1'))).toBe('ann');
  expect(holderOf('m1', on('bo', 'm1'))).toBe('ann');
  // The silence began with the first list without Ann, not with her claim: at 14 s she is still
  // within the 15.
  await pass(14 * SECOND);
  expect(holderOf('m1', on('bo', 'm1'))).toBe('ann');
  onChange.mockClear();
  // At 16 s the recheck, due at 15.5 s, has called `onChange`. The next list finds the 15 s over
  // and gives the claim to Bo.
  await pass(2 * SECOND);
  expect(onChange, 'a new list is due by itself').toHaveBeenCalled();
  expect(holderOf('m1', on('bo', 'm1'))).toBe('bo');
  expect(claims.claimedBy('m1')?.id).toBe('bo');
});

test('with nobody on the channel every claim stands, also after a reload', () => {
  const { claims, texts } = openClaims();
  claims.claim('m1', { id: 'ann', name: 'Ann' });
  expect(openClaims(texts).holderOf('m1')).toBe('ann');
});

test('an app that writes around its closed page holds the match for two minutes after the last write', async () => {
  const { claims, texts, holderOf, pass } = openClaims();
  claims.claim('m1', { id: 'ann', name: 'Ann' });
  claims.noteClaimWrite('m1', 'ann');
  await pass(100 * SECOND);
  claims.noteClaimWrite('m1', 'ann');
  // 119 s after the second write one second is left, though the first write is 219 s old. That
  // second write came long after the last save, so it was stored at once and a reload finds it.
  await pass(119 * SECOND);
  expect(holderOf('m1', on('bo', null))).toBe('ann');
  expect(claims.isOffline('m1', 'ann', false)).toBe(false);
  expect(openClaims(texts).claims.isOffline('m1', 'ann', false), 'after a reload').toBe(false);
  await pass(2 * SECOND);
  expect(claims.isOffline('m1', 'ann', false)).toBe(true);
});

test('a judge who went to another match has left the first', () => {
  const { claims, holderOf } = openClaims();
  claims.claim('m1', { id: 'ann', name: 'Ann' });
  // Ann is present and names another match, so the 15 seconds of grace don't apply. Nobody else is
  // on m1, so her claim ends.
  expect(holderOf('m1', on('ann', 'm2'))).toBeUndefined();
  expect(claims.claimedBy('m1')).toBeUndefined();
});

test('what the tab kept is read only where it makes sense', () => {
  const texts = memoryTexts();
  // The second pair has an id that is no string and the third is no pair. Both are dropped without
  // losing the first.
  texts.set('kvt_claims:cup', '[["m1",{"id":"ann","name":"Ann"}],["m2",{"id":4}],7]');
  texts.set('kvt_claimwrites:cup', '{');
  const { claims } = openClaims(texts);
  expect([...claims.claimed().keys()]).toEqual(['m1']);
});
