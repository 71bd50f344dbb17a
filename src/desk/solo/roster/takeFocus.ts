/** Moves on to the next thing to type or press. On a phone the focus would bring up the keyboard, so it only shows it. */
export function takeFocus(element: HTMLElement | null | undefined): void {
  if (matchMedia('(pointer: fine)').matches) element?.focus();
  else element?.scrollIntoView({ block: 'nearest' });
}
