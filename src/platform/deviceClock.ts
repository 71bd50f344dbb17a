import { BUILD_ID } from '../config';

const CLOCK_FLOOR = Date.UTC(2026, 0, 1);

/** When this page was built, or 0 when it doesn't know. */
export function buildTimeMs(): number {
  const time = Number(BUILD_ID);
  return Number.isFinite(time) && time > 0 ? time : 0;
}

/**
 * Whether a stored time was written by a wrong clock: nothing is older than the build that wrote it. The age of such a
 * record says nothing, so it must not expire by it.
 */
export function isDeviceClockBehind(time: unknown, buildTime: unknown): boolean {
  const floor = Math.max(CLOCK_FLOOR, Number.isFinite(buildTime) ? Number(buildTime) : 0);
  return !(typeof time === 'number' && time >= floor);
}
