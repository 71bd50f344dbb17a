/*
 * Holds the wording of the score panels: notices about another scorer, and the questions asked
 * before a tap, a penalty, a live save or a confirmation. The other scorer is either the word
 * "laptop" or a judge with a name and phone state, and each function picks its sentences by that.
 * The functions only build strings; asking the question and acting on the answer is left to the
 * caller.
 */
import { PENALTY_POINTS } from '../../../engine/model/event';
import type { MatchJudge } from '../../store/judges/judgeRegistries';

/** Who else scores this match right now: a judge on a phone, or somebody at another laptop. */
export type OtherScorer = MatchJudge | 'laptop';

export const FOREIGN_TAP_UNDO_NOTE = "Only this laptop's taps can be undone here — use ✎ Correct score";
export const OPP_PENALTY_LABEL = `⚠ Opp. penalty → +${PENALTY_POINTS}`;
const LOCKED_HINT = 'Locked — the next round has started. Results can only be edited before pairing the next round.';

export const DELETED_HINT = 'Read-only — this event was deleted.';

/**
 * Puts a blank line between the parts, as the native confirm dialog shows plain text without
 * markup.
 */
const paragraphs = (...lines: string[]) => lines.join('\n\n');

/**
 * Only a missing hint falls back to the default; an empty string would be kept.
 */
export const lockText = (hint: string | undefined) => hint ?? LOCKED_HINT;

/** The sentence goes on behind the name, which stands out. */
export function otherScorerNotice(other: OtherScorer): { icon: string; name: string; rest: string } {
  // The laptop case has to come first: past it, `other` is narrowed to a judge, whose name can be
  // read.
  if (other === 'laptop') {
    return {
      icon: '💻',
      name: 'Another laptop',
      rest: ' is scoring this match, too. Your taps here ADD to theirs — only tap finishes they didn’t record.',
    };
  }
  const addNote = 'Your taps here ADD to theirs — only tap finishes their phone didn’t record.';
  return { icon: '📱', name: other.name, rest: `${phoneState(other)} ${addNote}` };
}

/**
 * Each sentence follows the name directly, so it begins with a possessive or a space. Offline
 * outranks syncing: with both set, only the lost connection is told.
 */
function phoneState({ offline, syncing }: MatchJudge): string {
  if (offline) {
    return '’s phone is offline right now — anything they tapped is saved on it and lands when it reconnects.';
  }
  if (syncing) return ' is scoring this on their phone — some of their taps are still on the way.';
  return ' is scoring this on their phone.';
}

/**
 * Asked before adding taps to a match someone else scores, because both sets of taps are summed.
 */
export function doubleCountWarning(other: OtherScorer): string {
  if (other === 'laptop') {
    return paragraphs(
      'Another laptop is scoring this match.',
      "Your taps here ADD to theirs — only tap finishes they didn't record. Taps from that laptop always arrive, even after a signal drop, so a finish entered on both counts TWICE.",
      'Add a tap here anyway?',
    );
  }
  const { name, syncing } = other;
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
  /**
   * An empty text drops the "given on" bracket from the question.
   */
  where: string;
  /** Who may give this penalty too. */
  other: OtherScorer | null;
};

/**
 * Puts up to three paragraphs together: the existing penalties, the rule, and the risk of a double
 * count. With a count of 0 and no other scorer, the rule stands alone.
 */
export function penaltyWarning({ name, opponent, count, where, other }: PenaltyQuestion): string {
  const known = count === 1 ? 'a penalty point' : `${count} penalty points`;
  const given = where ? ` (given on ${where})` : '';
  // A count of 1 reads "a penalty point" and adds "a SECOND one"; a count of 2 reads "2 penalty
  // points" and adds "another".
  const again = `⚠ ${name} ALREADY has ${known} in this match${given}. This adds ${count === 1 ? 'a SECOND one' : 'another'}.`;
  const rule = [
    `+${PENALTY_POINTS} POINT TO ${name}.`,
    `${opponent} has 2 warnings (penalty), so their opponent ${name} gets ${PENALTY_POINTS} point. It counts toward the score, never as a finish.`,
  ].join('\n');
  // Without another scorer this sentence is built but never shown, since the last paragraph is
  // then left out.
  const scoring =
    other === 'laptop'
      ? '💻 Another laptop is scoring this match.'
      : `📱 ${other?.name} is scoring this match on their phone.`;
  const twice = `${scoring} If they already gave this penalty there, it counts TWICE.`;
  return paragraphs(...(count > 0 ? [again] : []), rule, ...(other ? [twice] : []));
}

/**
 * Names the exact score to be saved and tells that late taps still count, unlike after a
 * confirmation.
 */
export function replaceLiveWarning(other: OtherScorer, score: string): string {
  return paragraphs(
    other === 'laptop'
      ? 'Another laptop is scoring this match.'
      : `${other.name} is scoring this match on their phone.`,
    `Saving REPLACES the live score with ${score}. Their taps still on the way add on top of it.`,
    'Save anyway?',
  );
}

/**
 * Here late taps are lost instead of added, which is why confirming has a question of its own.
 */
export function confirmOverWarning(other: OtherScorer): string {
  if (other === 'laptop') {
    return paragraphs(
      "Another laptop is scoring this match and hasn't confirmed it.",
      'Any tap still on its way from that laptop is DISCARDED once you confirm here, and this score becomes the result.',
      'Confirm here anyway?',
    );
  }
  const { name, offline } = other;
  return paragraphs(
    `${name} hasn't confirmed this match on their phone${offline ? ' (their phone is offline right now)' : ''}.`,
    'Anything still queued on that phone is DISCARDED once you confirm here, and this score becomes the result.',
    'Confirm here anyway?',
  );
}
