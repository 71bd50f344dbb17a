/*
 * Renders an input with an optional label, an icon and a note below it, where an error takes the
 * place of the hint. One id ties the parts together: the label points to it, and the note's id is
 * made from it so that the input can name the note as its description. Value, type and handlers
 * pass through with the remaining props. Those are spread last, so a caller's own
 * `aria-describedby` or `aria-invalid` wins.
 */
import type { ComponentProps, ReactNode } from 'react';
import { useReadOnly } from '../controls/ReadOnly';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';
import { fieldId } from './fieldId';

const SHEET = `
.bx-field { display: flex; flex-direction: column; gap: 6px; min-width: 0; }
.bx-field__label {
  color: var(--text-quiet); font-family: var(--font-display); font-size: var(--text-2xs); font-weight: var(--weight-semibold);
  line-height: 1.3; letter-spacing: 0.1em; text-transform: uppercase;
}
.bx-field__hint { color: var(--text-quiet); font-size: var(--text-xs); line-height: 1.4; }
.bx-field__hint--error { color: var(--loss-300); }
.bx-input-wrap { position: relative; display: flex; align-items: center; }
.bx-input {
  width: 100%; min-width: 0; height: 42px; padding: 0 13px; border: 1px solid var(--line-strong); border-radius: var(--radius-md);
  outline: none; background: var(--ink-800); color: var(--text-1); font-family: var(--font-sans); font-size: var(--text-base);
  transition: border-color var(--dur-fast) var(--ease-out), box-shadow var(--dur-fast) var(--ease-out);
}
.bx-input:focus { border-color: var(--accent-text); box-shadow: 0 0 0 3px var(--accent-soft); }
.bx-input:disabled { opacity: 0.55; cursor: not-allowed; }
/* Safari shows today's date where nothing was chosen. A date that is only half typed stays in sight. */
.bx-input[value='']:valid:not(:focus)::-webkit-datetime-edit { opacity: 0; }
.bx-input--has-icon { padding-left: 38px; }
.bx-input--mono { font-family: var(--font-mono); }
.bx-input--error { border-color: var(--loss); }
.bx-input--error:focus { border-color: var(--loss); box-shadow: 0 0 0 3px var(--loss-soft); }
.bx-input__icon { position: absolute; left: 12px; display: inline-flex; color: var(--text-quiet); pointer-events: none; }
/* Phone browsers zoom into a focused field whose text is smaller. */
@media (pointer: coarse) { .bx-input { font-size: 16px; } }
`;

export type TextFieldProps = ComponentProps<'input'> & {
  label?: string;
  hint?: ReactNode;
  /** Shown instead of the hint. */
  error?: ReactNode;
  /**
   * Lies over the input's left edge and lets clicks through; with it the left padding grows from
   * 13px to 38px.
   */
  icon?: ReactNode;
  mono?: boolean;
};

/** Two fields with one label on a screen need ids of their own. */
export function TextField({
  label,
  hint,
  error,
  icon,
  mono = false,
  id,
  className,
  disabled,
  ...rest
}: TextFieldProps) {
  injectStyleOnce('bx-input-style', SHEET);
  // "Player name" gives "bx-player-name", and its note "bx-player-name-hint".
  const inputId = id ?? fieldId('bx-', label);
  // An empty error counts as none, so the hint shows again.
  const note = error || hint;
  // A search field stays usable where all else is read-only. The hook stands first so that it runs
  // on every render: with the operands swapped, `&&` would skip it for a search field, against
  // React's rules for hooks.
  const isReadOnly = useReadOnly() && rest.type !== 'search';
  // Without an id on the input the note gets none either: it is still shown, but not tied to the
  // input.
  const noteId = note && inputId ? `${inputId}-hint` : undefined;
  return (
    <div className="bx-field">
      {label && (
        <label className="bx-field__label" htmlFor={inputId}>
          {label}
        </label>
      )}
      <div className="bx-input-wrap">
        {icon && <span className="bx-input__icon">{icon}</span>}
        <input
          id={inputId}
          disabled={disabled || isReadOnly}
          className={classNames(
            'bx-input',
            !!icon && 'bx-input--has-icon',
            !!error && 'bx-input--error',
            mono && 'bx-input--mono',
            className,
          )}
          aria-invalid={error ? true : undefined}
          aria-describedby={noteId}
          {...rest}
        />
      </div>
      {note && (
        <span
          // An error that takes the hint's element is not read out by every screen reader.
          key={error ? 'error' : 'hint'}
          id={noteId}
          role={error ? 'alert' : undefined}
          className={classNames('bx-field__hint', !!error && 'bx-field__hint--error')}
        >
          {note}
        </span>
      )}
    </div>
  );
}
