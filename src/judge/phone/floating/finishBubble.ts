import { isolateName } from '../../../shared/isolateName';
import type { JudgingState } from '../judging';
import { emptyBubbleView, type BubbleView, type ScreenView } from './bubbleView';

/** How the judge's page itself fares. */
export type BubbleSession = {
  conn: JudgingState['status'];
  orgPresent: boolean;
  /** What this phone writes is refused, or it has no key. */
  denied: boolean;
  /** The phone's own laptop isn't the one that serves. */
  wrongKey: boolean;
  delivery: JudgingState['delivery']['state'];
  /** The pair whose result does not count, while the judge has not read it. */
  voided: string | null;
  undoChip: { aName: string; bName: string; a: number; b: number } | null;
  /** The open pair left the list. */
  lostPair: boolean;
};

/** No match is open. */
export function idleBubbleView({ delivery, undoChip: chip, lostPair }: BubbleSession): ScreenView {
  const view: ScreenView = {
    ...emptyBubbleView('solo'),
    text: chip ? '✓' : 'NEXT',
    title: chip ? `${isolateName(chip.aName)} ${chip.a}–${chip.b} ${isolateName(chip.bName)}` : 'Korvanta · Judge',
    msg: lostPair
      ? 'This pair isn’t open any more — decided elsewhere or taken back. Check with the desk.'
      : 'Next match → open Korvanta to pick it.',
  };
  if (!chip) return view;
  const button = { sAct: 'open', sBtn: 'Undo ↗' } as const;
  if (delivery === 'sending') return { ...view, ...button, status: 'Sending result…', tone: 'info' };
  if (delivery === 'stalled') return { ...view, ...button, status: 'Saved on this phone — retrying', tone: 'warn' };
  const winner = chip.a > chip.b ? chip.aName : chip.bName;
  const score = `${Math.max(chip.a, chip.b)}–${Math.min(chip.a, chip.b)}`;
  return { ...view, ...button, status: `✓ Recorded ${isolateName(winner)} ${score}`, tone: 'ok' };
}

type Status = Pick<BubbleView, 'status' | 'tone'>;

function sessionStatus(session: BubbleSession, view: ScreenView): Status | null {
  const { conn, delivery, voided } = session;
  if (session.denied) return { status: 'Scores aren’t accepted — scan the judge QR in Korvanta', tone: 'error' };
  if (session.wrongKey) return { status: 'Not connected to this event’s laptop — open Korvanta', tone: 'error' };
  // A board can be taken back for a moment only, and with no other button.
  if (voided !== null && !view.alertKey && view.sAct !== 'undoBoard') {
    return { status: `Not counted: ${voided || 'your last result'} — open Korvanta`, tone: 'error' };
  }
  if (view.status) return null;
  if (conn !== 'connected') return { status: 'Reconnecting — taps are saved on this phone', tone: 'warn' };
  if (!session.orgPresent) return { status: 'Hub offline — taps are saved and send when it’s back', tone: 'warn' };
  if (view.mode !== 'score') return null;
  if (delivery === 'sending') return { status: 'Sending result…', tone: 'info' };
  if (delivery === 'stalled') return { status: 'Saved on this phone — retrying', tone: 'warn' };
  return null;
}

type Extra = {
  /** Taps have been waiting for a while. */
  pendingStale: boolean;
  alert: number;
  /** The app posts by itself what a press sends. */
  direct: boolean;
};

/** The view as the app gets it. */
export function finishBubbleView(session: BubbleSession, screen: ScreenView | null, extra: Extra): BubbleView {
  const base = screen ?? idleBubbleView(session);
  const { pending, alertKey, ...view } = base;
  const { conn, delivery, denied, wrongKey } = session;
  const isWrong =
    denied ||
    wrongKey ||
    (extra.pendingStale && !extra.direct) ||
    delivery === 'stalled' ||
    session.voided !== null ||
    alertKey !== '';
  const isWaiting = pending > 0 || delivery === 'sending' || !session.orgPresent;
  const dot = conn !== 'connected' ? 'offline' : isWrong ? 'error' : isWaiting ? 'pending' : 'ok';
  const status = sessionStatus(session, base);
  return { v: 1, ...view, dot, alert: extra.alert, ...(status && { ...status, sAct: '', sBtn: '' }) };
}

export function bubbleAlertKey(session: BubbleSession, view: ScreenView | null): string {
  const parts = [
    session.denied && 'denied',
    session.wrongKey && 'wrongkey',
    session.voided !== null && `void:${session.voided}`,
    view?.alertKey,
  ];
  return parts.filter(Boolean).join('|');
}

/** One more when there is something new to notice. */
export function bumpAlertCounter(before: string, counter: number, now: string): number {
  const known = before.split('|');
  return now !== '' && now.split('|').some((part) => !known.includes(part)) ? counter + 1 : counter;
}
