/** Names come from the catalogue only; this keeps odd but real ones whole. */
export function quoteName(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}

/** Postgres turns the text into the type it is compared with. It has no character NUL. */
export function quoteText(text: string): string {
  return `'${text.replaceAll('\0', '').replaceAll("'", "''")}'`;
}
