import { createListeners } from '../shared/createListeners';

const { notify, subscribe } = createListeners();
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
  notify();
}

export const hasUnsavedWork = () => exists;

export const subscribeUnsavedWork = subscribe;
