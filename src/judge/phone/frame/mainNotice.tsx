/*
 * Picks the single message the judge sees above the pads from the state of the link, the key and
 * the delivery of results. Problems that keep this phone from scoring are tested first, then how
 * the latest result is faring, with results that weren't counted worked in where the delivery
 * leaves room. `notCounted` can also be called by itself and builds both the short line and the
 * full list behind it.
 */
import type { ReactNode } from 'react';
import { shownJudgeCode } from '../../channel/judgeCode';
import type { NotCountedNote } from '../delivery/notCountedNotes';
import { notCountedText } from '../delivery/notCountedText';
import type { Judging, JudgingState } from '../judging';

export type Notice = {
  tone: 'loss' | 'amber' | 'win' | 'plain';
  text: ReactNode;
  /** A press has nothing to add. */
  isBrief?: true;
  /** What a press shows in place of the text. */
  more?: ReactNode;
  /** It stays until the judge has opened it and pressed "OK". */
  onRead?: () => void;
};

/** The one thing a judge has to know now, the worst first; null when all is well. */
export function mainNotice(state: JudgingState, judging: Judging): Notice | null {
  const { judge, link } = judging;
  const hasKey = judge.token !== '';
  const { wrongLaptop, isDenied, isRefusedByOld, delivery } = state;
  // Needs a key: a phone that joined by typed code falls through to the notices below, which tell
  // it to scan.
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
  // An empty token means no key. A refusal is tested earlier, so such a phone sees that message
  // first if it was denied.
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
  // Uncounted results show when delivery is idle or stalled. During `sending` and `delivered` they
  // wait, since the news about the current result goes first.
  switch (delivery.state) {
    case 'idle':
      return notCounted(state, judging);
    case 'delivered':
      return { tone: 'win', text: '✓ Result recorded by the organizer', isBrief: true };
    case 'stalled':
      return (
        notCounted(state, judging) ?? {
          tone: 'amber',
          text: link.isSaved()
            ? '💾 Saved on this phone — reconnecting to the organizer…'
            : '⏳ Not sent yet: keep this page open — reconnecting to the organizer…',
          isBrief: true,
        }
      );
    case 'sending':
      return { tone: 'amber', text: '⏳ Sending result to the organizer…', isBrief: true };
  }
}

/** Confirmed results that don't count, until the judge has read it. */
export function notCounted({ delivery, list, openId }: JudgingState, { judge, notesRead }: Judging): Notice | null {
  // An open pad says by itself why its match is to be confirmed again.
  const open = list?.matches.find(({ id, done }) => id === openId && !done);
  // Holds only if the open match is unfinished and is judged by nobody or by this judge. In other
  // cases it is empty, and the note for that match is shown here after all.
  const onPad = open && (!open.judgedById || open.judgedById === judge.id) ? open.id : '';
  const notes = delivery.notes.filter(({ isRead, matchId }) => !isRead && matchId !== onPad);
  if (notes.length === 0) return null;
  // One note is spelled out in the line itself, while two or more become a count, with each reason
  // in `more`. `onRead` passes on `notesRead`, and notes marked read are filtered out above.
  return {
    tone: 'loss',
    text:
      notes.length === 1 ? (
        <NotCounted note={notes[0]!} />
      ) : (
        `✗ ${notes.length} results were not counted. Tap to see which.`
      ),
    more: (
      <div className="bx-stack">
        {notes.map((note) => (
          <span key={note.cid}>
            <NotCounted note={note} />
          </span>
        ))}
      </div>
    ),
    onRead: notesRead,
  };
}

/**
 * The code in brackets is left out when the note has none, and a missing label is replaced by a
 * general phrase so the sentence still reads whole.
 */
function NotCounted({ note }: { note: NotCountedNote }) {
  return (
    <>
      ✗ Not counted{note.code && ` (${shownJudgeCode(note.code)})`}:{' '}
      <b>{note.label || 'a result you confirmed earlier'}</b> — {notCountedText(note)}
    </>
  );
}

/**
 * `isWaiting` decides the advice: with scores queued, the judge learns how they can still arrive;
 * with none, that nothing is lost by scanning anew.
 */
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
