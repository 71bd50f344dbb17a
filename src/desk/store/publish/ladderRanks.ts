/*
 * Reads the public ladder into a cache shared by the whole module and looks up the ranks of team
 * members in it. A lookup answers at once with what is cached, even when that is old, and starts a
 * fetch in the background; the callback tells the caller when new ranks are there.
 */
import { boardRowsOf, fetchPublicJson } from '../../../backend/client/publicJson';
import { LADDER_RANKED_MAX } from '../../../engine/feed/liveTeamExtras';
import { teamMemberHandles } from '../../../engine/feed/teamMemberHandles';
import type { EventState } from '../../../engine/model/event';
import { canonHandle } from '../../../shared/canonHandle';

export const LADDER_CACHE_MS = 600_000;
export const LADDER_FETCH_GAP_MS = 60_000;

type LadderRow = { handle?: unknown; provisional?: unknown };

let cache: { at: number; rank: Map<string, number> } | null = null;
let lastFetch = -Infinity;
let isFetching = false;

async function fetchLadder(onLoaded?: () => void) {
  isFetching = true;
  lastFetch = Date.now();
  try {
    const rows = boardRowsOf<LadderRow | null>(await fetchPublicJson('/leaderboard?metric=ladder&v=2'));
    // An empty answer does not replace the ranks already known.
    if (rows.length === 0) return;
    const rank = new Map<string, number>();
    rows.slice(0, LADDER_RANKED_MAX).forEach((row, index) => {
      // The rank comes from the place in the full list, so a skipped row leaves a gap instead of
      // moving the others up.
      if (typeof row?.handle === 'string' && row.handle && !row.provisional)
        rank.set(canonHandle(row.handle), index + 1);
    });
    cache = { at: Date.now(), rank };
    onLoaded?.();
  } catch {
    // The ranks only decorate the feed.
  } finally {
    isFetching = false;
  }
}

/** Ranks 1 to 25 by canonical handle, as last read; null before the first answer. */
export function ladderRanks(onLoaded?: () => void): Map<string, number> | null {
  const now = Date.now();
  const isOld = !cache || now - cache.at >= LADDER_CACHE_MS;
  // The gap counts from the start of the last fetch, failed or not. A call that starts no fetch
  // has its onLoaded dropped.
  if (isOld && !isFetching && now - lastFetch >= LADDER_FETCH_GAP_MS) void fetchLadder(onLoaded);
  return cache?.rank ?? null;
}

/** The ladder ranks of a team event's members, under the handles that the roster names. */
export function caliberForTeams(
  event: EventState,
  onLoaded: () => void,
  currentHandleOf: (handle: string) => string | undefined = () => undefined,
): Record<string, number> | null {
  const handles = teamMemberHandles(event);
  const ranks = handles.length > 0 ? ladderRanks(onLoaded) : null;
  if (!ranks) return null;
  const found = handles.flatMap((handle): [string, number][] => {
    const current = currentHandleOf(handle);
    // A renamed player is found under the current handle first, but the result keeps the roster's
    // handle as its key.
    const rank = (current && ranks.get(canonHandle(current))) ?? ranks.get(handle);
    return rank ? [[handle, rank]] : [];
  });
  return found.length > 0 ? Object.fromEntries(found) : null;
}

export function warmLadderRanks(event: EventState) {
  if (teamMemberHandles(event).length > 0) ladderRanks();
}
