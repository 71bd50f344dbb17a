/**
 * Moves on to the next thing to type or press. On a phone the focus would bring up the keyboard, so it only shows it.
 * Where something else has to be read before, that comes into view.
 */
export function takeFocus(element: HTMLElement | null | undefined, shown = element): void {
  const hasMouse = matchMedia('(pointer: fine)').matches;
  if (hasMouse) element?.focus({ preventScroll: shown !== element });
  if (!hasMouse || shown !== element) shown?.scrollIntoView({ block: 'nearest' });
}
