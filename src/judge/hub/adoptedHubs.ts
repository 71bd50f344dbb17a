import type { PageTexts } from '../../platform/pageStorage';
import { hubHash } from '../channel/judgeLink';
import type { HubHash } from '../channel/messages';

/** The hubs whose phones this desk has taken over, with their judge keys. They last as long as the tab. */
export function createAdoptedHubs(code: string, ownHash: HubHash | undefined, texts: PageTexts) {
  const place = `kvt_adopt:${code}`;
  const keys = new Map<HubHash, string>();
  for (const key of readKeys(texts.get(place))) {
    const hash = hubHash(key);
    if (hash && hash !== ownHash) keys.set(hash, key);
  }

  return {
    hashes: () => [...keys.keys()],
    has: (hash: HubHash) => keys.has(hash),
    holds: (key: string) => keys.get(hubHash(key) ?? '') === key,
    add: (hash: HubHash, key: string) => void keys.set(hash, key),
    /** Tells whether one of them was there. */
    drop: (hashes: readonly HubHash[]) => hashes.filter((hash) => keys.delete(hash)).length > 0,
    save: () => void texts.set(place, keys.size > 0 ? JSON.stringify([...keys.values()]) : null),
  };
}

function readKeys(stored: string | null): string[] {
  try {
    const keys: unknown = JSON.parse(stored ?? '[]');
    return Array.isArray(keys) ? keys.filter((key) => typeof key === 'string') : [];
  } catch {
    return [];
  }
}
