import { statfs } from 'node:fs/promises';
import { ApiError } from '../http/ApiError';

const DAY_MS = 24 * 3_600_000;
const FREE_FOR_RESULTS_BYTES = 1_000_000_000;

/** The disk stays free for results: each person has a share a day, and nobody uploads when it is nearly full. */
export function createUploadQuota(folder: string, perDay: number, freeBytes = () => freeSpace(folder)) {
  const used = new Map<string, { day: number; amount: number }>();

  return async (userId: string, amount: number): Promise<void> => {
    if ((await freeBytes()) < FREE_FOR_RESULTS_BYTES) {
      throw new ApiError(507, 'disk_full', 'The organizer’s laptop has no room for pictures just now.');
    }
    const day = Math.floor(Date.now() / DAY_MS);
    const known = used.get(userId);
    const before = known?.day === day ? known.amount : 0;
    if (before + amount > perDay)
      throw new ApiError(429, 'daily_limit', 'That is enough for today: try again tomorrow.');
    used.set(userId, { day, amount: before + amount });
  };
}

/** The folder itself may not be there yet. */
async function freeSpace(folder: string): Promise<number> {
  const { bavail, bsize } = await statfs(folder).catch(() => statfs('.'));
  return bavail * bsize;
}
