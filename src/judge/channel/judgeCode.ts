import { deviceTexts } from '../../platform/pageStorage';

/** A typed or scanned code as every key, channel and link holds it: "d4f-t8b" is "D4FT8B". */
export function normalizeJudgeCode(text: string): string {
  return text.toUpperCase().replace(/[^0-9A-Z]/g, '');
}

/** As people read and type it: "D4F-T8B". */
export const shownJudgeCode = (code: string) => `${code.slice(0, 3)}-${code.slice(3)}`;

/** Of a browser that stores nothing: its judge scores all the same, as long as the page is open. */
const unstoredKeys = new Map<string, string>();

const keyPlace = (code: string) => `kvt_judge_tok_j:${normalizeJudgeCode(code)}`;

/** The key that a judge link carries: without it the desk refuses what this phone writes. False if the page alone has it. */
export function saveJudgeKey(code: string, key: string): boolean {
  if (!key || deviceTexts.set(keyPlace(code), key)) return true;
  unstoredKeys.set(keyPlace(code), key);
  return false;
}

/** Empty for a phone that joined by a typed code: it may look, not score. */
export const judgeKeyForCode = (code: string): string =>
  unstoredKeys.get(keyPlace(code)) ?? deviceTexts.get(keyPlace(code)) ?? '';
