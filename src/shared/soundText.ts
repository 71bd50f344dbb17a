/** Half an emoji, or the character with the number 0. */
const BROKEN = /[\uD800-\uDBFF](?![\uDC00-\uDFFF])|(?<![\uD800-\uDBFF])[\uDC00-\uDFFF]|\0/g;

/** The same value with every text in it cleaned of what no database takes; itself where there is nothing to clean. */
export function withSoundTexts<Value>(value: Value): Value {
  if (typeof value === 'string') return value.replace(BROKEN, '') as Value;
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) {
    const items = value.map(withSoundTexts);
    return items.some((item, index) => item !== value[index]) ? (items as Value) : value;
  }
  const entries = Object.entries(value).map(([key, field]) => [withSoundTexts(key), withSoundTexts(field)] as const);
  const isSame = Object.keys(value).every(
    (key, index) => entries[index]![0] === key && entries[index]![1] === (value as Record<string, unknown>)[key],
  );
  return isSame ? value : (Object.fromEntries(entries) as Value);
}
