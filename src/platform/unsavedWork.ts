const listeners = new Set<() => void>();
let exists = false;

function askBeforeLeaving(event: BeforeUnloadEvent) {
  event.preventDefault();
}

/** Some of what was entered is in this page only: nobody offers to reload it, and the browser asks before it goes. */
export function setUnsavedWork(next: boolean) {
  if (next === exists) return;
  exists = next;
  if (exists) window.addEventListener('beforeunload', askBeforeLeaving);
  else window.removeEventListener('beforeunload', askBeforeLeaving);
  for (const listener of listeners) listener();
}

export const hasUnsavedWork = () => exists;

export function subscribeUnsavedWork(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
