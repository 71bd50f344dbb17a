/**
 * A controlled colour input inside its own label; the caller holds the value and must store what
 * onChange reports, or the old colour stays.
 */
type ColorFieldProps = { label: string; value: string; onChange: (color: string) => void };

/** Stands beside text fields, whose sheet it shares. */
export function ColorField({ label, value, onChange }: ColorFieldProps) {
  return (
    <label className="bx-field">
      <span className="bx-field__label">{label}</span>
      <input type="color" className="org-color" value={value} onChange={(event) => onChange(event.target.value)} />
    </label>
  );
}
