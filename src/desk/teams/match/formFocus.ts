/** For a form that takes the place of the button that opened it: in view down to its own buttons, and the next to Tab. */
export function showForm(form: HTMLElement | null) {
  form?.focus({ preventScroll: true });
  form?.scrollIntoView({ block: 'nearest' });
}

/** For the button that comes back when such a form closes. */
export const takeFocusBack = (button: HTMLElement | null) => button?.focus({ preventScroll: true });
