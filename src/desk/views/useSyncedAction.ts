import { useRef, useState } from 'react';
import type { EventState } from '../../engine/model/event';
import type { TournamentSession } from '../store/deskStore';

/** Null when done, "sync-failed", "cancelled" when the organizer thought better of it, or a sentence for them. */
export type ActionAnswer = string | null;

/**
 * One press that other desks may race: it keeps busy until the answer is there, asks whether to go on alone when the
 * other desks could not be reached, and has the sentence of a refusal.
 */
export function useSyncedAction() {
  const [isBusy, setBusy] = useState(false);
  const [refusal, setRefusal] = useState<string | null>(null);
  const isRunning = useRef(false);

  /** Tells whether it was done. */
  async function run(act: (options: { force: boolean }) => Promise<ActionAnswer>, goAlone = ''): Promise<boolean> {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    setRefusal(null);
    try {
      let answer = await act({ force: false });
      if (answer === 'sync-failed') answer = window.confirm(goAlone) ? await act({ force: true }) : 'cancelled';
      if (answer !== null && answer !== 'cancelled') setRefusal(answer);
      return answer === null;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }

  return { isBusy, refusal, run, forget: () => setRefusal(null) };
}

export type SyncedAction = ReturnType<typeof useSyncedAction>;

/**
 * For a question that rests on what the other desks have entered, too. They go on while it stands: then it is asked anew,
 * or the action says why it is too late. Without a question there is nothing to ask.
 */
export async function askAbout(
  read: () => Promise<EventState | null>,
  questionFor: (event: EventState) => string | null,
  act: (event: EventState) => ActionAnswer,
): Promise<ActionAnswer> {
  let answered: string | null = null;
  for (;;) {
    const event = await read();
    if (!event) return 'sync-failed';
    const question = questionFor(event);
    if (question === null || question === answered) return act(event);
    if (!window.confirm(question)) return 'cancelled';
    answered = question;
  }
}

/** The same for an action that the organizer may take without the other desks. */
export const askWhenSynced =
  (
    { freshEvent }: Pick<TournamentSession, 'freshEvent'>,
    questionFor: (event: EventState) => string | null,
    act: () => ActionAnswer,
  ) =>
  (options: { force: boolean }) =>
    askAbout(() => freshEvent(options), questionFor, act);

/** "Advance the bracket from THIS laptop anyway?" and what may be missing. */
export const goAloneQuestion = (deed: string) =>
  [
    "Couldn't sync with the other desks.",
    `${deed} from THIS laptop anyway?`,
    'A result that another desk entered or fixed and that has not arrived here does not count for it.',
  ].join('\n\n');
