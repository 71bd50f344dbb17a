/*
 * Puts into words what is wrong when results and later rounds disagree, and what to do about it.
 * One function explains a single crossed match, another sums up all of them as a refusal, and the
 * third compares a crown with the winner that the results give now. The last two return null when
 * there is nothing to say.
 */
import type { EventState } from '../model/event';
import { createPairTexts, listWithRest } from '../roster/pairTexts';
import { matchWinner } from '../standings/matchResult';
import { crossedMatches, type CrossedMatch } from './crossedMatches';
import { knockoutChampionOf } from './nextKnockoutRounds';

/** What doesn't fit in a crossed match, and how it is set right. */
export function crossedText(event: EventState, { match, wentOnId }: CrossedMatch): { fault: string; remedy: string } {
  const texts = createPairTexts(event);
  const pair = texts.pair(match);
  const wentOn = texts.entry(wentOnId);
  // With a winner present, wentOnId is not null for a match from crossedMatches, since any result
  // fits there when neither player went on. So wentOn names a real entry in this branch.
  if (matchWinner(event, match) !== null) {
    return {
      fault: `${wentOn} plays on after a loss`,
      remedy: `${pair} was corrected while another laptop paired the next round, which stays as it is. Settle it with both players, then correct that result to a win for ${wentOn}.`,
    };
  }
  // If ana vs dia is open and ana stands in the next round, the remedy asks for a win for ana. If
  // neither of them stands there, any result will do.
  return {
    fault: `${pair} has no result`,
    remedy: wentOnId
      ? `The next round is paired with ${wentOn}. Enter the result again, as a win for ${wentOn}.`
      : 'The next round is paired already. Enter the result.',
  };
}

/** Why nobody can go on or be crowned; null when every result fits. */
export function crossedRefusal(event: EventState): string | null {
  const crossed = crossedMatches(event);
  if (crossed.length === 0) return null;
  const pairs = listWithRest(crossed.map(({ match }) => createPairTexts(event).pair(match)));
  return `First the results have to fit the rounds that are paired already: ${pairs}. The notice at the top says how.`;
}

type Crowned = { championId: string | null; rivalChampionId: string | null };

/** What became of a crown while another laptop corrected the final; null when all agree. */
export function overtakenCrownText(event: EventState, { championId, rivalChampionId }: Crowned): string | null {
  if (championId === null) return null;
  // Read from the results as they are now, not from the stored crown, so that the two can be
  // compared.
  const winnerId = knockoutChampionOf(event);
  const { entry } = createPairTexts(event);
  const champion = entry(championId);
  // This has to come before the comparison below: an open knockout has no winner, and null would
  // pass for a different champion.
  if (winnerId === null) return `${champion} is crowned, but the knockout is open again: enter what is missing.`;
  if (winnerId !== championId) {
    return `${champion} is crowned, but the final was corrected: ${entry(winnerId)} won it. Crown ${entry(winnerId)}, or correct the final if that is wrong.`;
  }
  // Reached only when the crown matches the final. A second crown is therefore not mentioned while
  // the final itself contradicts the first one.
  if (rivalChampionId === null) return null;
  return `${entry(rivalChampionId)} was crowned, too. ${champion} is the champion now: save the result of the final again to settle it, or correct it if it is wrong.`;
}
