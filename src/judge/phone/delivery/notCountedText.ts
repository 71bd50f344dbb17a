/*
 * Puts into words why a confirmed result does not count and what the judge should tell the
 * players. The fields of a note are tried from the most specific to the least, and the first one
 * set decides.
 */
import type { VoidReason } from '../../channel/messages';
import type { NotCountedNote } from './notCountedNotes';

/**
 * Typed as a Record, so a new VoidReason does not compile until it has a text here.
 */
const REASONS: Record<VoidReason, string> = {
  round1:
    "that round was paired from a round 1 that did not stand — another desk's round 1 is the one this event plays. Tell those players to play the pairing shown in the list.",
  bracket:
    'that bracket start lost to the Swiss round 1 another desk paired — this event runs Swiss. Tell those players to play their Swiss pairing shown in the list.',
  noswiss:
    'that was a Swiss round, but this event has no Swiss rounds (it is a straight bracket). Tell those players to play the pairing shown in the list.',
  nogroups:
    'that was a group round, but this event is knockout only (no group rounds). Tell those teams to play their knockout pairing shown in the list.',
  other:
    'that pairing was refused by the other desks (it came from an out-of-date laptop). Tell those players to play the pairing shown in the list.',
};

/** The pair stands before it. */
export function notCountedText({ refused, why, onRecord, code }: NotCountedNote): string {
  // Comes first because it holds real numbers: { a: 4, b: 2 } reads "the organizer has 4–2 on
  // record".
  if (onRecord) return `the organizer has ${onRecord.a}–${onRecord.b} on record. Check with the desk.`;
  if (code) return 'that pairing no longer counts. Check with the desk of that event.';
  // Must stay ahead of refused: a note can carry both, and the reason says more.
  if (why) return REASONS[why];
  if (refused) {
    return 'that round was paired twice and the other pairing counts. If those two face each other in the list, enter that result there; if not, they play the pairing shown.';
  }
  return 'the organizer took that round back. Tell those players to wait for the new pairing.';
}
