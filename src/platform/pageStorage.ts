/** Browsers may refuse their storage or have none left: then nothing is found, and what is written is lost. */
function forgiving(storage: () => Storage) {
  return {
    get(key: string): string | null {
      try {
        return storage().getItem(key);
      } catch {
        return null;
      }
    },
    /** Null removes the key. Tells whether it was stored. */
    set(key: string, value: string | null): boolean {
      try {
        if (value === null) storage().removeItem(key);
        else storage().setItem(key, value);
        return true;
      } catch {
        return false;
      }
    },
  };
}

/** Small texts that a page keeps: switches, caches, what was already sent. */
export type PageTexts = ReturnType<typeof forgiving>;

/** Lasts on this device. */
export const deviceTexts = forgiving(() => localStorage);
/** Null when they can't be read. */
export function deviceKeys(): string[] | null {
  try {
    return Object.keys(localStorage);
  } catch {
    return null;
  }
}
/** Lasts as long as the tab. */
export const tabTexts = forgiving(() => sessionStorage);
