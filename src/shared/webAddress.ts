/** An address that somebody typed, when it may become a link: a "javascript:" one would run on whoever taps it. */
export function webAddress(text: string | null | undefined): string | null {
  try {
    const url = new URL(text?.trim() ?? '');
    return url.protocol === 'https:' || url.protocol === 'http:' ? url.href : null;
  } catch {
    return null;
  }
}
