import { uuidOfBytes } from '../shared/uuidOfBytes';

/** A random UUID. A page opened over plain http on the Wi-Fi has no `crypto.randomUUID`, but it has random bytes. */
export function newUuid(): string {
  return uuidOfBytes(crypto.getRandomValues(new Uint8Array(16)), 4);
}
