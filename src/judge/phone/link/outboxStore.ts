import { buildTimeMs } from '../../../platform/deviceClock';
import type { PageTexts } from '../../../platform/pageStorage';
import { resolveTimers, type Timers } from '../../../shared/timers';
import { nextMirrorStamp, type JudgeMirror, type MirrorRecord } from './judgeMirror';
import {
  isOutboxCurrent,
  makeOutbox,
  mirrorWins,
  OUTBOX_LIFE_DAYS,
  parseOutbox,
  resendOrder,
  withOtherTabs,
  writesOf,
  type OutboxRecord,
  type Pending,
} from './outbox';

const MIRROR_WAIT_MS = 500;

type Options = Partial<Timers> & {
  /** The key under which this judge's writes for this event are stored. */
  place: string;
  /** How the ids of this page's own writes begin. */
  ownPrefix: string;
  texts: PageTexts;
  mirror: JudgeMirror | null;
  /** The second copy has been looked at, in time or later: what is pending may have changed. */
  onMirrorRead: () => void;
};

/** The judge's writes that no desk has answered, on this device until one does. */
export function createOutboxStore({ place, ownPrefix, texts, mirror, onMirrorRead, ...timers }: Options) {
  const { now, setTimer } = resolveTimers(timers);
  const pending = new Map<string, Pending>();
  const settled = new Set<string>();
  let savedOrder: string[] = [];
  let stamp = 0;
  let isMirrorRead = mirror === null;
  let isSaved = texts.set(place, texts.get(place));

  const local = parseOutbox(texts.get(place));
  if (local) {
    stamp = local.mc ?? 0;
    if (isOutboxCurrent(local, now())) restore(local);
    else {
      reportStale(local, 'localStorage');
      texts.set(place, null);
    }
  }
  const restored = [...pending.keys()];
  if (mirror) {
    const finish = (found: MirrorRecord | null) => {
      const isNewer = found !== null && merge(found);
      if (isMirrorRead && !isNewer) return;
      isMirrorRead = true;
      if (found) stamp = Math.max(stamp, found.c);
      if (pending.size > 0 || isNewer || local) save();
      onMirrorRead();
    };
    setTimer(() => isMirrorRead || finish(null), MIRROR_WAIT_MS);
    mirror.get(place).then(finish, () => finish(null));
  }

  function restore(record: OutboxRecord) {
    for (const [id, write] of writesOf(record)) if (!settled.has(id)) pending.set(id, write);
    savedOrder = Array.isArray(record.ord) ? record.ord.filter((id) => typeof id === 'string') : [];
  }

  function merge(found: MirrorRecord): boolean {
    const copy = parseOutbox(found.v);
    if ((found.v !== null && !copy) || !mirrorWins(local, found)) return false;
    const kept = copy && isOutboxCurrent(copy, now()) ? writesOf(copy) : new Map<string, Pending>();
    for (const id of restored) {
      if (kept.has(id)) continue;
      pending.delete(id);
      settled.add(id);
    }
    if (copy && kept.size > 0) restore(copy);
    else if (copy) reportStale(copy, 'mirror');
    return true;
  }

  const order = (ids: Iterable<string> = pending.keys()) => resendOrder(ids, ownPrefix, savedOrder);

  function save() {
    const stored = parseOutbox(texts.get(place));
    const writes = withOtherTabs(pending, settled, stored);
    // Until the mirror was read nobody knows which stamp is the higher one: such a copy is compared by its time.
    if (isMirrorRead) stamp = nextMirrorStamp(Math.max(stamp, stored?.mc ?? 0), now());
    const buildTime = buildTimeMs();
    const about = { at: now(), ...(isMirrorRead && { mc: stamp }), ...(buildTime > 0 && { mb: buildTime }) };
    const text = writes.size === 0 ? null : JSON.stringify(makeOutbox(writes, order(writes.keys()), about));
    isSaved = texts.set(place, text);
    if (isMirrorRead) mirror?.put(place, stamp, text);
  }

  return {
    pending: pending as ReadonlyMap<string, Pending>,
    /** Nothing that was restored may be sent before it is known to be the newest. */
    isReady: () => isMirrorRead,
    /** False where the browser refuses its storage: what waits goes with the page. */
    isSaved: () => isSaved,
    order: () => order(),
    /** Takes up what another tab of this phone has waiting: that one may be closed. False when there is nothing new. */
    takeFromOtherTabs(): boolean {
      const stored = isMirrorRead ? parseOutbox(texts.get(place)) : null;
      const before = pending.size;
      if (stored) restore(stored);
      return pending.size > before;
    },
    add(id: string, write: Pending) {
      pending.set(id, write);
      save();
    },
    /** False when none of them was waiting. */
    settle(...ids: string[]): boolean {
      const known = ids.filter((id) => pending.delete(id));
      for (const id of known) settled.add(id);
      if (known.length > 0) save();
      return known.length > 0;
    },
  };
}

function reportStale(record: OutboxRecord, where: 'localStorage' | 'mirror') {
  const count = writesOf(record).size;
  if (count === 0) return;
  const saved = new Date(record.at).toISOString();
  console.warn(
    `[judge] ${count} unsent write(s) saved ${saved} (${where}) are older than ${OUTBOX_LIFE_DAYS} days — not re-sent`,
  );
}
