import type { JudgeMatch } from '../../channel/judgeSnapshot';

export type FoundMatches = {
  matches: JudgeMatch[];
  /** What was looked for, when it was a number. */ no: number | null;
};

/** "18" and "#18" are desk numbers; in a team event "T3" and "3" are teams. Anything else is part of a name. */
export function findMatches(open: readonly JudgeMatch[], search: string): FoundMatches {
  const text = search.trim();
  if (!text) return { matches: [...open], no: null };
  const digits = (open.some(({ tb }) => tb) ? /^[#t]?(\d+)$/i : /^#?(\d+)$/).exec(text)?.[1];
  if (digits) {
    const no = Number(digits);
    return { matches: open.filter(({ aNo, bNo }) => aNo === no || bNo === no), no };
  }
  const part = text.toLowerCase();
  const has = (name: string) => name.toLowerCase().includes(part);
  return { matches: open.filter(({ aName, bName }) => has(aName) || has(bName)), no: null };
}
