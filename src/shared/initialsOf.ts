/** The first characters of the first two words, or "?": what stands where a picture is missing. */
export function initialsOf(name: string): string {
  const words = name.split(/\s+/).filter(Boolean).slice(0, 2);
  // By code point, so that a name that begins with an emoji keeps it whole.
  return words.map((word) => Array.from(word)[0]).join('') || '?';
}
