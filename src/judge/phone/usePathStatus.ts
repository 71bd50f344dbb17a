/*
 * Polls the judging link for the state of its paths and gives it to React, with a Wi-Fi verdict
 * worked out from the same reading.
 */
import { useEffect, useState } from 'react';
import { steadyNow } from '../../shared/timers';
import { isAppLanMode } from '../channel/lanAddress';
import type { PathStatus } from '../channel/transport';
import { isWifiPathDown, samePathStatus } from './frame/ConnectionStatus';
import type { Judging } from './judging';

const READ_MS = 2000;

type Paths = { paths: readonly PathStatus[] | null; isWifiDown: boolean };

/** How Wi-Fi and internet fare, where the app uses both; null elsewhere. */
export function usePathStatus(judging: Judging): Paths {
  const [state, setState] = useState<Paths>({ paths: null, isWifiDown: false });
  useEffect(() => {
    if (!isAppLanMode()) return;
    const read = () => {
      // A hidden page skips its reading and keeps the last result until a later tick finds it
      // visible.
      if (document.visibilityState !== 'visible') return;
      const paths = judging.link.pathStatus();
      const isWifiDown = paths !== null && isWifiPathDown(paths, steadyNow());
      // Returning `before` itself lets React skip the render when nothing changed.
      setState((before) =>
        samePathStatus(before.paths, paths) && before.isWifiDown === isWifiDown ? before : { paths, isWifiDown },
      );
    };
    // Without this the first result would come 2 seconds late.
    read();
    const timer = setInterval(read, READ_MS);
    return () => clearInterval(timer);
  }, [judging]);
  return state;
}
