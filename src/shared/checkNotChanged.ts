type Values = Readonly<Record<string, string | number | boolean | null | undefined>>;

const textOf = (values: Values | null | undefined, key: string) => String(values?.[key] ?? '');

/**
 * For a form of several fields, of which only the changed ones are saved. Throws the sentence for somebody who would
 * replace what another person saved since `read`; `now` is what stands there.
 */
export function checkNotChanged(
  edits: Values,
  read: Values | null | undefined,
  now: Values | null,
  labels: Record<string, string>,
): void {
  const both = Object.keys(labels).filter((key) => {
    const theirs = textOf(now, key);
    return key in edits && textOf(read, key) !== theirs && textOf(edits, key) !== theirs;
  });
  if (both.length === 0) return;
  const what = both.map((key) => `${labels[key]} (now “${textOf(now, key)}”)`).join(', ');
  throw new Error(`Somebody else changed this meanwhile: ${what}. Save again to put yours in its place.`);
}
