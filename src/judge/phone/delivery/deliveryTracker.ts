import type { PageTexts } from '../../../platform/pageStorage';
import { resolveTimers, type Timers } from '../../../shared/timers';
import { createAlarms } from '../../channel/alarms';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { VoidReason } from '../../channel/messages';
import { readNotes, type NotCountedNote } from './notCountedNotes';
import { pairLabel, type Pair } from './pairLabel';

const STALLED_MS = 6000;
const DELIVERED_MS = 2600;
const UNDO_CHIP_MS = 10_000;

export type DeliveryState = 'idle' | 'sending' | 'stalled' | 'delivered';
/** The last result this judge confirmed, which the match list offers to take back. */
export type UndoChip = { matchId: string; aName: string; bName: string; a: number; b: number; cid?: string };
export type Delivery = {
  state: DeliveryState;
  /** What does not count stays until the judge has read it or confirms that match again. */
  notes: readonly NotCountedNote[];
  undoChip: UndoChip | null;
};
type Final = { cid: string; matchId: string };
type Score = { a: number; b: number };
type Options = Partial<Timers> & {
  texts: PageTexts;
  /** The key under which the notes are stored. */
  place: string;
  onChange: () => void;
};

/** Follows each result a judge confirmed until it is recorded, or does not count. */
export function createDeliveryTracker({ texts, place, onChange, ...timers }: Options) {
  const alarms = createAlarms<'stalled' | 'reset' | 'chip'>(resolveTimers(timers));
  /** Results without an answer, those that the judge took back aside: what becomes of them is no news. */
  const sent = new Map<string, { matchId: string; label: string }>();
  let view: Delivery = { state: 'idle', notes: readNotes(texts.get(place)), undoChip: null };
  let pending: Final | null = null;
  let delivered: Final | null = null;

  function show(change: Partial<Delivery>) {
    view = { ...view, ...change };
    onChange();
  }

  /** The state that ends by itself after a while. */
  function become(state: DeliveryState, lasts: number | null, more: Partial<Delivery> = {}) {
    alarms.cancel('stalled');
    alarms.cancel('reset');
    if (lasts !== null) alarms.set('reset', lasts, () => show({ state: 'idle' }));
    show({ state, ...more });
  }

  function hideChip(matchId?: string) {
    if (!view.undoChip || (matchId && view.undoChip.matchId !== matchId)) return;
    alarms.cancel('chip');
    show({ undoChip: null });
  }

  function keepNotes(notes: readonly NotCountedNote[]) {
    texts.set(place, notes.length > 0 ? JSON.stringify(notes) : null);
    show({ notes });
  }

  const addNote = (note: NotCountedNote) => keepNotes([...view.notes, note]);

  function markDelivered() {
    delivered = pending;
    pending = null;
    become('delivered', DELIVERED_MS);
  }

  /** The match, where it is news. */
  function notCounted(cid: string, reason: Pick<NotCountedNote, 'refused' | 'why' | 'onRecord'>) {
    const final = sent.get(cid);
    if (!final) return undefined;
    const { matchId, label } = final;
    sent.delete(cid);
    hideChip(matchId);
    if ((pending ?? delivered)?.cid === cid) {
      pending = delivered = null;
      // Whatever was said of this result is no longer true.
      become('idle', null);
    }
    addNote({ cid, matchId, label, ...reason });
    return matchId;
  }

  return {
    view: () => view,
    isPending: (matchId: string) => pending?.matchId === matchId,

    /** `undoId`: absent for a desk that knows no confirmations. */
    sent(cid: string, matchId: string, pair: Pair | undefined, score: Score, undoId?: string) {
      sent.set(cid, { matchId, label: pairLabel(pair) });
      pending = { cid, matchId };
      delivered = null;
      keepNotes(view.notes.filter((note) => note.matchId !== matchId));
      const undoChip = {
        matchId,
        aName: pair?.aName ?? '—',
        bName: pair?.bName ?? '—',
        ...score,
        ...(undoId && { cid: undoId }),
      };
      become('sending', null, { undoChip });
      alarms.set('stalled', STALLED_MS, () => show({ state: 'stalled' }));
      alarms.cancel('chip');
      alarms.set('chip', UNDO_CHIP_MS, () => show({ undoChip: null }));
    },

    answered(cid: string, voided: boolean, refused: boolean, why?: VoidReason) {
      if (voided) return void notCounted(cid, { refused: refused || undefined, why });
      sent.delete(cid);
      if (pending?.cid === cid) markDelivered();
    },

    /** A match that left the list has its result. One that is open may have been corrected since a note was made. */
    listed(matches: readonly JudgeMatch[]) {
      const open = new Map(matches.flatMap((match) => (match.done ? [] : [[match.id, match]])));
      if (pending && !open.has(pending.matchId)) markDelivered();
      if (view.notes.length === 0) return;
      keepNotes(
        view.notes.map((note) => {
          const match = note.onRecord && open.get(note.matchId ?? '');
          return match ? { ...note, onRecord: { a: match.aScore, b: match.bScore } } : note;
        }),
      );
    },

    /** The match to confirm again. */
    scoreIs: (cid: string, a: number, b: number) => notCounted(cid, { onRecord: { a, b } }),

    denied(cid: string) {
      sent.delete(cid);
      if (pending?.cid !== cid) return;
      pending = null;
      become('idle', null);
    },

    /** The judge took a result back: it is no news any more that it was recorded. */
    undone(matchId: string) {
      for (const [cid, final] of sent) if (final.matchId === matchId) sent.delete(cid);
      hideChip(matchId);
      if ((pending ?? delivered)?.matchId !== matchId) return;
      pending = delivered = null;
      become('idle', null);
    },

    hideChip,
    addNote,
    /** A match that can be confirmed again still says why on its pad. */
    notesRead: () =>
      keepNotes(view.notes.flatMap((note) => (note.matchId && note.onRecord ? { ...note, isRead: true } : []))),
    stop: alarms.cancelAll,
  };
}

export type DeliveryTracker = ReturnType<typeof createDeliveryTracker>;
