import { useEffect, useState } from 'react';
import { isInApp } from '../../platform/isInApp';
import { deviceTexts } from '../../platform/pageStorage';
import type { DeskSession } from '../store/deskStore';

/** The address `/?shell=1`, and the phone's app, open the players' app in place of the console. */
export function usePlayerAppGate({ loaded, tournament, playerMode }: DeskSession, isAdminOpen: boolean) {
  const [isHosting, setHosting] = useState(() => new URLSearchParams(location.search).has('host'));

  useEffect(() => {
    if (!isHosting) return;
    const back = () => setHosting(false);
    window.addEventListener('popstate', back);
    return () => window.removeEventListener('popstate', back);
  }, [isHosting]);

  const query = new URLSearchParams(location.search);
  const isWanted =
    (query.has('shell') || (isInApp && (playerMode || deviceTexts.get('kvt_app_home') === '1'))) &&
    !query.has('organize') &&
    !tournament &&
    !isHosting &&
    !isAdminOpen;
  return {
    /** It opens unless this device turns out to have an event open. */
    isWanted,
    isOpen: isWanted && loaded,
    /** Somebody left the app or the dashboard to make a new event. */
    isHosting,
    /** Shows the console for a new event; Back returns. */
    host() {
      history.pushState({ kvtHost: true }, '');
      setHosting(true);
      window.scrollTo(0, 0);
    },
    stopHosting() {
      const isOwnEntry = (history.state as { kvtHost?: boolean } | null)?.kvtHost;
      if (isOwnEntry) history.back();
      else setHosting(false);
    },
  };
}
