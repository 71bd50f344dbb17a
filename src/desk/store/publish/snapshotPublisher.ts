import type { Organization } from '../../../backend/communities/organizations';
import type { ResolvedHandle } from '../../../backend/players/playerAccounts';
import { buildLiveSnapshot } from '../../../engine/feed/buildLiveSnapshot';
import { buildLiveBoards } from '../../../engine/feed/liveBoards';
import { teamMemberHandles } from '../../../engine/feed/teamMemberHandles';
import type { EventState } from '../../../engine/model/event';
import { isTeamEvent } from '../../../engine/model/findInEvent';
import { canonHandle } from '../../../shared/canonHandle';
import { createMergeDebouncer } from '../../../shared/createMergeDebouncer';
import { createPublishPacer, PUBLISH_MIN_GAP_MS, PULL_FRESHNESS_MS } from '../../../shared/createPublishPacer';
import { brandOf } from '../context/deskAccount';
import type { DeskContext } from '../context/deskContext';
import type { EventLog } from '../log/eventLog';
import type { EventOwner } from '../log/eventOwner';
import type { EventSync } from '../log/eventSync';
import { caliberForTeams, warmLadderRanks } from './ladderRanks';

export const MEDIA_REFRESH_MS = 600_000;
export const MEDIA_RETRY_GAP_MS = 60_000;

type Media = Map<string, ResolvedHandle>;

type PublisherParts = { log: EventLog; owner: EventOwner; sync: () => EventSync; context: DeskContext };

/** Keeps the event's public live document current: at most one write every two seconds, and none that changes nothing. */
export function createSnapshotPublisher({ log, owner, sync, context }: PublisherParts) {
  const { time, cloud, account, judges, liveNow } = context;
  const eventId = log.getRecord().base.id;
  const isTeam = () => isTeamEvent(log.getEvent());

  /** Something besides the log changed and waits for a publish from a current view. */
  let publishWanted = false;
  let isForced = false;
  let localSincePull = false;
  let lastPointsSync = -Infinity;
  let published: unknown[] | null = null;
  let unpublished = false;
  let writing: Promise<void> | null = null;
  let otherOrg: Organization | null = null;
  let media: { key: string; at: number; found: Media } | null = null;
  let mediaAttempt = { key: '', at: -Infinity };

  const pacer = createPublishPacer({
    ...time,
    publish: () => {
      publishWanted = false;
      writing = publish()
        .catch((error: unknown) => {
          console.warn('[snapshot] write failed — the live feed will fall back to folding the op-log:', error);
        })
        .finally(() => (writing = null));
    },
    lastPullAt: () => sync().getLastPullAt(),
    minGapMs: () => {
      if (!isTeam() || !judges.isServingJudges()) return PUBLISH_MIN_GAP_MS;
      const hub = judges.getHubStatus();
      const others = hub ? hub.otherServingHubs || Number(hub.otherServing) : 0;
      return PUBLISH_MIN_GAP_MS * (1 + Math.max(0, others));
    },
    onStale: () => {
      if (!publishWanted) return;
      publishWanted = false;
      syncForFreshView();
    },
  });

  const liveMerge = createMergeDebouncer(() => {
    isForced = true;
    publishWanted = true;
    request();
  }, time);

  function syncForFreshView() {
    if (time.now() - lastPointsSync < PULL_FRESHNESS_MS) return;
    lastPointsSync = time.now();
    sync().syncSoon(false);
  }

  function request({ local = false, pulled = false, now = false } = {}) {
    if (local) localSincePull = unpublished = true;
    if (!owner.isCloudActive()) return;
    if (local) return pacer.request({ local: true });
    const ownChange = pulled && localSincePull;
    if (pulled) localSincePull = false;
    const hub = judges.getHubStatus();
    // The desk that serves the judges knows the live boards: it publishes for the others.
    if (!ownChange && isTeam() && !judges.isServingJudges() && hub?.otherServing && !hub.meServing) {
      return warmLadderRanks(log.getEvent());
    }
    pacer.request(now ? { delayMs: 0 } : {});
  }

  const unsubscribe = liveNow.subscribeLiveNow((kind) => {
    if (!isTeam()) return;
    publishWanted = true;
    request();
    if (time.now() - sync().getLastPullAt() < PULL_FRESHNESS_MS) return;
    if (kind === 'points') syncForFreshView();
    else sync().syncSoon(false);
  });

  /** The players' pictures and colours as their accounts have them now. */
  function currentMedia(event: EventState): Media {
    const own = event.players.flatMap((player) => (player.accountHandle ? [canonHandle(player.accountHandle)] : []));
    const handles = [...new Set([...own, ...teamMemberHandles(event)])].sort();
    const key = `${eventId}|${handles.join(',')}`;
    const known = media?.key === key ? media : null;
    const isOld = !known || time.now() - known.at >= MEDIA_REFRESH_MS;
    const mayAsk = mediaAttempt.key !== key || time.now() - mediaAttempt.at >= MEDIA_RETRY_GAP_MS;
    if (handles.length > 0 && isOld && mayAsk) {
      mediaAttempt = { key, at: time.now() };
      void fetchMedia(handles).then((found) => {
        if (!found) return;
        media = { key, at: time.now(), found };
        request();
      });
    }
    return known?.found ?? new Map();
  }

  async function fetchMedia(handles: string[]): Promise<Media | null> {
    const resolved = await cloud.resolveHandles(handles);
    if (resolved) return resolved;
    const accounts = await cloud.resolvePlayerAccounts(handles).catch(() => null);
    if (!accounts) return null;
    return new Map(
      accounts.flatMap(({ input, handle, avatarUrl, auraColor }) =>
        handle ? [[canonHandle(input), { handle, avatarUrl, auraColor }] as const] : [],
      ),
    );
  }

  function withMedia(event: EventState, found: Media) {
    const changes: unknown[] = [];
    const players = event.players.map((player) => {
      const current = player.accountHandle ? found.get(canonHandle(player.accountHandle)) : undefined;
      const avatarUrl = current?.avatarUrl || undefined;
      const auraColor = current?.auraColor || undefined;
      if (!current || (avatarUrl === player.avatarUrl && auraColor === player.auraColor)) return player;
      changes.push([player.id, avatarUrl, auraColor]);
      const { avatarUrl: _avatar, auraColor: _aura, ...rest } = player;
      return { ...rest, ...(avatarUrl && { avatarUrl }), ...(auraColor && { auraColor }) };
    });
    return { event: changes.length > 0 ? { ...event, players } : event, changes };
  }

  function teamExtras(event: EventState, found: Media) {
    if (!isTeamEvent(event)) return { live: null, caliber: null };
    const { broadcast, championId } = log.getFold();
    const boards = [liveNow.getLiveBoardClaims(eventId), liveNow.getLiveBoardPoints(eventId)] as const;
    return {
      live: buildLiveBoards(event, boards[0], { broadcast, championId }, boards[1]),
      caliber: caliberForTeams(
        event,
        () => request(),
        (handle) => found.get(handle)?.handle,
      ),
    };
  }

  /** Whose event it is: an administrator, or the staff of two communities, may have it open under another name. */
  async function shownOrg() {
    const { orgId, orgName, orgVerified, brand } = account.getState();
    const ownerId = owner.getOrgId();
    if (!ownerId || ownerId === orgId) return orgName ? { name: orgName, verified: orgVerified, ...brand } : null;
    otherOrg ??= await cloud.fetchOrganization(ownerId);
    return otherOrg && { name: otherOrg.name, verified: otherOrg.verified, ...brandOf(otherOrg) };
  }

  async function publish() {
    const org = await shownOrg();
    const fold = log.getFold();
    if (log.isDeleted()) return;
    const found = currentMedia(fold.tournament);
    if (fold.unknownOps > 0) {
      // Whoever wrote them publishes.
      unpublished = false;
      const count = `${fold.unknownOps} op(s)`;
      console.warn(`[snapshot] publish suppressed — ${count} this bundle can't fold (reload the console)`);
      return;
    }
    const { event, changes } = withMedia(fold.tournament, found);
    const { live, caliber } = teamExtras(event, found);
    const signature = [fold, JSON.stringify([org, changes, live, caliber])];
    const mustWrite = isForced && live !== null;
    isForced = false;
    if (!mustWrite && published?.every((part, index) => part === signature[index])) {
      unpublished = false;
      return;
    }
    const options = {
      slug: eventId,
      championId: fold.championId,
      broadcast: fold.broadcast,
      awards: true,
      updatedAt: new Date(context.clock()).toISOString(),
    };
    const snapshot = buildLiveSnapshot(event, { ...options, live, caliber, org });
    await cloud.saveEventSnapshot(eventId, { pv: 3, pvAt: context.clock(), ...snapshot });
    published = signature;
    unpublished = log.getFold() !== fold;
  }

  return {
    request,
    /** The last change of this desk has not reached the public document yet. */
    isBehind: () => unpublished || writing !== null,
    /** The event was deleted and is there again, without its public document. */
    publishAgain() {
      published = null;
      request({ local: true });
    },
    /** A pass brought ops: the boards that judges report may belong to matches that have moved on. */
    afterMerge(broughtNew: boolean) {
      if (broughtNew && isTeam() && judges.isServingJudges() && liveNow.isLiveNowOn(eventId)) liveMerge.merged();
    },
    stop() {
      pacer.cancel();
      liveMerge.cancel();
      unsubscribe();
    },
  };
}

export type SnapshotPublisher = ReturnType<typeof createSnapshotPublisher>;
