/** Deeper than any message. */
const DEEPEST = 50;

/** What somebody sent to be passed on; undefined when it is no JSON, or so nested that writing it would throw. */
export function parseMessage(text: string): unknown {
  try {
    const value: unknown = JSON.parse(text);
    return fits(value, DEEPEST) ? value : undefined;
  } catch {
    return undefined;
  }
}

function fits(value: unknown, levels: number): boolean {
  if (typeof value !== 'object' || value === null) return true;
  return levels > 0 && Object.values(value).every((inner) => fits(inner, levels - 1));
}
