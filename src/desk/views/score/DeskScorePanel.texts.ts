import { PENALTY_POINTS } from '../../../engine/model/event';
import type { MatchJudge } from '../../store/judges/judgeRegistries';

export const FOREIGN_TAP_UNDO_NOTE = "Only this laptop's taps can be undone here — use ✎ Correct score";
export const OPP_PENALTY_LABEL = `⚠ Opp. penalty → +${PENALTY_POINTS}`;
export const ADD_TO_PHONE_NOTE = 'Your taps here ADD to theirs — only tap finishes their phone didn’t record.';
const LOCKED_HINT = 'Locked — the next round has started. Results can only be edited before pairing the next round.';

const paragraphs = (...lines: string[]) => lines.join('\n\n');

export const lockText = (hint: string | undefined) => hint ?? LOCKED_HINT;

export function phoneNotice({ offline, syncing }: MatchJudge): string {
  if (offline) {
    return '’s phone is offline right now — anything they tapped is saved on it and lands when it reconnects.';
  }
  if (syncing) return ' is scoring this on their phone — some of their taps are still on the way.';
  return ' is scoring this on their phone.';
}

export function doubleCountWarning({ name, syncing }: MatchJudge): string {
  return paragraphs(
    `${name} is scoring this match on their phone${syncing ? ' and still has taps on the way' : ''}.`,
    "Your taps here ADD to theirs — only tap finishes their phone didn't record. Taps from the phone always arrive, even after a signal drop, so a finish entered on both counts TWICE.",
    'Add a tap here anyway?',
  );
}

type PenaltyQuestion = {
  name: string;
  opponent: string;
  /** The penalty points the side has already, and who gave them. */
  count: number;
  where: string;
  /** The judge whose phone may give this penalty too. */
  judgeName: string | undefined;
};

export function penaltyWarning({ name, opponent, count, where, judgeName }: PenaltyQuestion): string {
  const known = count === 1 ? 'a penalty point' : `${count} penalty points`;
  const given = where ? ` (given on ${where})` : '';
  const again = `⚠ ${name} ALREADY has ${known} in this match${given}. This adds ${count === 1 ? 'a SECOND one' : 'another'}.`;
  const rule = [
    `+${PENALTY_POINTS} POINT TO ${name}.`,
    `${opponent} has 2 warnings (penalty), so their opponent ${name} gets ${PENALTY_POINTS} point. It counts toward the score, never as a finish.`,
  ].join('\n');
  const phone = `📱 ${judgeName} is scoring this match on their phone. If they already gave this penalty there, it counts TWICE.`;
  return paragraphs(...(count > 0 ? [again] : []), rule, ...(judgeName === undefined ? [] : [phone]));
}

export function replaceLiveWarning({ name }: MatchJudge, score: string): string {
  return paragraphs(
    `${name} is scoring this match on their phone.`,
    `Saving REPLACES the live score with ${score}. Their taps still on the way add on top of it.`,
    'Save anyway?',
  );
}

export function confirmOverPhoneWarning({ name, offline }: MatchJudge): string {
  return paragraphs(
    `${name} hasn't confirmed this match on their phone${offline ? ' (their phone is offline right now)' : ''}.`,
    'Anything still queued on that phone is DISCARDED once you confirm here, and this score becomes the result.',
    'Confirm here anyway?',
  );
}
