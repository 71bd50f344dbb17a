import { ORG_LABELS, type Organization, type OrgPatch } from '../../backend/communities/organizations';
import type { EventConfig, EventState } from '../../engine/model/event';
import type { OpDraft } from '../../engine/ops/formats';
import type { Op } from '../../engine/ops/op';
import { checkNotChanged } from '../../shared/checkNotChanged';
import { createListeners } from '../../shared/createListeners';
import { freshEvent } from './actions/guardAction';
import { createCommunityEvents } from './communityEvents';
import { createDeskContext, type DeskWorld } from './context/deskContext';
import { createDeskEvents } from './deskEvents';
import { setBackupRecordSource } from './device/eventBackup';
import { eventSession } from './eventSession';
import { createRosterCopyActions } from './rosterCopyActions';

/** A browser's storage may leave its answer out for ever: the console opens without it. */
const START_PATIENCE_MS = 4000;

/** The one owner of the event that is open on this desk. Screens read its state and call its actions. */
export function createDeskStore(world: DeskWorld) {
  const context = createDeskContext(world);
  const { cloud, device, account } = context;
  const listeners = createListeners();
  let loaded = false;
  /** The events of this device did not come in time, or not at all. */
  let isUnread = false;
  let session: DeskSession | null = null;

  function notify() {
    session = null;
    listeners.notify();
  }

  const events = createDeskEvents(context, notify);
  const { getCurrent, close, openLocal, deleteLocal, openCloud } = events;
  const { getCopiedFrom, ...rosterCopies } = createRosterCopyActions(context, events, notify);

  /** Brings back an event that was deleted in the cloud; everything of it is sent again. */
  async function restoreDeleted(): Promise<boolean> {
    const event = getCurrent();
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
    const event = getCurrent();
    if (!event || !account.getState().cloudActive || event.log.isDeleted()) return null;
    await event.sync.sync();
    await cloud.publishEventSlug(event.id);
    return event.id;
  }

  const community = createCommunityEvents({ context, openCloud, create: events.create, getCurrent });

  /** The open event's organization, else the session's own: an administrator may have another event open, or none. */
  const findOrgId = () => getCurrent()?.getOrgId() ?? account.getState().orgId;

  /** Asks the backend for something of that organization; nothing without one. */
  function ofOrganization<T>(ask: (orgId: string) => Promise<T>, otherwise: T): Promise<T> {
    const orgId = findOrgId();
    return account.getState().cloudActive && orgId ? ask(orgId) : Promise.resolve(otherwise);
  }

  const operations = {
    retryRecordStats: () => getCurrent()?.banner.retryNow(),
    create: (name: string, config: EventConfig, ops?: OpDraft[]) => events.create(name, config, ops).id,
    reset: close,
    newEvent: close,
    openLocal,
    countUnsent: events.countUnsent,
    sendUnsent: events.sendUnsent,
    deleteLocal,
    restoreDeleted,
    ...community,
    searchOrg: (text: string) => ofOrganization((orgId) => cloud.searchOrgPlayers(orgId, text), []),
    searchAccounts: async (text: string) => (account.getState().cloudActive ? cloud.searchPlayerAccounts(text) : []),
    leaderboard: () => ofOrganization((orgId) => cloud.listOrgPointsTotals(orgId), []),
    getOrgSettings: () => ofOrganization((orgId) => cloud.fetchOrganization(orgId), null),
    /** `read`: what the form was filled from. */
    saveOrgSettings: async (patch: OrgPatch, read: Organization) => {
      await ofOrganization(async (orgId) => {
        checkNotChanged(patch, read, await cloud.fetchOrganization(orgId), ORG_LABELS);
        await cloud.updateOrganization(orgId, patch);
      }, undefined);
      await account.refresh(true);
    },
    requestVerification: () => account.requestVerification(),
    async sync() {
      await getCurrent()?.sync.sync();
    },
    syncNow: async (options?: { deep?: boolean }) => (await getCurrent()?.sync.syncNow(options)) ?? false,
    /** The open event as every desk knows it now, for a question that rests on it; null when they can't be reached. */
    freshEvent: async (options?: { force?: boolean }) => {
      const event = getCurrent();
      return event && freshEvent(event.actor, options?.force);
    },
    syncOutcome: async (since: number, waitMs: number) =>
      (await getCurrent()?.sync.syncOutcome(since, waitMs)) ?? ('fail' as const),
    lastSyncOkAt: () => getCurrent()?.sync.getLastOkAt() ?? 0,
    listCloud: () => cloud.listCloudTournaments(account.getState().orgId),
    openCloud,
    publish,
    ...rosterCopies,
    // For administrators; the server refuses everybody else.
    adminListOrgs: cloud.adminListOrgs,
    adminSetOrgVerified: cloud.adminSetOrgVerified,
    adminListAccounts: cloud.adminListAccounts,
    adminProvisionOrg: cloud.adminProvisionOrg,
    adminSetRole: cloud.adminSetRole,
  };

  /** What the console needs with and without an open event. */
  function readDesk() {
    const {
      cloudActive,
      orgId,
      orgChecked,
      isKnown,
      isAdmin,
      orgVerified,
      orgName,
      verificationRequested,
      accentColor,
    } = account.getState();
    const hasCloud = cloudActive && findOrgId() !== null && getCurrent()?.whose() !== 'unclaimed';
    return {
      ...operations,
      loaded: loaded && !events.isAsking(),
      isUnread,
      /** What this sign-in closed, because it belongs to another account. */
      closedEvent: events.getClosedName(),
      localEvents: events.getLocalEvents(),
      copiedFrom: getCopiedFrom(),
      syncEnabled: hasCloud,
      cloudEnabled: hasCloud,
      /** Whose console this is shows in a moment. */
      isAccountUnread: cloudActive && !orgChecked,
      playerMode: cloudActive && orgChecked && isKnown && !isAdmin && !orgVerified,
      orgVerified,
      orgId,
      orgName,
      accentColor,
      verificationRequested,
      isAdmin,
    };
  }

  type DeskPart = ReturnType<typeof readDesk>;
  type DeskSession = (DeskPart & ReturnType<typeof eventSession>) | (DeskPart & { tournament: null });

  function readSession(): DeskSession {
    const event = getCurrent();
    return event ? Object.assign(eventSession(context, event), readDesk()) : { ...readDesk(), tournament: null };
  }

  async function start() {
    function goOn(unread: boolean) {
      isUnread = unread;
      loaded = true;
      notify();
    }
    const patience = context.time.setTimer(() => goOn(true), START_PATIENCE_MS);
    try {
      await events.start();
      goOn(false);
    } catch (error) {
      // The desk still works; it only cannot remember.
      console.warn('[idb] the events of this device could not be read:', error);
      goOn(true);
    }
    context.time.clearTimer(patience);
  }

  setBackupRecordSource(
    () => getCurrent()?.log.getRecord() ?? null,
    () => context.deviceId,
  );
  account.subscribe(notify);

  return {
    start,
    getState: (): DeskSession => (session ??= readSession()),
    subscribe: listeners.subscribe,
    /** Ops that another tab of this device had stored. */
    takeForeignOps: (id: string, ops: Op[]) => void events.getHeld(id)?.log.merge(ops),
    /** Another tab of this device has stored something of an event. */
    async readAgain(id: string) {
      const record = events.getHeld(id) ? await device.load(id).catch(() => null) : null;
      if (record) events.getHeld(id)?.log.merge(record.ops);
    },
    flush: () => device.flush(),
  };
}

export type DeskStore = ReturnType<typeof createDeskStore>;
/** `tournament` is null while no event is open: then there is nothing of an event to ask or to change. */
export type DeskSession = ReturnType<DeskStore['getState']>;
export type TournamentSession = Extract<DeskSession, { tournament: EventState }>;
