/** The classes that apply, joined by single blanks: `classNames('bx-btn', block && 'bx-btn--block', className)`. */
export function classNames(...classes: (string | false | null | undefined)[]): string {
  return classes.filter(Boolean).join(' ');
}
