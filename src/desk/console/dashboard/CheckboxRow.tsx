/*
 * Puts a checkbox, its bold label and its hint inside one label element, so that a click on the
 * text toggles the box too; the checked state stays with the caller.
 */
import type { ReactNode } from 'react';

type CheckboxRowProps = {
  checked: boolean;
  onChange: (checked: boolean) => void;
  label: string;
  hint: ReactNode;
  disabled?: boolean;
};

export function CheckboxRow({ checked, onChange, label, hint, disabled = false }: CheckboxRowProps) {
  return (
    <label className="desk-check" style={{ opacity: disabled ? 0.55 : 1 }}>
      <input
        type="checkbox"
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
      />
      <strong>{label}</strong>
      <span className="bx-hint">{hint}</span>
    </label>
  );
}
