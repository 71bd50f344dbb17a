/*
 * Keeps in memory, for each event, a switch, the claimed boards and the latest points, and tells
 * listeners which kind of thing changed. Claims and points are taken in and given out only while
 * the switch is on; turning it off drops both. Board changes are told at once, whereas points pass
 * through a throttle of their own for each event. Listeners get only the kind, so they must read
 * the current state themselves.
 */
import type { LiveBoardClaim, LiveBoardPoints } from '../../../engine/feed/liveBoards';
import type { PageTexts } from '../../../platform/pageStorage';
import { createListeners } from '../../../shared/createListeners';
import type { TimerHandle, Timers } from '../../../shared/timers';

export const LIVE_POINTS_NOTIFY_GAP_MS = 2000;

export type LiveNowKind = 'board' | 'points';
type StoredPoints = { points: LiveBoardPoints; judgeId: string; at: number };

const switchKey = (eventId: string) => `kvt_live_now:${eventId}`;
/**
 * Text for comparing two scores: the array fixes the order of the fields, and an undefined lf or
 * ls counts the same as null.
 */
const pointsText = ({ n, a, b, pa, pb, lf, ls }: LiveBoardPoints) => JSON.stringify([n, a, b, pa, pb, lf, ls]);

type Parts = { time: Timers; random: () => number; local: PageTexts };

/**
 * Which board of a team match is being played now, and how it stands. It only decorates the public feed: nothing of
 * it becomes an op, and a reload forgets it. The switch alone is stored on the device.
 */
export function createLiveNow({ time, random, local }: Parts) {
  const switches = new Map<string, boolean>();
  // How often the switch went from off to on in this page; added to versionBase it gives the
  // version.
  const switchedOn = new Map<string, number>();
  const claims = new Map<string, Map<string, LiveBoardClaim>>();
  const points = new Map<string, Map<string, StoredPoints>>();
  const pointsNotices = new Map<string, { last: number; timer: TimerHandle | null }>();
  const { notify, subscribe } = createListeners<[LiveNowKind]>();
  // Another page of this device counts from another base, so that no version is ever met twice.
  const versionBase = 1 + Math.floor(random() * 1_073_741_822);

  function isLiveNowOn(eventId: string | null): boolean {
    if (!eventId) return false;
    let isOn = switches.get(eventId);
    if (isOn === undefined) {
      // On is the default: only a stored '0' means off. The answer is kept in switches, so storage
      // is read once for each event.
      isOn = local.get(switchKey(eventId)) !== '0';
      switches.set(eventId, isOn);
    }
    return isOn;
  }

  function setLiveNowOn(eventId: string, isOn: boolean) {
    // Must run before the new state is set, because it compares with the old one. Switching on
    // what is already on leaves the version as it was.
    if (isOn && !isLiveNowOn(eventId)) switchedOn.set(eventId, (switchedOn.get(eventId) ?? 0) + 1);
    switches.set(eventId, isOn);
    local.set(switchKey(eventId), isOn ? null : '0');
    if (!isOn) {
      claims.delete(eventId);
      clearLiveBoardPoints(eventId);
    }
    notify('board');
  }

  /** 0 while off; a new number each time the switch goes on. */
  function liveNowVersion(eventId: string | null): number {
    return eventId && isLiveNowOn(eventId) ? versionBase + (switchedOn.get(eventId) ?? 0) : 0;
  }

  function setLiveBoardClaim(eventId: string, matchId: string, claim: LiveBoardClaim | null) {
    if (!isLiveNowOn(eventId)) return;
    const ofEvent = claims.get(eventId) ?? new Map<string, LiveBoardClaim>();
    const known = ofEvent.get(matchId);
    if (!claim) {
      if (ofEvent.delete(matchId)) notify('board');
      return;
    }
    // A repeated claim is told to nobody, so listeners do not work for nothing.
    if (known && known.n === claim.n && known.a === claim.a && known.b === claim.b) return;
    claims.set(eventId, ofEvent.set(matchId, { n: claim.n, a: claim.a, b: claim.b }));
    notify('board');
  }

  function getLiveBoardClaim(eventId: string, matchId: string): LiveBoardClaim | null {
    return (isLiveNowOn(eventId) && claims.get(eventId)?.get(matchId)) || null;
  }

  function getLiveBoardClaims(eventId: string): Record<string, LiveBoardClaim> | null {
    const ofEvent = isLiveNowOn(eventId) ? claims.get(eventId) : undefined;
    return ofEvent?.size ? Object.fromEntries(ofEvent) : null;
  }

  /** False for a repeat or an older message of the same judge. */
  function putLiveBoardPoints(
    eventId: string,
    matchId: string,
    next: LiveBoardPoints,
    judgeId: string,
    at: number,
  ): boolean {
    if (!isLiveNowOn(eventId) || !Number.isFinite(at)) return false;
    const ofEvent = points.get(eventId) ?? new Map<string, StoredPoints>();
    const known = ofEvent.get(matchId);
    // Times are compared only within one judge, as phones' clocks differ: after rosa at 6, rosa at
    // 6 is refused but tobin at 1 is taken. Only the last writer's time is kept.
    if (known?.judgeId === judgeId && known.at >= at) return false;
    points.set(eventId, ofEvent.set(matchId, { points: { ...next }, judgeId, at }));
    // A newer message with the same score still moves the stored time forward, but causes no
    // notice.
    if (!known || pointsText(known.points) !== pointsText(next)) announcePoints(eventId);
    return true;
  }

  function getLiveBoardPoints(eventId: string): Record<string, LiveBoardPoints> | null {
    const ofEvent = isLiveNowOn(eventId) ? points.get(eventId) : undefined;
    return ofEvent?.size ? Object.fromEntries([...ofEvent].map(([id, stored]) => [id, stored.points])) : null;
  }

  // Drops the points for which keep returns false. Entries are only ever removed here, so a
  // changed size is enough to show that something went; an unknown event compares undefined with
  // undefined and stays silent.
  function filterLiveBoardPoints(eventId: string, keep: (matchId: string, board: number, judgeId: string) => boolean) {
    const ofEvent = points.get(eventId);
    const before = ofEvent?.size;
    for (const [matchId, stored] of ofEvent ?? []) {
      if (!keep(matchId, stored.points.n, stored.judgeId)) ofEvent!.delete(matchId);
    }
    if (ofEvent?.size !== before) announcePoints(eventId);
  }

  // Tells nobody itself. The waiting timer is cancelled so that no late notice follows, and with
  // the notice gone the next points are told at once.
  function clearLiveBoardPoints(eventId: string) {
    points.delete(eventId);
    const timer = pointsNotices.get(eventId)?.timer;
    if (timer) time.clearTimer(timer);
    pointsNotices.delete(eventId);
  }

  /** At once, then at most every two seconds for each event. */
  function announcePoints(eventId: string) {
    // With -Infinity as the last time, the first wait is below zero and the notice goes out
    // immediately.
    const notice = pointsNotices.get(eventId) ?? { last: -Infinity, timer: null };
    pointsNotices.set(eventId, notice);
    // A waiting timer covers this change too, since listeners read the points only when it fires.
    if (notice.timer) return;
    const tell = () => {
      notice.timer = null;
      notice.last = time.now();
      notify('points');
    };
    // Told last at 10000 and called at 10500, this waits 1500 ms.
    const wait = notice.last + LIVE_POINTS_NOTIFY_GAP_MS - time.now();
    if (wait <= 0) tell();
    else notice.timer = time.setTimer(tell, wait);
  }

  return {
    subscribeLiveNow: subscribe,
    isLiveNowOn,
    setLiveNowOn,
    liveNowVersion,
    setLiveBoardClaim,
    getLiveBoardClaim,
    getLiveBoardClaims,
    putLiveBoardPoints,
    getLiveBoardPoints,
    filterLiveBoardPoints,
    clearLiveBoardPoints,
  };
}

export type LiveNow = ReturnType<typeof createLiveNow>;
