import { useEffect, useReducer, useState } from 'react';
import { onWake } from '../../../platform/onWake';
import { hubHostSetting, lanSocketUrl } from '../../channel/lanAddress';
import { createJoinLink } from '../panel/joinLink';

/** The link in the QR code. It follows the laptop from one Wi-Fi to the next while the card is in view. */
export function useJoinLink(eventId: string, judgeKey: string) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const [link] = useState(() =>
    createJoinLink({
      eventId,
      judgeKey,
      origin: location.origin,
      isHallPage: lanSocketUrl() !== null,
      hubHost: hubHostSetting(),
      isPageVisible: () => document.visibilityState === 'visible',
      fetch: (...request) => fetch(...request),
      onChange: redraw,
    }),
  );
  useEffect(() => {
    link.watch(true);
    const stopWaking = onWake(link.refresh);
    window.addEventListener('offline', link.refresh);
    return () => {
      link.watch(false);
      stopWaking();
      window.removeEventListener('offline', link.refresh);
    };
  }, [link]);
  return { ...link.read(), ...link };
}
