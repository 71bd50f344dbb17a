/*
 * Labels the browser's colour input and can write its value beside it. No state is kept: a picked
 * colour goes to onChange and shows once the caller passes it back.
 */
import { injectStyleOnce } from '../style/injectStyleOnce';
import { monoDigitsStyle } from '../style/styleTokens';

const SHEET = `
.bx-color { display: flex; align-items: center; gap: var(--space-3); }
.bx-color input {
  width: 56px; height: 42px; padding: 3px; border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--ink-800);
}
`;

type ColorFieldProps = {
  label: string;
  /**
   * The input understands the form #rrggbb; a name such as "red" would show as black.
   */
  value: string;
  onChange: (color: string) => void;
  /** Writes the colour beside it. */
  showsValue?: boolean;
};

/** Stands beside text fields, whose sheet it shares. */
export function ColorField({ label, value, onChange, showsValue = false }: ColorFieldProps) {
  injectStyleOnce('bx-color-style', SHEET);
  return (
    <label className="bx-field">
      <span className="bx-field__label">{label}</span>
      <span className="bx-color">
        <input type="color" value={value} onChange={(event) => onChange(event.target.value)} />
        {showsValue && <span style={monoDigitsStyle}>{value}</span>}
      </span>
    </label>
  );
}
