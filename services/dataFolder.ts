import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { makeAnonKey } from './backend/auth/accessToken';
import { needRoom } from './fullDisk';
import { StartRefusal } from './StartRefusal';

export type Keys = { secret: string; anonKey: string };

export type DataFolder = { path: (name: string) => string; keys: Keys; release: () => void };

/** Everything this installation keeps. Only one process may use it: two would destroy each other's data. */
export function openDataFolder(folder: string): DataFolder {
  const path = (name: string) => join(resolve(folder), name);
  // Accounts, results and payment screenshots are closed to the machine's other users.
  process.umask(0o077);
  try {
    mkdirSync(folder, { recursive: true });
    needRoom(folder);
    const release = lock(path('lock'));
    return { path, keys: readKeys(path('keys.json')), release };
  } catch (error) {
    if (error instanceof StartRefusal) throw error;
    const reason = error instanceof Error ? error.message : String(error);
    throw new StartRefusal(
      `The data folder ${resolve(folder)} cannot be written (${reason}): change its rights, or name another one with DATA_DIR.`,
    );
  }
}

function lock(file: string): () => void {
  const mine = JSON.stringify(processMark(process.pid));
  // A second try follows when the process that left the lock is gone.
  for (let attempt = 0; attempt < 2; attempt++) {
    try {
      writeFileSync(file, mine, { flag: 'wx' });
      return () => rmSync(file, { force: true });
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
    const holder = readFileSync(file, 'utf8');
    if (isRunning(holder)) break;
    // Moved aside first: of two processes that start at the same moment only one finds it there.
    const aside = `${file}.${process.pid}`;
    renameSync(file, aside);
    if (readFileSync(aside, 'utf8') !== holder) {
      renameSync(aside, file);
      break;
    }
    rmSync(aside);
  }
  throw new StartRefusal(
    `Korvanta already runs on the data folder ${resolve(file, '..')}: use its window, or end it before you start another.`,
  );
}

type ProcessMark = { pid: number; started: string };

/** After a crash or reboot another program may have the same number, so the time of its start counts too. */
function processMark(pid: number): ProcessMark {
  const stat = `/proc/${pid}/stat`;
  if (!existsSync(stat)) return { pid, started: '' };
  const boot = readFileSync('/proc/sys/kernel/random/boot_id', 'utf8').trim();
  // The program's name may hold blanks, so fields are counted from its closing bracket.
  return { pid, started: `${boot} ${readFileSync(stat, 'utf8').split(') ').at(-1)!.split(' ')[19]}` };
}

function isRunning(holder: string): boolean {
  try {
    const { pid, started } = JSON.parse(holder) as ProcessMark;
    process.kill(pid, 0);
    return pid !== process.pid && processMark(pid).started === started;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}

function readKeys(file: string): Keys {
  if (existsSync(file)) return JSON.parse(readFileSync(file, 'utf8')) as Keys;
  const secret = randomBytes(48).toString('base64url');
  const keys: Keys = { secret, anonKey: makeAnonKey(secret) };
  // Renamed when complete: a half-written file would end everybody's session.
  writeFileSync(`${file}.new`, JSON.stringify(keys), { mode: 0o600 });
  renameSync(`${file}.new`, file);
  return keys;
}
