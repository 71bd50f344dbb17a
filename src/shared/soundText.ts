/** Half an emoji, or the character with the number 0. */
const BROKEN = /[\uD800-\uDFFF\0]/u;
const ALL_BROKEN = new RegExp(BROKEN, 'gu');

/** The same value with every text in it cleaned of what no database takes; itself where there is nothing to clean. */
export function withSoundTexts<Value>(value: Value): Value {
  // Of the thousands of ops of an event hardly one ever needs it.
  return isSound(value) ? value : (cleaned(value) as Value);
}

function isSound(value: unknown): boolean {
  if (typeof value === 'string') return !BROKEN.test(value);
  if (typeof value !== 'object' || value === null) return true;
  if (Array.isArray(value)) return value.every(isSound);
  for (const key in value) {
    if (!isSound(key) || !isSound((value as Record<string, unknown>)[key])) return false;
  }
  return true;
}

function cleaned(value: unknown): unknown {
  if (typeof value === 'string') return value.replace(ALL_BROKEN, '');
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(withSoundTexts);
  return Object.fromEntries(Object.entries(value).map(([key, field]) => [withSoundTexts(key), withSoundTexts(field)]));
}
