import { fields, oneOf, text, whole, type OutOf } from '../../../engine/ops/format';
import { VOID_REASONS } from '../../channel/messages';
import { goodOnes, readable, readAs } from '../../channel/readable';

const yes = readable(oneOf(true));

const note = fields({
  cid: text(),
  /** Of the open event, and still known. */
  matchId: readable(text()),
  /** The pair; empty when it is no longer known. */
  label: text(),
  /** Of another event than the open one. */
  code: readable(text()),
  refused: yes,
  why: readable(oneOf(...VOID_REASONS)),
  /** The organizer has another score. */
  onRecord: readable(fields({ a: whole(), b: whole() })),
  /** Only the match's own pad still tells it. */
  isRead: yes,
});

/** A confirmed result that does not count, and why. */
export type NotCountedNote = OutOf<typeof note>;

const MOST_KEPT = 99;

/** They outlive the page: a judge who reloads it has not read them yet. */
export function readNotes(stored: string | null): readonly NotCountedNote[] {
  try {
    return readAs(goodOnes(note, MOST_KEPT), JSON.parse(stored ?? 'null')) ?? [];
  } catch {
    return [];
  }
}
