import { useEffect, useState } from 'react';
import { currentUserId } from '../../backend/client/backendClient';
import { isInApp } from '../../platform/isInApp';
import { deviceTexts } from '../../platform/pageStorage';
import { openPage } from '../../platform/reloadPage';
import type { DeskSession } from '../store/deskStore';

type HostEntry = { kvtHost?: true; kvtUser?: string | null };

/** So that a reload, and the way back from judging, show what was there: not to whoever signs in here next. */
function isHostEntry(): boolean {
  const { kvtHost, kvtUser } = (history.state ?? {}) as HostEntry;
  return kvtHost === true && kvtUser === currentUserId();
}

/** The address `/?shell=1`, and the phone's app, open the players' app in place of the console. */
export function usePlayerAppGate(session: DeskSession, isAdminOpen: boolean) {
  const { loaded, tournament, playerMode, orgVerified } = session;
  const [{ isHosting }, setEntry] = useState(() => ({
    isHosting: new URLSearchParams(location.search).has('host') || isHostEntry(),
  }));

  useEffect(() => {
    // A new object each time: the address may be all that has changed.
    const popped = () => setEntry({ isHosting: isHostEntry() });
    window.addEventListener('popstate', popped);
    return () => window.removeEventListener('popstate', popped);
  }, []);

  const query = new URLSearchParams(location.search);
  const isHome =
    (query.has('shell') || (isInApp && (playerMode || deviceTexts.get('kvt_app_home') === '1'))) &&
    !query.has('organize');
  const isWanted = isHome && !tournament && !isHosting && !isAdminOpen;
  return {
    /** The app opens in place of whatever closes here. */
    isHome,
    /** It opens unless this device turns out to have an event open. */
    isWanted,
    isOpen: isWanted && loaded,
    /** Somebody left the app or the dashboard to make a new event. */
    isHosting,
    /** Shows the console for a new event; Back returns. */
    host() {
      history.pushState({ kvtHost: true, kvtUser: currentUserId() } satisfies HostEntry, '');
      setEntry({ isHosting: true });
      window.scrollTo(0, 0);
    },
    /** Organizers come to their dashboard, also where the app would open again; players to where they came from. */
    stopHosting() {
      if (isHome && orgVerified) history.replaceState(null, '', '/?organize=1');
      else if (isHostEntry()) return history.back();
      setEntry({ isHosting: false });
    },
    open() {
      // From its own "Host event" the app is a step back: its address would only bring the same screen again.
      if (isHostEntry() && query.has('shell')) history.back();
      else openPage('/?shell=1');
    },
  };
}
