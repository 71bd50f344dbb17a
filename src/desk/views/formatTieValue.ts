/** "7" or "7.5": a draw is worth half a point. */
export function formatTieValue(value: number): string {
  return Number.isInteger(value) ? String(value) : value.toFixed(1);
}
