/** What catches the phone's Back button at the moment, the newest last: an open dialog, the update gate. */
export const backHandlers: (() => void)[] = [];

export function pushBackHandler(handler: () => void): () => void {
  backHandlers.push(handler);
  return () => {
    const at = backHandlers.lastIndexOf(handler);
    if (at >= 0) backHandlers.splice(at, 1);
  };
}
