import type { TeamEvent } from '../../../../engine/model/event';
import { hasMatchStarted, isFinalBestOf5, teamFinalMatch } from '../../../../engine/team/boardRules';
import type { HubStatus } from '../../../store/judges/judgeRegistries';

/** Goes into the sentence that says how long a match lasts. */
export const finalSeriesNote = ({ format }: TeamEvent) =>
  isFinalBestOf5(format) ? ' (the final: first to 3 of 5)' : '';

/** Null while the series can still be changed. */
export function finalSeriesLock(event: TeamEvent, isCrowned: boolean): string | null {
  if (isCrowned) return 'the event is crowned';
  const final = teamFinalMatch(event);
  return final && hasMatchStarted(event, final) ? 'the final has started' : null;
}

const QUESTIONS = {
  3: 'Back to BEST OF 3 for the final — first to 2 boards?',
  5: `Make the final BEST OF 5 — first to 3 boards (3–0, 3–1 or 3–2)?

Boards 4 and 5: each captain picks again, privately, from the 3 players who played boards 1–3. The reserve can’t come in, and nobody plays more than twice.`,
};

/** Older pages can't play a final of 5 boards: the question says how many of them are about. */
export function finalSeriesQuestion(series: 3 | 5, hub: HubStatus | null): string {
  const { oldFinalConsoles: desks = 0, oldJudges: judges = 0 } = hub ?? {};
  const warnings = [
    desks === 1 && '⚠ 1 desk is on an older version — it will show a red reload banner. Reload it before the final.',
    desks > 1 &&
      `⚠ ${desks} desks are on an older version — they will show a red reload banner. Reload them before the final.`,
    judges > 0 &&
      `⚠ ${judges} judge ${judges === 1 ? 'page' : 'pages'} must reload to judge the final (an older page does not list it).`,
  ].filter(Boolean);
  const rest = 'Every other round stays first to 2. It locks once the final starts.';
  return [QUESTIONS[series], rest, ...(warnings.length > 0 ? [warnings.join('\n')] : [])].join('\n\n');
}
