import { useEffect, useSyncExternalStore } from 'react';
import { onWake } from '../../../platform/onWake';
import type { JoinLink } from '../panel/joinLink';

/** The link in the QR code. It follows the laptop from one Wi-Fi to the next while the card is in view. */
export function useJoinLink(link: JoinLink) {
  const view = useSyncExternalStore(link.watch, link.read);
  useEffect(() => {
    const stopWaking = onWake(link.refresh);
    window.addEventListener('offline', link.refresh);
    return () => {
      stopWaking();
      window.removeEventListener('offline', link.refresh);
    };
  }, [link]);
  return { ...view, ...link };
}
