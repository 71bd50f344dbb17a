import { newUuid } from './newUuid';

const DEVICE_KEY = 'osterwyn:device';

/** Where nothing can be stored, the device has the same id for as long as its page stays open. */
let ofPage: string | null = null;

/** Stable on this device: every op it writes carries it. */
export function readDeviceId(): string {
  try {
    const known = localStorage.getItem(DEVICE_KEY);
    if (known && known.length >= 8) return known;
    ofPage ??= newUuid();
    localStorage.setItem(DEVICE_KEY, ofPage);
  } catch {
    ofPage ??= newUuid();
  }
  return ofPage;
}
