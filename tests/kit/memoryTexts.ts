import type { PageTexts } from '../../src/platform/pageStorage';

/** The small texts of one device, as long as the test runs. */
export function memoryTexts(texts = new Map<string, string>()): PageTexts {
  return {
    get: (key) => texts.get(key) ?? null,
    set(key, value) {
      if (value === null) texts.delete(key);
      else texts.set(key, value);
      return true;
    },
  };
}
