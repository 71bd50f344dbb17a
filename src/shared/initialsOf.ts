/** The first characters of the first two words, or "?", for where a picture is missing. A deck's "(1)" is no word. */
export function initialsOf(name: string): string {
  const words = name
    .split(/\s+/)
    .filter((word) => /^[^(]/.test(word))
    .slice(0, 2);
  // By code point, so that a name that begins with an emoji keeps it whole.
  return words.map((word) => Array.from(word)[0]).join('') || '?';
}
