/** What this page reads of an error that the backend's client gives. */
export type BackendError = { code?: string; message?: string; hint?: string; name?: string };

function read(error: unknown, field: keyof BackendError): string {
  const value = typeof error === 'object' && error !== null ? (error as Record<string, unknown>)[field] : undefined;
  return typeof value === 'string' ? value : '';
}

export const errorCode = (error: unknown) => read(error, 'code');
export const errorHint = (error: unknown) => read(error, 'hint');
export const errorMessage = (error: unknown) => read(error, 'message');

/** The server does not have this procedure (yet). */
export function isRpcMissing(error: unknown): boolean {
  return ['PGRST202', '42883'].includes(errorCode(error)) || /could not find the function/i.test(errorMessage(error));
}

/** For the `catch` of a call: null from a server that lacks the procedure. */
export function nullWhenMissing(error: unknown): null {
  if (isRpcMissing(error)) return null;
  throw error;
}

/** The database takes everything but this content: sent again, it would be refused again. */
export const isContentRefused = (error: unknown) => /^(22|54)...$|^23514$/.test(errorCode(error));

/** The procedure said no, or the caller has no right. */
export function isRefusedError(error: unknown): boolean {
  return ['P0001', '42501'].includes(errorCode(error));
}

/** The server lacks one of these columns. */
export function isColumnMissing(error: unknown, columns: readonly string[]): boolean {
  return ['PGRST204', '42703'].includes(errorCode(error)) && columns.some((name) => errorMessage(error).includes(name));
}

/** Refusals come as "code" or "code: detail"; anything else is a sentence and stays whole. */
export function parseRpcErrorCode(error: unknown): { code: string; detail: string } {
  const text = typeof error === 'string' ? error : errorMessage(error);
  const parts = /^([a-z_]+):([^]*)$/.exec(text);
  return parts ? { code: parts[1]!, detail: parts[2]!.trim() } : { code: text, detail: '' };
}
