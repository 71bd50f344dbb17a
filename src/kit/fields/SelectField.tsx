/*
 * Renders a native select with an optional label above it and a drawn arrow in place of the
 * browser's own. The choices are the children when there are any, else they are built from a plain
 * list of options. Whether it can be used depends on the caller's `disabled` and on what
 * `useReadOnly` answers. The other select props go straight to the element, so value and change
 * handling stay with the caller.
 */
import type { ComponentProps } from 'react';
import { useReadOnly } from '../controls/ReadOnly';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';
import { fieldId } from './fieldId';

const SHEET = `
.bx-select-field { display: flex; flex-direction: column; gap: 6px; min-width: 0; }
.bx-select-field .bx-field__label {
  color: var(--text-quiet); font-family: var(--font-display); font-size: var(--text-2xs); font-weight: var(--weight-semibold);
  line-height: 1.3; letter-spacing: 0.1em; text-transform: uppercase;
}
.bx-select-wrap { position: relative; display: flex; }
.bx-select {
  width: 100%; min-width: 0; height: 42px; padding: 0 38px 0 13px; appearance: none; cursor: pointer; text-overflow: ellipsis;
  border: 1px solid var(--line-strong); border-radius: var(--radius-md); outline: none;
  background: var(--ink-800); color: var(--text-1); font-family: var(--font-sans); font-size: var(--text-base);
  transition: border-color var(--dur-fast) var(--ease-out), box-shadow var(--dur-fast) var(--ease-out);
}
.bx-select:focus { border-color: var(--accent-text); box-shadow: 0 0 0 3px var(--accent-soft); }
.bx-select:disabled { opacity: 0.55; cursor: not-allowed; }
.bx-select option, .bx-select optgroup { background: var(--ink-600); color: var(--text-1); }
.bx-select__chev {
  position: absolute; top: 50%; right: 13px; width: 14px; height: 14px; color: var(--text-quiet);
  transform: translateY(-50%); pointer-events: none;
}
/* Phone browsers zoom into a focused field whose text is smaller. */
@media (pointer: coarse) { .bx-select { font-size: 16px; } }
`;

/**
 * A plain string is both the value and the text shown.
 */
export type SelectOption = string | { value: string; label: string };

export type SelectFieldProps = ComponentProps<'select'> & {
  label?: string;
  /** Left aside when there are children. */
  options?: readonly SelectOption[];
  /** Only chooses what is shown, so it also works in what nobody can change any more. */
  reads?: boolean;
};

export function SelectField(props: SelectFieldProps) {
  // `disabled` is taken out of the rest, so the spread further down cannot undo a read-only lock.
  const { label, options = [], reads, id, className, disabled, children, ...rest } = props;
  injectStyleOnce('bx-select-style', SHEET);
  const isReadOnly = useReadOnly();
  // Undefined when there is neither id nor label, and then no label is drawn either. "Stage" gives
  // "bx-sel-stage", which keeps it apart from the "bx-stage" of a text field with the same label.
  const selectId = id ?? fieldId('bx-sel-', label);
  return (
    <div className="bx-select-field">
      {label && (
        <label className="bx-field__label" htmlFor={selectId}>
          {label}
        </label>
      )}
      <div className="bx-select-wrap">
        <select
          id={selectId}
          className={classNames('bx-select', className)}
          disabled={disabled || (isReadOnly && !reads)}
          {...rest}
        >
          {children ??
            options.map((option) => {
              // 'Swiss' becomes value and text alike. The value is also the React key, so two
              // options of one list must not share one.
              const { value, label: text } = typeof option === 'string' ? { value: option, label: option } : option;
              return (
                <option key={value} value={value}>
                  {text}
                </option>
              );
            })}
        </select>
        <svg
          className="bx-select__chev"
          viewBox="0 0 14 14"
          fill="none"
          stroke="currentColor"
          strokeWidth="1.8"
          strokeLinecap="round"
          strokeLinejoin="round"
          aria-hidden="true"
        >
          <path d="M3 5.2 7 9.2l4-4" />
        </svg>
      </div>
    </div>
  );
}
