import { createStore } from 'idb-keyval';

export type StorageTransaction = {
  get: (key: string) => Promise<unknown>;
  set: (key: string, value: unknown) => void;
  del: (key: string) => void;
};

/** A store of structured values on this device. Everything that one transaction does is stored together or not at all. */
export type DeviceStorage = {
  /** Several values as they stood at one moment. */
  read: (keys: readonly string[]) => Promise<unknown[]>;
  transact: <T>(work: (transaction: StorageTransaction) => Promise<T>) => Promise<T>;
};

export function indexedDbStorage(database = 'keyval-store', table = 'keyval'): DeviceStorage {
  const open = createStore(database, table);
  const valueOf = (store: IDBObjectStore, key: string) =>
    new Promise<unknown>((resolve, reject) => {
      const request = store.get(key);
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error ?? new Error('storage failed'));
    });
  return {
    read: (keys) => open('readonly', (store) => Promise.all(keys.map((key) => valueOf(store, key)))),
    transact: (work) =>
      open('readwrite', async (store) => {
        const finished = new Promise<void>((resolve, reject) => {
          const { transaction } = store;
          transaction.oncomplete = () => resolve();
          transaction.onabort = transaction.onerror = () => reject(transaction.error ?? new Error('storage failed'));
        });
        const result = work({
          get: (key) => valueOf(store, key),
          set: (key, value) => void store.put(value, key),
          del: (key) => void store.delete(key),
        });
        // A failed piece of work must not leave half of it behind.
        result.catch(() => {
          try {
            store.transaction.abort();
          } catch {
            // It had ended already.
          }
        });
        const [value] = await Promise.all([result, finished]);
        return value;
      }),
  };
}

/** The same in memory, for a page whose browser gives no storage. Values are copied as a real store would. */
export function memoryStorage(values = new Map<string, unknown>()): DeviceStorage {
  let last: Promise<unknown> = Promise.resolve();
  const storage: DeviceStorage = {
    read: (keys) => storage.transact((transaction) => Promise.all(keys.map((key) => transaction.get(key)))),
    transact: (work) => {
      const run = last.then(async () => {
        const draft = new Map<string, unknown>();
        const result = await work({
          get: async (key) => structuredClone(draft.has(key) ? draft.get(key) : values.get(key)),
          set: (key, value) => void draft.set(key, structuredClone(value)),
          del: (key) => void draft.set(key, undefined),
        });
        for (const [key, value] of draft) {
          if (value === undefined) values.delete(key);
          else values.set(key, value);
        }
        return result;
      });
      last = run.catch(() => {});
      return run;
    },
  };
  return storage;
}
