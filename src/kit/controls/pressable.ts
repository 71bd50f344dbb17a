import type { ComponentProps, KeyboardEvent } from 'react';

/** Lets a panel with a click handler take the focus and answer Enter and Space as a button does. */
export function pressable(onClick: unknown): Pick<ComponentProps<'div'>, 'role' | 'tabIndex' | 'onKeyDown'> {
  return onClick ? { role: 'button', tabIndex: 0, onKeyDown: pressByKey } : {};
}

function pressByKey(event: KeyboardEvent<HTMLElement>) {
  // A key pressed on a control inside the panel belongs to that control.
  if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
  event.preventDefault();
  event.currentTarget.click();
}
