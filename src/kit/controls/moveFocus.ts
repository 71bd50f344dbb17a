import type { KeyboardEvent } from 'react';

/** The arrow keys lead from one control of a group to its neighbour, as those who hear the page expect it. */
export function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const { previousElementSibling: before, nextElementSibling: after } = event.currentTarget;
  const next = { ArrowLeft: before, ArrowUp: before, ArrowRight: after, ArrowDown: after }[event.key];
  if (!(next instanceof HTMLElement)) return;
  event.preventDefault();
  next.focus();
}
