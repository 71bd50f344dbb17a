import { useCallback, useEffect, useRef, useState } from 'react';
import { backHandlers } from '../../platform/backHandlers';
import { openPage } from '../../platform/reloadPage';

/*
 * The phone's Back button steps through the judge's screens: out of a captain's line-up, out of a match, and from the
 * list to a question instead of out of the page. Each of them is an entry of the history, which keeps the marks of those
 * below it: so a reload leaves the way back as it was.
 */

const SCREENS = ['kvtJudgeGuard', 'kvtJudgeMatch', 'kvtArrange'] as const;
type Screen = (typeof SCREENS)[number];
/** `kvtJudge`: the app lies below. */
type Marks = Partial<Record<Screen | 'kvtJudge', true>>;

export const historyMarks = () => (history.state ?? {}) as Marks;

export function pushScreen(screen: Screen) {
  if (!historyMarks()[screen]) history.pushState({ ...history.state, [screen]: true }, '');
}

let arrive: (() => void) | null = null;
/** The phone's own Back button led here, not one of the page's. */
let isPhones = false;
for (const event of ['popstate', 'pageshow']) {
  window.addEventListener(event, () => {
    isPhones = !arrive;
    arrive?.();
    arrive = null;
  });
}

/** The browser takes a moment: a second press in it goes no further. */
export function goBack(steps = 1): Promise<void> {
  return new Promise((resolve) => {
    if (arrive) return;
    arrive = resolve;
    history.go(-steps);
  });
}

const screensOpen = () => SCREENS.filter((screen) => historyMarks()[screen]).length;

/** Back to the entry that the judge's screens began with. */
export async function closeScreens() {
  if (screensOpen() > 0) await goBack(screensOpen());
}

/** To the app, where that lies below. A judge's link has none there, and Back must not lead into judging again. */
export function leaveJudging() {
  if (historyMarks().kvtJudge) return void goBack(screensOpen() + 1);
  openPage('/', 'replace');
}

/** `isScoring`: a match shows. One that is open may have left the list, or after an Undo not be there yet. */
export function useJudgeBack(isScoring: boolean, closeMatch: () => void) {
  const [isLeaving, setLeaving] = useState(false);
  const here = useRef({ isScoring, isLeaving, closeMatch });
  useEffect(() => {
    here.current = { isScoring, isLeaving, closeMatch };
  });

  useEffect(() => {
    pushScreen('kvtJudgeGuard');
    const popped = () => {
      const { kvtJudgeGuard, kvtJudgeMatch } = historyMarks();
      // A captain's screen was closed, which looks after itself.
      if (kvtJudgeMatch) return;
      const { isScoring, isLeaving, closeMatch } = here.current;
      const closeDialog = isPhones && !isLeaving && backHandlers.at(-1);
      if (closeDialog) {
        // As in the app: the press was for the dialog, and what lies below it stays.
        void goBack(-1);
        closeDialog();
      } else if (!kvtJudgeGuard) setLeaving(true);
      else if (isScoring || isPhones) {
        closeMatch();
        // The entry of a match that had closed by itself: this press is for the list.
        if (!isScoring) void goBack();
      }
    };
    window.addEventListener('popstate', popped);
    return () => window.removeEventListener('popstate', popped);
  }, []);

  // One that opened under the question comes after the list that "Stay" puts back.
  useEffect(() => {
    if (isScoring && !isLeaving) pushScreen('kvtJudgeMatch');
  }, [isScoring, isLeaving]);

  return {
    isLeaving,
    stay: useCallback(() => {
      setLeaving(false);
      pushScreen('kvtJudgeGuard');
    }, []),
    /** The same way as the Back button, so that no entry of a closed match stays behind. */
    back: useCallback(() => {
      if (historyMarks().kvtJudgeMatch) void goBack();
      else here.current.closeMatch();
    }, []),
  };
}
