/**
 * Splits at the commas that stand outside brackets and quotes. The client puts a value with commas in quotes without
 * marking quotes inside it, so a quote closes only before a comma, a bracket or the end.
 */
export function splitList(text: string): string[] {
  if (text === '') return [];
  const items: string[] = [];
  let depth = 0;
  let quoted = false;
  let start = 0;
  for (let at = 0; at < text.length; at++) {
    const character = text[at];
    if (quoted) {
      if (character === '\\') at++;
      else if (character === '"' && /^[,)]?$/.test(text[at + 1] ?? '')) quoted = false;
    } else if (character === '"' && (at === start || /[.(]/.test(text[at - 1] ?? ''))) quoted = true;
    else if (character === '(') depth++;
    else if (character === ')') depth--;
    else if (character === ',' && depth === 0) {
      items.push(text.slice(start, at));
      start = at + 1;
    }
  }
  return [...items, text.slice(start)];
}

export function unquote(text: string): string {
  return /^".*"$/s.test(text) ? text.slice(1, -1).replace(/\\(["\\])/g, '$1') : text;
}
