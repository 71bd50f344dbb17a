/*
 * Draws a labelled row of chips from which one value is picked. It holds no state: a press reports
 * the value through onPick, and the active chip changes only when the parent passes the new value
 * down. Pressing the active chip reports nothing, so a parent that asks for confirmation or writes
 * to the store is not called for no change.
 */
import type { ReactNode } from 'react';
import { OptionChip } from '../../../kit/controls/OptionChip';
import { blockLabelStyle } from '../../../kit/style/styleTokens';

type ChipChoiceProps<Value> = {
  label: string;
  /**
   * Values must be unique within the list, since each one is also the React key of its chip.
   */
  options: readonly (readonly [value: Value, text: string])[];
  value: Value;
  onPick: (value: Value) => void;
  disabled?: boolean;
  /** Changes only what is shown. */
  reads?: boolean;
  /** Stands behind the chips. */
  children?: ReactNode;
};

/** One of a few, all of them in sight. */
export function ChipChoice<Value extends string | number>(props: ChipChoiceProps<Value>) {
  const { label, options, value, onPick, disabled, reads, children } = props;
  return (
    <fieldset className="bx-chips">
      <legend style={blockLabelStyle}>{label}</legend>
      <div className="bx-row">
        {options.map(([option, text]) => (
          <OptionChip
            key={option}
            active={option === value}
            disabled={disabled}
            reads={reads}
            onClick={() => option !== value && onPick(option)}
          >
            {text}
          </OptionChip>
        ))}
        {children}
      </div>
    </fieldset>
  );
}
