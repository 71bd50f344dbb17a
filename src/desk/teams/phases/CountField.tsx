import { useState } from 'react';
import { TextField } from '../../../kit/fields/TextField';

type CountFieldProps = { label: string; value: number; most: number; onChange: (value: number) => void };

/** A whole number from 1 on. What is typed counts at once, as near to it as allowed. */
export function CountField({ label, value, most, onChange }: CountFieldProps) {
  // Without it, "2" could not be replaced by "3": the emptied field would read "1" at once.
  const [isEmptied, setEmptied] = useState(false);
  return (
    <TextField
      label={label}
      type="number"
      inputMode="numeric"
      min={1}
      max={most}
      step={1}
      mono
      value={isEmptied ? '' : value}
      onChange={({ target }) => {
        setEmptied(target.value === '');
        onChange(Math.min(most, Math.max(1, Math.floor(Number(target.value)) || 1)));
      }}
      onBlur={() => setEmptied(false)}
    />
  );
}
