/** Whether two plain values are written as the same JSON text. */
export function jsonEqual(x: unknown, y: unknown): boolean {
  return JSON.stringify(x) === JSON.stringify(y);
}
