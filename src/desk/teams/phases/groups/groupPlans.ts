/*
 * Words the bracket choice: which suggestions to show, and what a number of brackets means in
 * teams.
 */
import { roundRobinRoundCount } from '../../../../engine/pairing/roundRobinSchedule';
import type { GroupPlan } from '../../../../engine/pairing/suggestGroupFormats';
import { plural } from '../../../../shared/texts';

const MAX_SHOWN = 6;
/**
 * Stops before " · brackets of", so that part of the line survives the cut.
 */
const KNOCKOUT_PART = / · top \d.*?(?= · brackets of|$)/;

/** Without a knockout, plans that differ only in who goes through are one. */
export function suggestedPlans(plans: GroupPlan[], noKnockout: boolean): GroupPlan[] {
  if (!noKnockout) return plans.slice(0, MAX_SHOWN);
  // Keeps the first plan for each number of brackets; done before the slice, so duplicates don't
  // use up the six places.
  const firsts = plans.filter((plan, index) => plans.findIndex(({ groups }) => groups === plan.groups) === index);
  return firsts.slice(0, MAX_SHOWN).map((plan) => ({ ...plan, line: plan.line.replace(KNOCKOUT_PART, '') }));
}

export function bracketSizeText(teams: number, brackets: number): string {
  if (brackets === 1) {
    return `1 bracket = everyone plays everyone (${plural(roundRobinRoundCount(teams), 'round')})`;
  }
  // 14 teams in 4 brackets give "3–4", 12 give just "3".
  const [small, large] = [Math.floor(teams / brackets), Math.ceil(teams / brackets)];
  return `${brackets} brackets of ${small}${small === large ? '' : `–${large}`}`;
}
