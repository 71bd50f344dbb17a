/*
 * Reads the points that one event has given and the state of their lock, and asks the server to
 * recalculate them or to drop a waiting recalculation. The two status reads turn a missing server
 * function into null, while the two writes turn the same failure into an error with
 * POINTS_LOCK_MISSING_TEXT, so that a write never looks done when it was not. Replies arrive
 * untyped and are rebuilt field by field into the exported types.
 */
import type { PointsAward } from '../../engine/stats/pointsAwards';
import { getBackend } from '../client/backendClient';
import { isRpcMissing, nullWhenMissing } from '../client/backendErrors';
import { callRpc, dataOf, firstRow, isRow, numberOf, readRpc, rowsOf, textOf } from '../client/request';

/*
 * The season points of a finished event follow its results for 12 hours, then they are locked. Only an administrator's
 * recalculation changes them after that.
 */

export const POINTS_LOCK_MISSING_TEXT =
  'The points lock is not switched on on the server yet (migration 0133) — nothing changed.';

export type EventPointsStatus = {
  finished: boolean;
  settling: boolean;
  recalcArmed: boolean;
  recalcEndedSeason: boolean;
  postDeleted: boolean;
  firstAwardedAt: string | null;
  lockedFrom: string | null;
  recalcRequestedAt: string | null;
  recalcReason: string | null;
  last: { action: string; at: string; reason: string | null } | null;
};

/** Null on a server without the lock. */
export async function fetchEventPointsStatus(tournamentId: string): Promise<EventPointsStatus | null> {
  // An answer without a row ends as null too, so a caller cannot tell it from a server that lacks
  // the function.
  const row = firstRow(await readRpc('event_points_status', { p_tid: tournamentId }).catch(nullWhenMissing));
  if (!row) return null;
  // A nested object that is checked on its own: anything but a row becomes null, while a missing
  // action or time inside it becomes an empty text.
  const { last } = row;
  return {
    finished: Boolean(row.finished),
    settling: Boolean(row.settling),
    recalcArmed: Boolean(row.recalc_armed),
    recalcEndedSeason: Boolean(row.recalc_ended_season),
    postDeleted: Boolean(row.post_deleted),
    firstAwardedAt: textOf(row.first_awarded_at),
    lockedFrom: textOf(row.locked_from),
    recalcRequestedAt: textOf(row.recalc_requested_at),
    recalcReason: textOf(row.recalc_reason),
    last: isRow(last)
      ? { action: textOf(last.action) ?? '', at: textOf(last.at) ?? '', reason: textOf(last.reason) }
      : null,
  };
}

export type PointsLedgerRow = { handle: string | null; points: number; reason: string; seasonId: string | null };

/** What the event gives now, in the order it was written. */
export async function listEventPointsLedger(tournamentId: string): Promise<PointsLedgerRow[]> {
  const backend = await getBackend();
  // An empty list can therefore also mean that there is no backend, not just that the event gave
  // nothing.
  if (!backend) return [];
  const rows = backend.from('points_ledger').select('account_handle,points,reason,season_id');
  // Ledger rows with another reason are left out, even when they carry this event's id.
  const ofEvent = rows.eq('tournament_id', tournamentId).in('reason', ['season', 'champion', 'attendance']);
  return rowsOf(await dataOf(ofEvent.order('id'))).map((row) => ({
    handle: textOf(row.account_handle),
    points: numberOf(row.points) ?? 0,
    reason: textOf(row.reason) ?? '',
    seasonId: textOf(row.season_id),
  }));
}

export type PointsRecalcRequest = {
  tournamentId: string;
  eventName: string | null;
  orgName: string | null;
  requestedAt: string;
  reason: string | null;
  endedSeason: boolean;
};

/** Recalculations that run when a desk next records their event; null on a server without the lock. */
export async function adminListPointsRecalcs(): Promise<PointsRecalcRequest[] | null> {
  const reply = await readRpc('admin_points_recalcs_waiting').catch(nullWhenMissing);
  // Has to come before rowsOf, so that null stays apart from an empty list, which means that
  // nothing waits.
  if (reply === null) return null;
  return rowsOf(reply).map((row) => ({
    tournamentId: String(row.tournament_id),
    eventName: textOf(row.event_name),
    orgName: textOf(row.org_name),
    requestedAt: textOf(row.requested_at) ?? '',
    reason: textOf(row.reason),
    endedSeason: Boolean(row.ended_season),
  }));
}

/**
 * The awards come ready from the caller and are neither computed nor checked here. A reply without
 * text becomes an empty string, not an error.
 */
export async function recalcEventPoints(
  tournamentId: string,
  reason: string,
  endedSeason: boolean,
  awards: PointsAward[],
): Promise<string> {
  const args = { p_tid: tournamentId, p_reason: reason, p_ended_season: endedSeason, p_awards: awards };
  return textOf(await callRpc('recalculate_event_points', args).catch(refuseWhenMissing)) ?? '';
}

/** False when none was waiting. */
export async function cancelPointsRecalc(tournamentId: string): Promise<boolean> {
  return Boolean(await callRpc('cancel_event_points_recalc', { p_tid: tournamentId }).catch(refuseWhenMissing));
}

/**
 * The return type never keeps the result types of the calls unchanged where this stands in a
 * catch. Other errors pass through as they are.
 */
function refuseWhenMissing(error: unknown): never {
  throw isRpcMissing(error) ? new Error(POINTS_LOCK_MISSING_TEXT, { cause: error }) : error;
}
