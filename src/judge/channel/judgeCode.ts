import { deviceTexts } from '../../platform/pageStorage';

/** A typed or scanned code as every key, channel and link holds it: "d4f-t8b" is "D4FT8B". */
export function normalizeJudgeCode(text: string): string {
  return text.toUpperCase().replace(/[^0-9A-Z]/g, '');
}

/** The key that a judge link carries: without it the desk refuses what this phone writes. */
export function saveJudgeKey(code: string, key: string): void {
  if (key) deviceTexts.set(`kvt_judge_tok_j:${normalizeJudgeCode(code)}`, key);
}
