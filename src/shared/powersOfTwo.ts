/** The smallest power of two that is at least n; 1 for n ≤ 1. */
export function nextPowerOfTwo(n: number): number {
  let power = 1;
  while (power < n) power *= 2;
  return power;
}

/** 2, 4, 8, …: one alone makes no bracket. */
export function isPowerOfTwo(n: number): boolean {
  return n >= 2 && nextPowerOfTwo(n) === n;
}
