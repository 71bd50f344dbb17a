/** "#3f2a9c": enough of an id to tell two things apart on a screen. */
export function shortId(id: string): string {
  return `#${id.replaceAll('-', '').slice(0, 6)}`;
}

/** Two names that only differ in spacing or capitals read the same. */
export function normalizeName(name: string): string {
  return name.trim().replace(/\s+/g, ' ').toLowerCase();
}

/** What was typed as a handle: without its "@", trimmed. */
export function stripAt(text: string): string {
  return text.replace(/^@/, '').trim();
}

/** The names of a pasted list, divided by commas or lines. Of names that differ only in capitals the first one stays. */
export function splitNameList(text: string): string[] {
  const names = new Map<string, string>();
  for (const piece of text.split(/[\n,]/)) {
    const name = piece.trim();
    const key = name.toLowerCase();
    if (name && !names.has(key)) names.set(key, name);
  }
  return [...names.values()];
}

/** "1 round", "3 rounds". */
export function plural(count: number, one: string, many = `${one}s`): string {
  return `${count} ${count === 1 ? one : many}`;
}

export function formatPoints(points: number): string {
  return `${points} ${Math.abs(points) === 1 ? 'pt' : 'pts'}`;
}

export function formatPlayerCount(count: number): string {
  return `${count} ${count === 1 ? 'player' : 'players'}`;
}

/** A format's name inside a sentence: "round robin only", but "Swiss rounds only". */
export function formatLabelInSentence(label: string): string {
  return label.startsWith('Swiss') ? label : label.charAt(0).toLowerCase() + label.slice(1);
}

/** Why an event of the cloud did not open. */
export function eventOpenFailureText(reason: string): string {
  return reason === 'deleted'
    ? 'That event was deleted — it can no longer be opened.'
    : 'That event could not be found. It may have been deleted, or it belongs to another community.';
}

/** Tells one result that was not counted from the next, so that a dismissed notice stays away until there is a new one. */
export function notCountedKey(item: { kind: string; matchId: string; a: number; b: number; final: boolean }): string {
  return `${item.kind}:${item.matchId}:${item.a}-${item.b}:${item.final ? 'f' : 'o'}`;
}
