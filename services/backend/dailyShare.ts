import { ApiError } from './http/ApiError';

const DAY_MS = 24 * 3_600_000;
const FREE_FOR_RESULTS_BYTES = 1_000_000_000;

export type FreeBytes = () => number;

/** The disk stays free for results: each person has a share a day, and none of it when the disk is nearly full. */
export function createDailyShare(perDay: number, freeBytes: FreeBytes) {
  const used = new Map<string, { day: number; amount: number }>();

  return async (userId: string, amount: number): Promise<void> => {
    if (freeBytes() < FREE_FOR_RESULTS_BYTES) {
      // The code is Postgres's own, by which desks know a full disk.
      throw new ApiError(507, '53100', 'The organizer’s laptop has no room for that just now.');
    }
    const day = Math.floor(Date.now() / DAY_MS);
    const known = used.get(userId);
    const before = known?.day === day ? known.amount : 0;
    if (before + amount > perDay)
      throw new ApiError(429, 'daily_limit', 'That is enough for today: try again tomorrow.');
    used.set(userId, { day, amount: before + amount });
  };
}
