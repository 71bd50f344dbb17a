import type { ReactNode } from 'react';
import { notCountedText, type NotCountedNote } from '../delivery/notCountedText';
import type { Judging, JudgingState } from '../judging';

export type Notice = {
  tone: 'loss' | 'amber' | 'win' | 'plain';
  text: ReactNode;
  /** A press has nothing to add. */
  isBrief?: true;
  /** What a press shows in place of the text. */
  more?: ReactNode;
};

/** The one thing a judge has to know now, the worst first; null when all is well. */
export function mainNotice(state: JudgingState, { judge, link }: Judging): Notice | null {
  const hasKey = judge.token !== '';
  const { wrongLaptop, isDenied, isRefusedByOld, delivery } = state;
  if (wrongLaptop && hasKey) return { tone: 'loss', text: <WrongLaptop isWaiting={wrongLaptop.queued} /> };
  if (isDenied) {
    return {
      tone: 'loss',
      text: (
        <>
          <b>Scores aren’t being accepted.</b> This phone doesn’t have the organizer’s judge key — scan their QR again
          from the Judges screen (typing the code isn’t enough).
        </>
      ),
    };
  }
  if (!hasKey) {
    return {
      tone: 'amber',
      text: (
        <>
          <b>Watching only.</b> This phone joined by typed code, which carries no judge key — scan the organizer’s QR to
          score.
        </>
      ),
    };
  }
  if (isRefusedByOld) {
    return {
      tone: 'amber',
      text: (
        <>
          <b>An out-of-date laptop refused a score.</b> Nothing is lost — it’s kept on this phone and sends to the
          organizer’s laptop automatically. Ask the organizer to close or reload any old console tabs.
        </>
      ),
    };
  }
  switch (delivery.state) {
    case 'idle':
      return null;
    case 'delivered':
      return { tone: 'win', text: '✓ Result recorded by the organizer', isBrief: true };
    case 'stalled':
      return {
        tone: 'amber',
        text: link.isSaved()
          ? '💾 Saved on this phone — reconnecting to the organizer…'
          : '⏳ Not sent yet: keep this page open — reconnecting to the organizer…',
        isBrief: true,
      };
    case 'sending':
      return { tone: 'amber', text: '⏳ Sending result to the organizer…', isBrief: true };
    case 'voided':
      return { tone: 'loss', text: delivery.voided && <Voided note={delivery.voided} /> };
  }
}

function Voided({ note }: { note: NotCountedNote }) {
  if (!note.label) return <>✗ Not counted — {notCountedText(note, false)}</>;
  return (
    <>
      ✗ Not counted: <b>{note.label}</b> — {notCountedText(note, true)}
    </>
  );
}

function WrongLaptop({ isWaiting }: { isWaiting: boolean }) {
  return (
    <>
      <b>This phone isn’t connected to the laptop it was set up with.</b>{' '}
      {isWaiting ? (
        'Your scores are saved on this phone and send when that laptop is back. If it won’t be back, ask the organizer to press “Take over their judging” on the laptop running judging now (it shows there once your saved scores reach it), or scan that laptop’s judge QR the same way you scanned the first one — your saved scores come with you.'
      ) : (
        <>
          If that laptop is coming back (asleep or reloading), wait. If it won’t be back,{' '}
          <b>scan the judge QR on the laptop running judging now</b> — the same way you scanned the first one. Nothing
          is waiting on this phone, so nothing is lost.
        </>
      )}
    </>
  );
}
