import type { VoidReason } from '../../channel/messages';

/** A confirmed result that does not count, and why. `onRecord`: the organizer has another score. */
export type NotCountedNote = {
  cid: string;
  /** The pair; empty when it is no longer known. */
  label: string;
  /** Of another event than the open one. */
  code?: string;
  refused?: boolean;
  why?: VoidReason;
  onRecord?: { a: number; b: number };
};

const REASONS: Record<VoidReason, (that: string, those: string) => string> = {
  round1: (that, those) =>
    `${that} round was paired from a round 1 that did not stand — another desk's round 1 is the one this event plays. Tell ${those} players to play the pairing shown in the list.`,
  bracket: (that, those) =>
    `${that} bracket start lost to the Swiss round 1 another desk paired — this event runs Swiss. Tell ${those} players to play their Swiss pairing shown in the list.`,
  noswiss: (that, those) =>
    `${that} was a Swiss round, but this event has no Swiss rounds (it is a straight bracket). Tell ${those} players to play the pairing shown in the list.`,
  nogroups: (that, those) =>
    `${that} was a group round, but this event is knockout only (no group rounds). Tell ${those} teams to play their knockout pairing shown in the list.`,
  other: (that, those) =>
    `${that} pairing was refused by the other desks (it came from an out-of-date laptop). Tell ${those} players to play the pairing shown in the list.`,
};

/** `named`: the pair stands beside it. */
export function notCountedText(note: Omit<NotCountedNote, 'cid' | 'label'>, named: boolean) {
  const { refused, why, onRecord, code } = note;
  const that = named ? 'that' : 'this';
  if (onRecord) return `the organizer has ${onRecord.a}–${onRecord.b} on record. Check with the desk.`;
  if (code) return 'that pairing no longer counts. Check with the desk of that event.';
  if (why) return REASONS[why](that, named ? 'those' : 'the');
  if (refused) {
    return named
      ? 'that round was paired twice and the other pairing counts. If those two face each other in the list, enter that result there; if not, they play the pairing shown.'
      : 'this round was paired twice and the other pairing counts. If the two players face each other in the list, enter that result there; if not, they play the pairing shown.';
  }
  return `the organizer took ${that} round back. Tell ${named ? 'those' : 'the'} players to wait for the new pairing.`;
}
