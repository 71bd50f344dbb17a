/** Null when the text is no address. `URL.canParse` is younger than many a judge's phone. */
export function parseUrl(text: string): URL | null {
  try {
    return new URL(text.trim());
  } catch {
    return null;
  }
}
