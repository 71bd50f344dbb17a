import { useCallback, useEffect, useRef, useState } from 'react';
import { currentUserId } from '../../backend/client/backendClient';
import { tabTexts } from '../../platform/pageStorage';
// Hears of Back before the shell does.
import '../profile/useLeaveQuestion';
import { isAppTab, placeOf, stepFor, type Place, type Press } from './shellHistory';

const LAST_TAB = 'kvt_tab';

/** Another page that leads back here may have lost the entry's state: the tab was noted beside it. */
function startPlace(): Place {
  if (new URLSearchParams(location.search).get('event')) return { kvtTab: 'events' };
  const place = placeOf(history.state, currentUserId());
  if (isAppTab((history.state as Partial<Place> | null)?.kvtTab)) return place;
  const [arrival] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  const last = arrival?.type === 'back_forward' ? tabTexts.get(LAST_TAB) : null;
  return isAppTab(last) ? { kvtTab: last } : place;
}

const entryOf = (place: Place): Place => ({ ...place, kvtUser: currentUserId() });

/** The event that a link leads to stays in its own entry: the app may start again after the sign-in or a new profile. */
function addressWithoutEvent(): URL {
  const address = new URL(location.href);
  address.searchParams.delete('event');
  return address;
}

/** The place that is shown, and the one way to change it. */
export function useShellHistory(): [Place, (press: Press) => void] {
  const [place, setPlace] = useState(startPlace);
  const here = useRef(place);
  /** Presses that came while the browser was still on its way back. */
  const waiting = useRef<Press[] | null>(null);

  const show = useCallback((next: Place) => {
    here.current = next;
    tabTexts.set(LAST_TAB, next.kvtTab);
    setPlace(next);
  }, []);

  const press = useCallback(
    (pressed: Press) => {
      if (waiting.current) return void waiting.current.push(pressed);
      const step = stepFor(here.current, pressed);
      if (step === null) return;
      if (step === 'back') {
        waiting.current = [];
        return history.back();
      }
      if ('push' in step) history.pushState(entryOf(step.push), '', addressWithoutEvent());
      else history.replaceState(entryOf(step.replace), '');
      show('push' in step ? step.push : step.replace);
    },
    [show],
  );

  useEffect(() => {
    history.replaceState(entryOf(here.current), '');
    const popped = ({ state }: PopStateEvent) => {
      const next = placeOf(state, currentUserId());
      const late = waiting.current ?? [];
      waiting.current = null;
      show(next);
      late.forEach(press);
    };
    window.addEventListener('popstate', popped);
    return () => window.removeEventListener('popstate', popped);
  }, [press, show]);

  return [place, press];
}
