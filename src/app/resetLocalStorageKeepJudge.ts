/** A judge's phone keeps its keys, every result that no desk has acknowledged yet, and which ones didn't count. */
const KEPT = [
  'kvt_judge_tok',
  'kvt_judge_ob:',
  'kvt_judge_nc:',
  'kvt_judge_v2:',
  'kvt_judge_id',
  'kvt_team_j:',
  'kvt_judge_o:',
];

export function resetLocalStorageKeepJudge(): void {
  try {
    for (const key of Object.keys(localStorage)) {
      if (!KEPT.some((prefix) => key.startsWith(prefix))) localStorage.removeItem(key);
    }
  } catch {
    // Storage that can't be read holds nothing that could be in the way.
  }
}
