import { applyOpsJournal, mergeOpsById, opsJournalDelta, type OpsJournal } from '../../../engine/ops/opLists';
import type { Op } from '../../../engine/ops/op';
import type { DeviceStorage, StorageTransaction } from '../../../platform/deviceStorage';
import { createBatchedWriter, WRITE_RETRY_MS } from '../../../shared/createBatchedWriter';
import { createListeners } from '../../../shared/createListeners';
import { resolveTimers, type Timers } from '../../../shared/timers';
import { isEventRecord, type LocalEventRecord, type LocalEventRef } from './eventRecord';

const recordKey = (id: string) => `osterwyn:t:${id}`;
const journalKey = (id: string) => `osterwyn:j:${id}`;
/** Which page wrote the event last: only then must its record be read before the next write. */
const writerKey = (id: string) => `osterwyn:w:${id}`;
const INDEX_KEY = 'osterwyn:index';
const ACTIVE_KEY = 'osterwyn:activeId';
const LEGACY_ACTIVE_KEY = 'osterwyn:active';
/** Events that were left before everything of them had reached the cloud. */
const UNSENT_KEY = 'osterwyn:unsent';

export type DeviceStoreHealth = {
  failing: { key: string; at: number; what: 'record' | 'journal'; message: string } | null;
  /** The browser's answer to the request to keep this storage; null while it was not asked or has no answer. */
  persisted: boolean | null;
  /** An event whose copy could not be read: the copy was kept under another key. */
  keptAside: { id: string; name: string | null } | null;
};

type DeviceStoreOptions = Partial<Timers> & {
  storage: DeviceStorage;
  /** Tells this page from another tab on the same device. */
  pageId: string;
  /** Ops that another tab had stored: the event's own log takes them in. */
  onForeignOps?: (id: string, ops: Op[]) => void;
  /** Something of an event was stored: the other tabs want to read it. */
  onStored?: (id: string) => void;
  persist?: () => Promise<boolean | null>;
};

/** Keeps the events of this device: whole records at most once a second, what came in between in a journal at once. */
export function createDeviceStore({ storage, pageId, onForeignOps, onStored, persist, ...time }: DeviceStoreOptions) {
  const { now, setTimer } = resolveTimers(time);
  const { notify, subscribe } = createListeners();
  let health: DeviceStoreHealth = { failing: null, persisted: null, keptAside: null };
  let persisting: Promise<boolean | null> | null = null;
  /** For each event its newest write, which holds everything that came before it. */
  const saves = new Map<string, Promise<void>>();

  const writer = createBatchedWriter<LocalEventRecord>({
    ...time,
    write: (id, record) => save(id, record, null, 'record'),
    journal: (id, record, stored) => {
      const journal = opsJournalDelta(stored, record);
      if (journal) save(id, record, journal, 'journal').catch(() => {});
      return journal !== null;
    },
  });

  function save(...write: Parameters<typeof store>) {
    const saving = store(...write);
    saves.set(write[0], saving);
    return saving;
  }

  /** Another tab may have added ops since: whatever is stored and unknown here is kept. */
  async function store(
    id: string,
    record: LocalEventRecord,
    journal: OpsJournal<LocalEventRecord> | null,
    what: 'record' | 'journal',
  ) {
    try {
      const foreign = await storage.transact(async (transaction) => {
        const isOurs = (await transaction.get(writerKey(id))) === pageId;
        if (journal && isOurs) {
          transaction.set(journalKey(id), journal);
          return [];
        }
        const stored = isOurs ? null : await readRecord(transaction, id);
        const known = new Set(record.ops.map((op) => op.opId));
        const missing = stored?.ops.filter((op) => !known.has(op.opId)) ?? [];
        transaction.set(recordKey(id), missing.length > 0 ? { ...record, ops: [...record.ops, ...missing] } : record);
        transaction.set(writerKey(id), pageId);
        transaction.del(journalKey(id));
        return missing;
      });
      onStored?.(id);
      if (foreign.length > 0) onForeignOps?.(id, foreign);
      if (what === 'record' && health.failing?.key === recordKey(id)) setHealth({ failing: null });
    } catch (error) {
      const subject = what === 'record' ? 'the event' : 'the event journal';
      console.warn(`[idb] saving ${subject} on this device failed:`, error);
      const key = recordKey(id);
      if (health.failing?.key !== key) {
        setHealth({ failing: { key, at: now(), what, message: storeErrorText(error) } });
      }
      throw error;
    }
  }

  function setHealth(change: Partial<DeviceStoreHealth>) {
    health = { ...health, ...change };
    notify();
  }

  async function readRecord(transaction: StorageTransaction, id: string): Promise<LocalEventRecord | null> {
    const stored = await transaction.get(recordKey(id));
    if (stored === undefined) return null;
    if (!isEventRecord(stored)) {
      // Nobody can fold it, but somebody may still mend it.
      transaction.set(`osterwyn:aside:${id}:${now()}`, stored);
      transaction.del(recordKey(id));
      const name = (stored as { base?: { name?: unknown } } | null)?.base?.name;
      setHealth({ keptAside: { id, name: typeof name === 'string' ? name : null } });
      return null;
    }
    return applyOpsJournal(stored, (await transaction.get(journalKey(id))) as OpsJournal<LocalEventRecord> | undefined);
  }

  /** Changes of the lists of events, in their order, until they are stored. */
  const changes: { key: string; change: (value: unknown) => unknown }[] = [];
  let isStoringChanges = false;

  /** What another tab has written there since stays. */
  function changeKey(key: string, change: (value: unknown) => unknown) {
    changes.push({ key, change });
    if (!isStoringChanges) void storeChanges();
  }

  async function storeChanges() {
    isStoringChanges = true;
    while (changes.length > 0) {
      const due = [...changes];
      try {
        await storage.transact(async (transaction) => {
          for (const { key, change } of due) {
            const value = change(await transaction.get(key));
            if (value === undefined) transaction.del(key);
            else transaction.set(key, value);
          }
        });
        changes.splice(0, due.length);
      } catch (error) {
        console.warn('[idb] saving the list of events on this device failed:', error);
        await new Promise<void>((resolve) => void setTimer(resolve, WRITE_RETRY_MS));
      }
    }
    isStoringChanges = false;
  }

  return {
    save: writer.put,
    saveNow: (id: string, record: LocalEventRecord) => writer.putNow(id, record),
    flush: writer.flush,
    /** Whether what the event holds now is on the device, once that is known. */
    whenStored: async (id: string): Promise<boolean> => {
      try {
        await saves.get(id);
        return true;
      } catch {
        return false;
      }
    },

    async load(id: string): Promise<LocalEventRecord | null> {
      await writer.flush();
      // On a full disk the newest state of an event is only here.
      const unsaved = writer.unsaved(id);
      if (unsaved) return unsaved;
      const [stored, journal] = await storage.read([recordKey(id), journalKey(id)]);
      if (stored === undefined) return null;
      if (!isEventRecord(stored)) return storage.transact((transaction) => readRecord(transaction, id));
      // A journal belongs to the record below it: the next write takes both in.
      if (journal) return applyOpsJournal(stored, journal as OpsJournal<LocalEventRecord>);
      writer.adopt(id, stored);
      return stored;
    },

    async remove(id: string) {
      writer.drop(id);
      saves.delete(id);
      await storage.transact(async (transaction) => {
        for (const key of [recordKey(id), journalKey(id), writerKey(id)]) transaction.del(key);
      });
      if (health.failing?.key === recordKey(id)) setHealth({ failing: null });
    },

    /** What was open here, and the events of this device, the last opened first. */
    async readStart(): Promise<{ index: LocalEventRef[]; activeId: string | null; unsent: string[] }> {
      const keys = [INDEX_KEY, ACTIVE_KEY, UNSENT_KEY, LEGACY_ACTIVE_KEY];
      let [index, activeId, unsent, legacy] = await storage.read(keys);
      if (legacy !== undefined) {
        await moveLegacyRecord();
        [index, activeId, unsent] = await storage.read(keys);
      }
      return {
        index: listOf(index, isRef),
        activeId: typeof activeId === 'string' ? activeId : null,
        unsent: listOf(unsent, isText),
      };
    },
    changeIndex: (change: (index: LocalEventRef[]) => LocalEventRef[]) =>
      changeKey(INDEX_KEY, (index) => change(listOf(index, isRef))),
    writeActiveId: (id: string | null) => changeKey(ACTIVE_KEY, () => id ?? undefined),
    changeUnsent: (change: (ids: string[]) => string[]) => changeKey(UNSENT_KEY, (ids) => change(listOf(ids, isText))),

    subscribeHealth: subscribe,
    getHealth: () => health,
    /** Another event opened: the trouble of the one before it is no longer what the banner speaks of. */
    clearFailureExcept(id: string | null) {
      if (health.failing && health.failing.key !== (id && recordKey(id))) setHealth({ failing: null });
    },
    /** Asked at most once per page: whether the browser keeps this storage when space runs short. */
    requestPersistentStorage(): Promise<boolean | null> {
      persisting ??= (persist?.() ?? Promise.resolve(null))
        .catch(() => null)
        .then((answer) => {
          if (answer !== health.persisted) setHealth({ persisted: answer });
          return answer;
        });
      return persisting;
    },
  };

  /** Older builds kept one open event under one key. */
  async function moveLegacyRecord() {
    await storage.transact(async (transaction) => {
      const legacy = await transaction.get(LEGACY_ACTIVE_KEY);
      if (!isEventRecord(legacy)) return;
      const { id, name } = legacy.base;
      const stored = await readRecord(transaction, id);
      const ops = stored ? mergeOpsById(stored.ops, legacy.ops) : legacy.ops;
      transaction.set(recordKey(id), { ...legacy, ops });
      const index = (await transaction.get(INDEX_KEY)) as LocalEventRef[] | undefined;
      const refs = Array.isArray(index) ? index : [];
      if (!refs.some((ref) => ref.id === id)) transaction.set(INDEX_KEY, [{ id, name }, ...refs]);
      if ((await transaction.get(ACTIVE_KEY)) === undefined) transaction.set(ACTIVE_KEY, id);
      transaction.del(LEGACY_ACTIVE_KEY);
    });
  }
}

export type DeviceStore = ReturnType<typeof createDeviceStore>;

function listOf<T>(value: unknown, isItem: (item: unknown) => item is T): T[] {
  return Array.isArray(value) ? value.filter(isItem) : [];
}

const isText = (item: unknown) => typeof item === 'string';

function isRef(item: unknown): item is LocalEventRef {
  const ref = item as LocalEventRef | null;
  return typeof ref?.id === 'string' && typeof ref.name === 'string';
}

function storeErrorText(error: unknown): string {
  const { name, message } = (typeof error === 'object' && error !== null ? error : {}) as Partial<Error>;
  return ([name, message].filter(Boolean).join(': ') || String(error)).slice(0, 200);
}
