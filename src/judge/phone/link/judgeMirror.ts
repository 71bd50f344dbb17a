import { isRecord } from '../../../shared/isRecord';

/*
 * A second copy of what a judge's phone must not lose, in its database, written so that a dead battery takes nothing
 * with it. Every copy carries a rising stamp, which its twin in local storage carries too: the higher one is the newer.
 */

/** `v`: the record as JSON text; null when it was emptied. */
export type MirrorRecord = { k: string; c: number; v: string | null; at: number };

export type JudgeMirror = {
  put: (key: string, stamp: number, value: string | null) => void;
  /** Null when nothing usable is stored or the phone gives no database. */
  get: (key: string) => Promise<MirrorRecord | null>;
  withPrefix: (prefix: string) => Promise<MirrorRecord[] | null>;
  remove: (keys: readonly string[]) => Promise<void>;
};

const DATABASE = 'kvt-judge-mirror';
const TABLE = 'kv';

/** Rises even when the phone's clock goes back. */
export function nextMirrorStamp(previous: unknown, now: number): number {
  return Math.max(now, Math.floor(Number.isFinite(previous) ? Number(previous) : 0) + 1);
}

function isMirrorRecord(value: unknown): value is MirrorRecord {
  if (!isRecord(value)) return false;
  const { k, c, v, at } = value;
  return typeof k === 'string' && Number.isFinite(c) && (v === null || typeof v === 'string') && typeof at === 'number';
}

/** Null where the browser has no database. */
export function openJudgeMirror(): JudgeMirror | null {
  try {
    return typeof indexedDB === 'undefined' ? null : createMirror(indexedDB);
  } catch {
    return null;
  }
}

export function createMirror(databases: IDBFactory): JudgeMirror {
  let opened: Promise<IDBDatabase> | null = null;
  let queue = new Map<string, MirrorRecord>();
  const issued = new Map<string, number>();

  function open(): Promise<IDBDatabase> {
    opened ??= new Promise<IDBDatabase>((resolve, reject) => {
      const request = databases.open(DATABASE, 1);
      request.onupgradeneeded = () => {
        if (!request.result.objectStoreNames.contains(TABLE)) request.result.createObjectStore(TABLE, { keyPath: 'k' });
      };
      request.onerror = request.onblocked = () => reject(request.error ?? new Error('storage refused'));
      request.onsuccess = () => {
        const database = request.result;
        database.onclose = () => (opened = null);
        database.onversionchange = () => {
          database.close();
          opened = null;
        };
        resolve(database);
      };
    });
    opened.catch(() => (opened = null));
    return opened;
  }

  /** A handle that the browser closed is found out only by using it: then a new one gets the same work once more. */
  async function change(work: (table: IDBObjectStore) => void) {
    for (const isLastTry of [false, true]) {
      try {
        const transaction = (await open()).transaction(TABLE, 'readwrite', { durability: 'strict' });
        work(transaction.objectStore(TABLE));
        transaction.commit?.();
        return;
      } catch {
        opened = null;
        if (isLastTry) return;
      }
    }
  }

  async function flush() {
    const records = [...queue.values()].filter(({ k, c }) => c > (issued.get(k) ?? -Infinity));
    queue = new Map();
    for (const { k, c } of records) issued.set(k, c);
    if (records.length > 0) await change((table) => records.forEach((record) => table.put(record)));
  }

  async function read<Found>(ask: (table: IDBObjectStore) => IDBRequest<Found>): Promise<Found> {
    const database = await open();
    return new Promise((resolve, reject) => {
      const request = ask(database.transaction(TABLE).objectStore(TABLE));
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error ?? new Error('storage failed'));
    });
  }

  return {
    put(key, stamp, value) {
      if (queue.size === 0) queueMicrotask(() => void flush());
      queue.set(key, { k: key, c: stamp, v: value, at: Date.now() });
    },
    async get(key) {
      const found: unknown = await read((table) => table.get(key)).catch(() => null);
      return isMirrorRecord(found) && found.k === key ? found : null;
    },
    async withPrefix(prefix) {
      const range = IDBKeyRange.bound(prefix, `${prefix}\uffff`);
      const found = await read((table) => table.getAll(range)).catch(() => null);
      return Array.isArray(found) ? found.filter(isMirrorRecord) : null;
    },
    async remove(keys) {
      if (keys.length > 0) await change((table) => keys.forEach((key) => table.delete(key)));
    },
  };
}
