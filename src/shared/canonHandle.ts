/** A handle as it is stored and compared: trimmed, without any leading "@", in lower case. */
export function canonHandle(handle: string): string {
  return handle.trim().replace(/^@+/, '').toLowerCase();
}
