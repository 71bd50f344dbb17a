/*
 * Fills the storage with keys of both kinds and checks which ones outlive the reset.
 */
import { expect, test } from 'vitest';
import { resetLocalStorageKeepJudge } from './resetLocalStorageKeepJudge';

test('a reset keeps a judge’s keys and unsent results, and nothing else', () => {
  // Already in sorted order, because the keys left over are sorted before they are compared.
  const kept = ['kvt_judge_id', 'kvt_judge_o:j1', 'kvt_judge_ob:D4FT8B:j1', 'kvt_judge_tok_j:D4FT8B', 'kvt_team_j:m1'];
  for (const key of [...kept, 'kvt_judge_last', 'kvt_judge_device', 'osterwyn:guest', 'sb-x-auth-token']) {
    localStorage.setItem(key, '1');
  }
  resetLocalStorageKeepJudge();
  expect(Object.keys(localStorage).sort()).toEqual(kept);
});
