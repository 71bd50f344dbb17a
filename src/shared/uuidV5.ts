import { sha1 } from './sha1';
import { uuidOfBytes } from './uuidOfBytes';

/** Never changes: a desk with another value would give the team rounds it pairs other ids than its fellow desks. */
export const TEAM_ID_NAMESPACE = 'f6af0779-27b3-4706-ab85-1fd26edf4cbd';

/** The name-based UUID of RFC 4122: the same name gives the same id on every device. */
export function uuidV5(name: string, namespace = TEAM_ID_NAMESPACE): string {
  const namespaceBytes = namespace
    .replaceAll('-', '')
    .match(/../g)!
    .map((hex) => parseInt(hex, 16));
  return uuidOfBytes(sha1(new Uint8Array([...namespaceBytes, ...new TextEncoder().encode(name)])), 5);
}
