import type { EventConfig } from '../../engine/model/event';
import type { OpDraft } from '../../engine/ops/formats';
import { mergeOpsById } from '../../engine/ops/opLists';
import type { DeskContext } from './context/deskContext';
import { stampOps, type NewOp } from './log/eventLog';
import type { LocalEventRecord, LocalEventRef } from './device/eventRecord';
import { createOpenEvent, type OpenEvent } from './openEvent';

/** What this tab has open, empty for nothing: another tab of the laptop may run another event. */
const TAB_EVENT_KEY = 'kvt_tab_event';

/** The events of this device: the open one, those that were left with something still on its way, and the stored rest. */
export function createDeskEvents(context: DeskContext, notify: () => void) {
  const { cloud, device, tab, newId } = context;
  /** Open here, or left with something of them still on its way. */
  const events = new Map<string, OpenEvent>();
  let current: OpenEvent | null = null;
  let localEvents: LocalEventRef[] = [];
  /** Counts what was asked to be open: a late answer opens nothing once something else is. */
  let wish = 0;

  function changeIndex(change: (index: LocalEventRef[]) => LocalEventRef[]) {
    localEvents = change(localEvents);
    device.changeIndex(change);
  }

  /** The open event is among them: after a restart another one may be open, that of another tab for example. */
  function writeUnsent(settledId?: string) {
    const held = [...events.keys()];
    device.changeUnsent((ids) => [...new Set([...ids, ...held])].filter((id) => id !== settledId));
  }

  /** An event that was left goes when all of it has arrived. */
  function letGo(event: OpenEvent) {
    if (event === current || events.get(event.id) !== event || !event.isSettled()) return;
    events.delete(event.id);
    event.dispose();
    writeUnsent(event.id);
    // An action that waited for the network may still add something, unless the event was forgotten here meanwhile.
    event.log.subscribe(() => {
      if (localEvents.some((ref) => ref.id === event.id)) sendInBackground(event.log.getRecord());
    });
  }

  function sendInBackground(record: LocalEventRecord) {
    const event = hold(record);
    device.save(event.id, event.log.getRecord());
    if (event === current) return;
    event.publisher.request({ local: true });
    event.sync.setOpen(false);
    void event.sync.sync();
    writeUnsent();
  }

  function hold(record: LocalEventRecord): OpenEvent {
    const known = events.get(record.base.id);
    if (known) {
      known.log.merge(record.ops, Math.max(record.cursor ?? 0, known.log.getRecord().cursor ?? 0));
      return known;
    }
    const event = createOpenEvent(record, context);
    events.set(event.id, event);
    event.subscribe(() => {
      if (event === current) notify();
      else letGo(event);
    });
    return event;
  }

  function open(record: LocalEventRecord | null): OpenEvent | null {
    wish += 1;
    const left = current;
    current = record && hold(record);
    if (left && left !== current) {
      left.sync.setOpen(false);
      void left.sync.sync();
      letGo(left);
    }
    if (current) {
      const { id, name } = current.log.getRecord().base;
      device.save(id, current.log.getRecord());
      changeIndex((index) => [{ id, name }, ...index.filter((ref) => ref.id !== id)]);
      current.sync.setOpen(true);
      void current.post.refresh();
    }
    device.clearFailureExcept(current?.id ?? null);
    device.writeActiveId(current?.id ?? null);
    tab.set(TAB_EVENT_KEY, current?.id ?? '');
    writeUnsent();
    notify();
    return current;
  }

  /** Every event says its whole configuration in its log: the header may differ between laptops. */
  function create(name: string, config: EventConfig, ops: OpDraft[] = []): OpenEvent {
    const { bracketOnly: _onlyInOps, ...plain } = config;
    const base = { id: newId(), orgId: 'local', name, config: plain };
    const items: NewOp[] = [{ type: 'UPDATE_CONFIG', payload: { config } }, ...(ops as NewOp[])];
    const event = open({ base, ops: stampOps(items, base.id, 0, context) })!;
    event.sync.syncSoon(true);
    return event;
  }

  /** False when this device's copy can't be read. */
  async function openLocal(id: string): Promise<boolean> {
    const mine = ++wish;
    const record = events.get(id)?.log.getRecord() ?? (await device.load(id).catch(() => null));
    if (record && mine === wish) open(record);
    return record !== null;
  }

  /** How many changes of an event are on this laptop only, once what could be sent has gone out. */
  async function countUnsent(id: string): Promise<number> {
    const held = events.get(id);
    if (!held) {
      // What was left with something on its way would still be held; an event without a cloud is here alone.
      const record = await device.load(id).catch(() => null);
      return record?.base.orgId === 'local' ? record.ops.length : 0;
    }
    await held.sync.syncNow();
    return held.sync.countUnsent();
  }

  /** Sends what only this laptop has, for a while; then names the events of which something is still here. */
  async function sendUnsent(patienceMs: number): Promise<string[]> {
    const { time } = context;
    const deadline = time.now() + patienceMs;
    const unsettled = () => [...events.values()].filter((event) => !event.isSettled());
    for (const event of unsettled()) void event.sync.syncNow();
    while (unsettled().length > 0 && time.now() < deadline) {
      await new Promise<void>((resolve) => time.setTimer(resolve, 100));
    }
    return unsettled().map((event) => event.log.getEvent().name);
  }

  async function deleteLocal(id: string) {
    if (current?.id === id) open(null);
    events.get(id)?.dispose();
    events.delete(id);
    writeUnsent(id);
    changeIndex((index) => index.filter((ref) => ref.id !== id));
    notify();
    await device.remove(id);
  }

  async function openCloud(id: string): Promise<'ok' | 'deleted' | 'missing'> {
    const mine = ++wish;
    const event = await cloud.fetchCloudTournament(id);
    if (!event) return (await cloud.fetchTournamentDeletedAt(id).catch(() => null)) ? 'deleted' : 'missing';
    const local = events.get(id)?.log.getRecord() ?? (await device.load(id));
    if (mine !== wish) return 'ok';
    const opened = open({ base: event.base, ops: mergeOpsById(local?.ops ?? [], event.ops), cursor: event.cursor })!;
    opened.log.setDeletedAt(null);
    return 'ok';
  }

  /** Opens what was open when the page was left, in a new tab what was opened last, and sends what other events still had to send. */
  async function start() {
    const { index, activeId, unsent } = await device.readStart();
    // The console may have gone on without an answer.
    localEvents = [...localEvents, ...index.filter(({ id }) => !localEvents.some((ref) => ref.id === id))];
    notify();
    const lastId = tab.get(TAB_EVENT_KEY) ?? activeId;
    const active = lastId ? await device.load(lastId) : null;
    if (active && wish === 0) open(active);
    for (const id of unsent) {
      const record = id === current?.id ? null : await device.load(id);
      if (record) sendInBackground(record);
    }
  }

  return {
    getCurrent: () => current,
    getLocalEvents: () => localEvents,
    getHeld: (id: string) => events.get(id) ?? null,
    changeIndex,
    open,
    create,
    openLocal,
    countUnsent,
    sendUnsent,
    deleteLocal,
    openCloud,
    start,
  };
}

export type DeskEvents = ReturnType<typeof createDeskEvents>;
