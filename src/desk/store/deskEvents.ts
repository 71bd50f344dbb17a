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
  const { account, cloud, device, tab, newId } = context;
  /** Open here, or left with something of them still on its way. */
  const events = new Map<string, OpenEvent>();
  let current: OpenEvent | null = null;
  let localEvents: LocalEventRef[] = [];
  /** Counts what was asked to be open: a late answer opens nothing once something else is. */
  let wish = 0;
  /** Somebody has signed in, and whether they may have what is open here is being asked. */
  let isAsking = false;
  /** The name of the event that this sign-in closed. */
  let closedName: string | null = null;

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

  function leave(event: OpenEvent) {
    event.sync.setOpen(false);
    void event.sync.sync();
    letGo(event);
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
    if (known?.log.getRecord() === record) return known;
    if (known) {
      if (record.userId) known.log.setUser(record.userId);
      known.log.merge(record.ops, Math.max(record.cursor ?? 0, known.log.getRecord().cursor ?? 0));
      return known;
    }
    const event = createOpenEvent(record, context);
    events.set(event.id, event);
    event.subscribe(() => {
      if (event !== current) letGo(event);
      else if (event.whose() === 'others') setAside(event);
      else notify();
    });
    return event;
  }

  function open(record: LocalEventRecord): OpenEvent {
    const event = hold(record);
    show(event);
    return event;
  }

  /** Null closes what is open. */
  function show(event: OpenEvent | null) {
    wish += 1;
    const left = current;
    current = event;
    if (left && left !== current) leave(left);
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
  }

  /** Another account's event stays on this laptop, with what was not sent, until somebody signs in who may have it. */
  function setAside(event: OpenEvent) {
    const { id, name } = event.log.getRecord().base;
    // Until then nobody can find out what was sent.
    event.publisher.request({ local: true });
    show(null);
    changeIndex((index) => index.map((ref) => (ref.id === id ? { ...ref, isAside: true } : ref)));
    closedName = name;
    notify();
  }

  /** Whoever signs in finds the event open that is theirs, or none. Nobody sees it before that is known. */
  async function welcome() {
    const { userId, cloudActive } = account.getState();
    const isStillHere = () => account.getState().userId === userId;
    const waiting = localEvents.filter((ref) => ref.isAside);
    closedName = null;
    isAsking = cloudActive && (current ? ['others', 'unknown'].includes(current.whose()) : waiting.length > 0);
    if (!isAsking) return;
    const left = current;
    await left?.askWhose();
    if (left && left === current && left.whose() === 'others') setAside(left);
    // All at once: on a bad connection nobody waits for each event of others in turn.
    const found = current ? [] : await Promise.all(waiting.map(({ id }) => findLocal(id)));
    for (const event of found) {
      if (event?.whose() === 'own' && !current && isStillHere()) open(event.log.getRecord());
      else if (event && event !== current) leave(event);
    }
    if (!isStillHere()) return;
    isAsking = false;
    notify();
  }

  /** Every event says its whole configuration in its log: the header may differ between laptops. */
  function create(name: string, config: EventConfig, ops: OpDraft[] = []): OpenEvent {
    const { bracketOnly: _onlyInOps, ...plain } = config;
    const base = { id: newId(), orgId: 'local', name, config: plain };
    const items: NewOp[] = [{ type: 'UPDATE_CONFIG', payload: { config } }, ...(ops as NewOp[])];
    const { userId } = account.getState();
    const event = open({ base, ops: stampOps(items, base.id, 0, context), userId });
    event.sync.syncSoon(true);
    return event;
  }

  /** An event of this device, once it is known whose it is; null when its copy can't be read. */
  async function findLocal(id: string): Promise<OpenEvent | null> {
    const record = events.get(id)?.log.getRecord() ?? (await device.load(id).catch(() => null));
    if (!record) return null;
    const event = hold(record);
    if (event.whose() !== 'own') await event.askWhose();
    return event;
  }

  async function openLocal(id: string): Promise<'ok' | 'unreadable' | 'others'> {
    const mine = ++wish;
    const event = await findLocal(id);
    if (!event) return 'unreadable';
    const isOthers = event.whose() === 'others';
    if (mine === wish && !isOthers) open(event.log.getRecord());
    else if (event !== current) leave(event);
    return isOthers ? 'others' : 'ok';
  }

  async function whoseIs(id: string) {
    const event = await findLocal(id);
    if (event && event !== current) leave(event);
    return event?.whose() ?? null;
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
    // What others left here goes out under their account, also while the backend has yet to say whose it is.
    const isDue = (event: OpenEvent) => (event === current || event.whose() === 'own') && !event.isSettled();
    const unsettled = () => [...events.values()].filter(isDue);
    for (const event of unsettled()) void event.sync.syncNow();
    while (unsettled().length > 0 && time.now() < deadline) {
      await new Promise<void>((resolve) => time.setTimer(resolve, 100));
    }
    return unsettled().map((event) => event.log.getEvent().name);
  }

  async function deleteLocal(id: string) {
    if (current?.id === id) show(null);
    events.get(id)?.dispose();
    events.delete(id);
    writeUnsent(id);
    changeIndex((index) => index.filter((ref) => ref.id !== id));
    notify();
    await device.remove(id);
  }

  async function openCloud(id: string): Promise<'ok' | 'deleted' | 'missing'> {
    const mine = ++wish;
    // What the desk asks of the backend for an event, it asks as an organization.
    await account.ensureOrg();
    const event = await cloud.fetchCloudTournament(id);
    if (!event) return (await cloud.fetchTournamentDeletedAt(id).catch(() => null)) ? 'deleted' : 'missing';
    const local = events.get(id)?.log.getRecord() ?? (await device.load(id));
    if (mine !== wish) return 'ok';
    const ops = mergeOpsById(local?.ops ?? [], event.ops);
    const { userId } = account.getState();
    const opened = open({ base: event.base, ops, cursor: event.cursor, userId });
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
    void welcome();
  }

  let { userId } = account.getState();
  account.subscribe(() => {
    if (account.getState().userId === userId) return;
    ({ userId } = account.getState());
    void welcome();
  });

  return {
    getCurrent: () => current,
    getLocalEvents: () => localEvents,
    isAsking: () => isAsking,
    getClosedName: () => closedName,
    whoseIs,
    getHeld: (id: string) => events.get(id) ?? null,
    changeIndex,
    open,
    close: () => show(null),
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
