/** "+3", "0", "-2": how a difference is written. */
export function signedNumber(value: number): string {
  return value > 0 ? `+${value}` : String(value);
}
