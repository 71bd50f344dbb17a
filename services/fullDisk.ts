import { statfsSync } from 'node:fs';
import { ApiError } from './backend/http/ApiError';
import type { Database } from './backend/openDatabase';
import { StartRefusal } from './StartRefusal';

/** The database's log grows by 16 MB at a time. Where it can't, the database stops in the middle of a write. */
const NEEDED_BYTES = 64_000_000;

/** On the disk of that folder. Some network drives don't know, or don't say: there is room until a write fails. */
export function freeBytes(folder: string): number {
  try {
    const { blocks, bavail, bsize } = statfsSync(folder);
    return blocks > 0 ? bavail * bsize : Infinity;
  } catch {
    return Infinity;
  }
}

export const isDiskFull = (folder: string) => freeBytes(folder) < NEEDED_BYTES;

export function needRoom(folder: string): void {
  if (isDiskFull(folder)) throw new StartRefusal('This laptop’s disk is full: make room on it for Korvanta.');
}

/** Its code is Postgres's own: desks send again what found no room. */
export const noRoom = () =>
  new ApiError(507, '53100', 'The disk of the laptop that runs Korvanta is full: make room on it.');

/** On a full disk the database answers only who reads. */
export async function writeOnlyWithRoom(database: Database, isFull: boolean): Promise<void> {
  await database.exec(`set default_transaction_read_only = ${isFull}`);
}
