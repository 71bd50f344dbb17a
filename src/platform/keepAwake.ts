import { bridge, isAndroidApp } from './nativeBridge';

const holders = new Set<string>();

/** Keeps the phone's screen on in the app until every holder has let go. In a browser it does nothing. */
export function holdKeepAwake(tag: string): () => void {
  if (!isAndroidApp()) return () => {};
  if (holders.size === 0) setAwake(true);
  holders.add(tag);
  return () => {
    if (holders.delete(tag) && holders.size === 0) setAwake(false);
  };
}

function setAwake(on: boolean): void {
  bridge.kvtScore.keepAwake({ on }).catch(() => {});
}
