/** What a caught value says, for a screen that must show something. */
export function errorMessage(error: unknown): string {
  if (typeof error === 'object' && error !== null && 'message' in error) return String(error.message);
  return 'Something went wrong';
}

/** The same for stored values, a text itself included; null when they say nothing. */
export function errorMessageText(value: unknown): string | null {
  const text = typeof value === 'object' && value !== null && 'message' in value ? value.message : value;
  return typeof text === 'string' && text !== '' ? text : null;
}
