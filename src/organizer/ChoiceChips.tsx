/*
 * Draws a labelled group of chips from a list of options and reports a click through onChange. It
 * keeps no state: the caller holds value, and both the marked chip and the hint below follow from
 * it at the next render.
 */
import { OptionChip } from '../kit/controls/OptionChip';
import { hintTextStyle } from '../kit/style/styleTokens';

type ChoiceChipsProps<T extends string> = {
  label: string;
  options: { value: T; label: string; hint: string }[];
  /**
   * A value that matches none of the options marks no chip and leaves the hint paragraph empty.
   */
  value: T;
  disabled?: boolean;
  onChange: (value: T) => void;
};

/** A few choices beside each other, and below them what the chosen one means. */
export function ChoiceChips<T extends string>({ label, options, value, disabled, onChange }: ChoiceChipsProps<T>) {
  return (
    <fieldset style={{ minWidth: 0, margin: 0, padding: 0, border: 0 }}>
      <legend className="org-label">{label}</legend>
      <div className="bx-row">
        {options.map((option) => (
          <OptionChip
            key={option.value}
            active={option.value === value}
            disabled={disabled}
            title={option.hint}
            onClick={() => onChange(option.value)}
          >
            {option.label}
          </OptionChip>
        ))}
      </div>
      <p style={{ ...hintTextStyle, marginTop: 6 }}>{options.find((option) => option.value === value)?.hint}</p>
    </fieldset>
  );
}
