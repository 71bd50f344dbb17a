import type { OrgPatch } from '../../backend/organizations';
import type { EventConfig } from '../../engine/model/event';
import type { OpDraft } from '../../engine/ops/formats';
import { mergeOpsById } from '../../engine/ops/opLists';
import { createCommunityEvents } from './communityEvents';
import type { DeskContext } from './deskContext';
import {
  isSoloDesk,
  isSoloRegistrar,
  matchGoneKindOf,
  notCountedOf,
  pendingStepBackOf,
  rankedOf,
  stepBackFixesOf,
  wasEverPaired,
} from './eventFacts';
import { setBackupRecordSource } from './eventBackup';
import { stampOps, type NewOp } from './eventLog';
import type { LocalEventRecord, LocalEventRef } from './eventRecord';
import { createOpenEvent, type OpenEvent } from './openEvent';
import {
  checkRosterCopyNumbers,
  copiedFormatOps,
  previewRosterCopy,
  readRosterSource,
  repointBoardPost,
  rosterCopyOps,
  type CopiedFrom,
  type RosterCopyOptions,
  type RosterCopyPreview,
} from './rosterCopy';
import { isKnockoutAdvanceable, knockoutChampionOf } from './soloKnockout';

/** Without an open event every action does nothing. */
const idle: unknown = new Proxy(() => undefined, { get: () => idle });

/** Computed when first asked for: a screen that shows no standings does not pay for them. */
function lazily<T>(compute: () => T): () => T {
  let known: { value: T } | null = null;
  return () => (known ??= { value: compute() }).value;
}

/** The one owner of the event that is open on this desk. Screens read its state and call its actions. */
export function createDeskStore(context: DeskContext) {
  const { cloud, device, account, newId } = context;
  const listeners = new Set<() => void>();
  /** Open here, or left with something of them still on its way. */
  const events = new Map<string, OpenEvent>();
  let current: OpenEvent | null = null;
  let localEvents: LocalEventRef[] = [];
  let copiedFrom: CopiedFrom | null = null;
  let loaded = false;
  let session: TournamentSession | null = null;

  function notify() {
    session = null;
    for (const listener of listeners) listener();
  }

  function changeIndex(change: (index: LocalEventRef[]) => LocalEventRef[]) {
    localEvents = change(localEvents);
    device.changeIndex(change);
  }

  function writeUnsent(settledId?: string) {
    const held = [...events.keys()];
    const done = [current?.id, settledId];
    device.changeUnsent((ids) => [...new Set([...ids, ...held])].filter((id) => !done.includes(id)));
  }

  /** An event that was left goes when all of it has arrived. */
  function letGo(event: OpenEvent) {
    if (event === current || events.get(event.id) !== event || !event.isSettled()) return;
    events.delete(event.id);
    event.dispose();
    writeUnsent(event.id);
    // An action that waited for the network may still add something.
    event.log.subscribe(() => sendInBackground(event.log.getRecord()));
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

  async function openLocal(id: string) {
    const record = events.get(id)?.log.getRecord() ?? (await device.load(id).catch(() => null));
    if (record) open(record);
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
    const event = await cloud.fetchCloudTournament(id);
    if (!event) return (await cloud.fetchTournamentDeletedAt(id).catch(() => null)) ? 'deleted' : 'missing';
    const local = events.get(id)?.log.getRecord() ?? (await device.load(id));
    const opened = open({ base: event.base, ops: mergeOpsById(local?.ops ?? [], event.ops), cursor: event.cursor })!;
    opened.log.setDeletedAt(null);
    return 'ok';
  }

  /** Brings back an event that was deleted in the cloud; everything of it is sent again. */
  async function restoreDeleted(): Promise<boolean> {
    const event = current;
    if (!event?.log.isDeleted() || !account.getState().cloudActive) return false;
    const answer = await cloud.undeleteTournament(event.id);
    const opened = answer === 'none' ? await openCloud(event.id) : null;
    if (opened === 'deleted') return false;
    // Even when another desk has restored it: that one may never have had what this one had sent.
    event.sendEverythingAgain({ withSlug: answer !== 'restored' && opened !== 'ok' });
    event.sync.syncSoon(true);
    return true;
  }

  async function publish(): Promise<string | null> {
    const event = current;
    if (!event || !account.getState().cloudActive || event.log.isDeleted()) return null;
    await event.sync.sync();
    await cloud.publishEventSlug(event.id);
    return event.id;
  }

  async function copyRoster(preview: RosterCopyPreview, options: RosterCopyOptions): Promise<string> {
    const { cloudActive } = account.getState();
    const orgId = preview.sourceOrgId !== 'local' || !cloudActive ? preview.sourceOrgId : await account.ensureOrg();
    if (!orgId) throw new Error('No organization for this session, so the copy could not be saved to the cloud.');
    const usesCloud = cloudActive && orgId !== 'local';

    const name = options.name.trim() || `${preview.sourceName} (restart)`;
    const { bracketOnly: _onlyInOps, ...config } = preview.config;
    const base = { id: newId(), orgId, name, config };
    const items = [...copiedFormatOps(preview, context.random), ...rosterCopyOps(preview.players, options.keepDrops)];
    const ops = stampOps(items, base.id, 0, context);
    checkRosterCopyNumbers(preview.players, base, ops);
    if (usesCloud) {
      await cloud.upsertTournament(orgId, base);
      if (options.repointBoard) await repointBoardPost(context, preview, base.id);
    }
    const copy = open({ base, ops })!;
    copy.publisher.request({ local: true });
    copy.sync.syncSoon(true);
    if (usesCloud && options.publishFeed) void cloud.publishEventSlug(base.id).catch(() => {});
    if (options.abandonSource) await abandon(preview, usesCloud ? orgId : null);
    copiedFrom = {
      sourceId: preview.sourceId,
      sourceName: preview.sourceName,
      targetId: base.id,
      keepDrops: options.keepDrops,
    };
    notify();
    return base.id;
  }

  /** The organizer's list tells the event that was started over from the one that counts. */
  async function abandon({ sourceId, sourceName, sourceConfig }: RosterCopyPreview, orgId: string | null) {
    const name = sourceName.startsWith('(ABANDONED)') ? sourceName : `(ABANDONED) ${sourceName}`;
    const held = events.get(sourceId)?.log;
    const record = held?.getRecord() ?? (await device.load(sourceId));
    if (held) held.setHeader({ ...held.getRecord().base, name });
    else if (record) await device.saveNow(sourceId, { ...record, base: { ...record.base, name } });
    changeIndex((index) => index.map((ref) => (ref.id === sourceId ? { id: sourceId, name } : ref)));
    if (!orgId) return;
    const header = { id: sourceId, name, config: record?.base.config ?? sourceConfig };
    await cloud.upsertTournament(orgId, header).catch((error: unknown) => {
      console.warn('[roster copy] could not rename the source event in the cloud:', error);
    });
  }

  /** Players who were registered on the source after the copy was made. */
  async function pullLateRegistrations(dryRun = false): Promise<number> {
    const event = current;
    if (!copiedFrom || event?.id !== copiedFrom.targetId) return 0;
    const { players } = await readRosterSource(context, copiedFrom.sourceId);
    const known = new Set(event.log.getEvent().players.map((player) => player.id));
    const late = players.filter((player) => !known.has(player.id));
    if (!dryRun) event.actor.appendMany(rosterCopyOps(late, copiedFrom.keepDrops));
    return late.length;
  }

  const community = createCommunityEvents({ context, openCloud, create, getCurrent: () => current });

  /** Asks the backend for something of the session's organization; nothing without one. */
  function ofOrganization<T>(ask: (orgId: string) => Promise<T>, otherwise: T): Promise<T> {
    const { cloudActive, orgId } = account.getState();
    return cloudActive && orgId ? ask(orgId) : Promise.resolve(otherwise);
  }

  const operations = {
    retryRecordStats: () => current?.banner.retryNow(),
    create: (name: string, config: EventConfig, ops?: OpDraft[]) => create(name, config, ops).id,
    reset: () => void open(null),
    newEvent: () => void open(null),
    openLocal,
    deleteLocal,
    restoreDeleted,
    ...community,
    searchOrg: (text: string) => ofOrganization((orgId) => cloud.searchOrgPlayers(orgId, text), []),
    searchAccounts: async (text: string) => (account.getState().cloudActive ? cloud.searchPlayerAccounts(text) : []),
    leaderboard: () => ofOrganization((orgId) => cloud.listOrgPointsTotals(orgId), []),
    getOrgSettings: () => ofOrganization((orgId) => cloud.fetchOrganization(orgId), null),
    saveOrgSettings: async (patch: OrgPatch) => {
      await ofOrganization((orgId) => cloud.updateOrganization(orgId, patch), undefined);
      await account.refresh(true);
    },
    requestVerification: () => account.requestVerification(),
    async sync() {
      await current?.sync.sync();
    },
    syncNow: async (options?: { deep?: boolean }) => (await current?.sync.syncNow(options)) ?? false,
    syncOutcome: async (since: number, waitMs: number) =>
      (await current?.sync.syncOutcome(since, waitMs)) ?? ('fail' as const),
    lastSyncOkAt: () => current?.sync.getLastOkAt() ?? 0,
    listCloud: () => cloud.listCloudTournaments(account.getState().orgId),
    openCloud,
    publish,
    previewRosterCopy: (sourceId: string) => previewRosterCopy(context, sourceId),
    copyRoster,
    pullLateRegistrations,
  };

  function readSession() {
    const event = current;
    const { cloudActive, orgId, orgChecked, isAdmin, orgVerified, orgName, verificationRequested, accentColor } =
      account.getState();
    const fold = event?.log.getFold() ?? null;
    const tournament = fold?.tournament ?? null;
    const ops = event?.log.getRecord().ops ?? [];
    const { deviceId } = context;
    const ranked = lazily(() => (tournament ? rankedOf(tournament) : []));
    const notCounted = lazily(() => (fold ? notCountedOf(fold, ops) : []));
    const stepBackFixes = lazily(() => (fold ? stepBackFixesOf(fold, ops, deviceId) : []));
    const soloDesk = lazily(() => isSoloDesk(ops, deviceId));
    const soloRegistrar = lazily(() => isSoloRegistrar(ops, deviceId));
    const knockoutChampion = lazily(() => tournament && knockoutChampionOf(tournament));
    const knockoutAdvanceable = lazily(() => tournament !== null && isKnockoutAdvanceable(tournament));
    const actions = event?.actions ?? (idle as OpenEvent['actions']);
    const post = event?.post ?? (idle as OpenEvent['post']);

    return {
      ...operations,
      loaded,
      localEvents,
      copiedFrom,

      // The folded event
      tournament,
      get ranked() {
        return ranked();
      },
      audit: fold?.audit ?? [],
      championId: fold?.championId ?? null,
      completed: Boolean(fold?.championId),
      ledger: fold?.ledger ?? [],
      broadcast: fold?.broadcast ?? null,
      steppedBack: fold?.steppedBack ?? null,
      lastStepBack: fold?.stepBacks?.at(-1) ?? null,
      pendingStepBack: fold && pendingStepBackOf(fold, deviceId),
      get stepBackFixes() {
        return stepBackFixes();
      },
      get notCounted() {
        return notCounted();
      },
      /** This build cannot read every op of the event. */
      staleBundle: (fold?.unknownOps ?? 0) > 0,
      get soloDesk() {
        return soloDesk();
      },
      get soloRegistrar() {
        return soloRegistrar();
      },
      tip: event?.log.getTip() ?? 0,
      matchEverPaired: (matchId: string) => current !== null && wasEverPaired(current.log.getRecord().ops, matchId),
      matchGoneKind: (matchId: string) =>
        current && matchGoneKindOf(current.log.getFold(), current.log.getRecord().ops, matchId),
      boardWriter: (matchId: string, board: number) =>
        current?.log.getFold().boardWriters?.[matchId]?.[String(board)] ?? null,
      boardNoteStamps: () => current?.log.getFold().noteStamps ?? {},
      confirmFinals: (matchId: string) => current?.log.getFold().confirmFinals?.[matchId],
      get knockoutChampion() {
        return knockoutChampion();
      },
      get knockoutAdvanceable() {
        return knockoutAdvanceable();
      },

      // The cloud
      statsWriteFailed: event?.banner.getText() ?? null,
      deletedInCloud: event?.log.getRecord().deletedAt ?? null,
      syncTroubleSince: event?.sync.getTroubleSince() ?? null,
      syncEnabled: cloudActive && orgId !== null,
      cloudEnabled: cloudActive && orgId !== null,
      playerMode: cloudActive && orgChecked && !isAdmin && !orgVerified,
      orgVerified,
      orgId,
      orgName,
      accentColor,
      verificationRequested,
      isAdmin,

      // The board post
      boardPost: event?.post.getPost() ?? null,
      goLive: post.goLive,
      listExpected: post.listExpected,
      checkinExpected: post.checkinExpected,
      preregStatus: post.preregStatus,
      setPreregLock: post.setPreregLock,
      eventTeams: post.eventTeams,

      // Changes of the open event
      registerPlayer: actions.registerPlayer,
      registerPlayers: actions.registerPlayers,
      renamePlayer: actions.renamePlayer,
      setPlayerDecks: actions.setPlayerDecks,
      dropPlayer: actions.dropPlayer,
      undropPlayer: actions.undropPlayer,
      confirmRound1Decks: actions.confirmRound1Decks,
      updateConfig: actions.updateConfig,
      setPhases: actions.setPhases,
      shuffle: actions.shuffle,
      pairRound: actions.pairRound,
      unpairRound1: actions.unpairRound1,
      stepBackRound: actions.stepBackRound,
      scoreDelta: actions.scoreDelta,
      judgeTeamNote: actions.judgeTeamNote,
      deskDelta: actions.deskDelta,
      enterFinish: actions.enterFinish,
      enterResult: actions.enterResult,
      assignTable: actions.assignTable,
      closeRound: actions.closeRound,
      startTopCut: actions.startTopCut,
      advanceKnockout: actions.advanceKnockout,
      setBroadcast: actions.setBroadcast,
      crownChampion: actions.crownChampion,
      team: actions.team,
      bracket: actions.bracket,
      soloPhases: actions.soloPhases,
    };
  }

  type TournamentSession = ReturnType<typeof readSession>;

  async function start() {
    try {
      const { index, activeId, unsent } = await device.readStart();
      localEvents = index;
      const active = activeId ? await device.load(activeId) : null;
      if (active) open(active);
      for (const id of unsent) {
        const record = id === current?.id ? null : await device.load(id);
        if (record) sendInBackground(record);
      }
    } catch (error) {
      // The desk still works; it only cannot remember.
      console.warn('[idb] the events of this device could not be read:', error);
    }
    loaded = true;
    notify();
  }

  setBackupRecordSource(
    () => current?.log.getRecord() ?? null,
    () => context.deviceId,
  );
  account.subscribe(notify);

  return {
    start,
    getState: (): TournamentSession => (session ??= readSession()),
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    /** Ops that another tab of this device had stored. */
    takeForeignOps: (id: string, ops: Parameters<OpenEvent['log']['merge']>[0]) => void events.get(id)?.log.merge(ops),
    /** Another tab of this device has stored something of an event. */
    async readAgain(id: string) {
      const record = events.has(id) ? await device.load(id).catch(() => null) : null;
      if (record) events.get(id)?.log.merge(record.ops);
    },
    flush: () => device.flush(),
  };
}

export type DeskStore = ReturnType<typeof createDeskStore>;
export type TournamentSession = ReturnType<DeskStore['getState']>;
