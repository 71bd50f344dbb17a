import { resolveTimers, type Timers } from '../../../shared/timers';
import { createAlarms } from '../../channel/alarms';
import type { VoidReason } from '../../channel/messages';
import type { NotCountedNote } from './notCountedText';
import { pairLabel, type Pair } from './pairLabel';

const STALLED_MS = 6000;
const DELIVERED_MS = 2600;
const VOIDED_MS = 15_000;
const UNDO_CHIP_MS = 10_000;
const NOTES_MS = 60_000;
const MAX_SENT = 32;
const MAX_NOTES = 3;

export type DeliveryState = 'idle' | 'sending' | 'stalled' | 'delivered' | 'voided';
/** The last result this judge confirmed, which the match list offers to take back. */
export type UndoChip = { matchId: string; aName: string; bName: string; a: number; b: number; cid?: string };
export type Delivery = {
  state: DeliveryState;
  voided: NotCountedNote | null;
  notes: readonly NotCountedNote[];
  undoChip: UndoChip | null;
};
type Final = { cid: string; matchId: string };
type Score = { a: number; b: number };

/**
 * Follows each result a judge confirmed until it is recorded, or does not count. While a match is open no such news
 * covers its buttons: it waits as a note for the match list.
 */
export function createDeliveryTracker({ onChange, ...timers }: Partial<Timers> & { onChange: () => void }) {
  const alarms = createAlarms<'stalled' | 'reset' | 'chip' | 'notes'>(resolveTimers(timers));
  const sent = new Map<string, { matchId: string; label: string }>();
  let view: Delivery = { state: 'idle', voided: null, notes: [], undoChip: null };
  let pending: Final | null = null;
  let delivered: Final | null = null;
  let isMatchOpen = false;

  function show(change: Partial<Delivery>) {
    view = { ...view, ...change };
    onChange();
  }

  /** The state that ends by itself after a while. */
  function become(state: DeliveryState, lasts: number | null, more: Partial<Delivery> = {}) {
    alarms.cancel('stalled');
    alarms.cancel('reset');
    if (lasts !== null) alarms.set('reset', lasts, () => show({ state: 'idle', voided: null }));
    show({ state, voided: null, ...more });
  }

  function hideChip(matchId?: string) {
    if (!view.undoChip || (matchId && view.undoChip.matchId !== matchId)) return;
    alarms.cancel('chip');
    show({ undoChip: null });
  }

  function watchNotes() {
    alarms.cancel('notes');
    if (view.notes.length > 0 && !isMatchOpen) alarms.set('notes', NOTES_MS, () => show({ notes: [] }));
  }

  function addNote(note: NotCountedNote) {
    if (!view.notes.some(({ cid }) => cid === note.cid)) show({ notes: [...view.notes, note].slice(-MAX_NOTES) });
    watchNotes();
  }

  function markDelivered() {
    delivered = pending;
    pending = null;
    become('delivered', DELIVERED_MS);
  }

  function notCounted(cid: string, reason: Omit<NotCountedNote, 'cid' | 'label'>) {
    const about = sent.get(cid);
    sent.delete(cid);
    const final = [pending, delivered].find((one) => one?.cid === cid);
    const note: NotCountedNote = { cid, label: about?.label ?? '', ...reason };
    hideChip(final?.matchId ?? about?.matchId ?? '-');
    if (!final) return addNote(note);
    pending = delivered = null;
    if (!isMatchOpen) return become('voided', VOIDED_MS, { voided: note });
    // Whatever the line above the buttons said of this result is no longer true.
    become('idle', null);
    addNote(note);
  }

  return {
    view: () => view,
    isPending: (matchId: string) => pending?.matchId === matchId,

    /** `undoId`: absent for a desk that knows no confirmations. */
    sent(cid: string, matchId: string, pair: Pair | undefined, score: Score, undoId?: string) {
      sent.set(cid, { matchId, label: pairLabel(pair) });
      const [oldest] = sent.keys();
      if (sent.size > MAX_SENT) sent.delete(oldest!);
      pending = { cid, matchId };
      delivered = null;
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
      if (voided) return notCounted(cid, { ...(refused && { refused }), ...(why && { why }) });
      sent.delete(cid);
      if (pending?.cid === cid) markDelivered();
    },

    /** A match that left the list has its result. */
    listed(openIds: ReadonlySet<string>) {
      if (pending && !openIds.has(pending.matchId)) markDelivered();
    },

    /** The match to confirm again, or null: its list entry is gone, and a note says what the desk has. */
    scoreIs(cid: string, a: number, b: number): string | null {
      if (pending?.cid === cid) {
        const { matchId } = pending;
        pending = null;
        sent.delete(cid);
        hideChip();
        become('idle', null);
        return matchId;
      }
      if (sent.has(cid)) notCounted(cid, { onRecord: { a, b } });
      return null;
    },

    denied(cid: string) {
      sent.delete(cid);
      if (pending?.cid !== cid) return;
      pending = null;
      become('idle', null);
    },

    matchOpened(isOpen: boolean) {
      if (isOpen === isMatchOpen) return;
      isMatchOpen = isOpen;
      const { voided } = view;
      if (isOpen && voided) {
        become('idle', null);
        addNote(voided);
      }
      watchNotes();
    },

    /** The judge took a result back: it is no news any more that it was recorded. */
    undone(matchId: string) {
      hideChip(matchId);
      if ((pending ?? delivered)?.matchId !== matchId) return;
      pending = delivered = null;
      become('idle', null);
    },

    hideChip,
    addNote,
    dismissNotes: () => show({ notes: [] }),
    stop: alarms.cancelAll,
  };
}

export type DeliveryTracker = ReturnType<typeof createDeliveryTracker>;
