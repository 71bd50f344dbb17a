import type { DeskContext } from './context/deskContext';
import type { DeskEvents } from './deskEvents';
import { stampOps } from './log/eventLog';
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

/** Starts an event over with the players it had. */
export function createRosterCopyActions(context: DeskContext, events: DeskEvents, notify: () => void) {
  const { cloud, device, account, newId } = context;
  let copiedFrom: CopiedFrom | null = null;

  async function copyRoster(preview: RosterCopyPreview, options: RosterCopyOptions): Promise<string> {
    const { cloudActive, userId } = account.getState();
    const hasCloud = cloudActive && preview.cloudState !== 'unavailable';
    const orgId = preview.sourceOrgId !== 'local' || !hasCloud ? preview.sourceOrgId : await account.ensureOrg();
    if (!orgId) throw new Error('No organization for this session, so the copy could not be saved to the cloud.');
    const usesCloud = hasCloud && orgId !== 'local';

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
    const copy = events.open({ base, ops, userId: usesCloud ? userId : null });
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
    const held = events.getHeld(sourceId)?.log;
    const record = held?.getRecord() ?? (await device.load(sourceId));
    if (held) held.setHeader({ ...held.getRecord().base, name });
    else if (record) await device.saveNow(sourceId, { ...record, base: { ...record.base, name } });
    events.changeIndex((index) => index.map((ref) => (ref.id === sourceId ? { id: sourceId, name } : ref)));
    if (!orgId) return;
    const header = { id: sourceId, name, config: record?.base.config ?? sourceConfig };
    await cloud.upsertTournament(orgId, header).catch((error: unknown) => {
      console.warn('[roster copy] could not rename the source event in the cloud:', error);
    });
  }

  /** Players who were registered on the source after the copy was made. */
  async function pullLateRegistrations(dryRun = false): Promise<number> {
    const event = events.getCurrent();
    if (!copiedFrom || event?.id !== copiedFrom.targetId) return 0;
    const { players } = await readRosterSource(context, copiedFrom.sourceId);
    const known = new Set(event.log.getEvent().players.map((player) => player.id));
    const late = players.filter((player) => !known.has(player.id));
    if (!dryRun) event.actor.appendMany(rosterCopyOps(late, copiedFrom.keepDrops));
    return late.length;
  }

  return {
    getCopiedFrom: () => copiedFrom,
    async previewRosterCopy(sourceId: string): Promise<RosterCopyPreview> {
      const whose = await events.whoseIs(sourceId);
      if (whose === 'others') throw new Error('This event belongs to another account.');
      const preview = await previewRosterCopy(context, sourceId);
      // A copy of what a guest made stays on this laptop, too.
      return whose === 'unclaimed' ? { ...preview, cloudState: 'unavailable' } : preview;
    },
    copyRoster,
    pullLateRegistrations,
  };
}
