import { useState } from 'react';
import { TextField } from '../../../kit/fields/TextField';
import { wholeNumberProblem } from './scoringOptions';

type NumberFieldProps = {
  label: string;
  value: number;
  least: 0 | 1;
  onChange: (value: number) => void;
};

/** A whole number. Hands over what is typed, and says beside the field what is wrong with it. */
export function NumberField({ label, value, least, onChange }: NumberFieldProps) {
  const [typed, setTyped] = useState(String(value));
  return (
    <TextField
      label={label}
      type="number"
      inputMode="numeric"
      min={least}
      step={1}
      mono
      // "04" or an emptied field stays as it was typed until the field is left.
      value={Number(typed) === value ? typed : String(value)}
      error={wholeNumberProblem(value, least)}
      onChange={(event) => {
        setTyped(event.target.value);
        onChange(Number(event.target.value));
      }}
      onBlur={() => setTyped(String(value))}
    />
  );
}
