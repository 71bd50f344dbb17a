import type { JudgeMatch } from '../../channel/judgeSnapshot';

/** Who played, also when the match is in no list any more. */
export type Pair = Pick<JudgeMatch, 'aName' | 'bName' | 'aNo' | 'bNo'>;

const side = (name: string, no: number | undefined) => (no === undefined ? name : `#${no} ${name}`);

/** "#3 Tobin vs #7 Aldo"; empty without a match. */
export function pairLabel(match: Pair | null | undefined): string {
  return match ? `${side(match.aName, match.aNo)} vs ${side(match.bName, match.bNo)}` : '';
}
