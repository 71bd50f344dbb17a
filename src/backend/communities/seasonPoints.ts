/*
 * Reads and sets the platform's points table, and sends an event's results to the server. Career
 * rows go out as one call for each row, in chunks of parallel calls; failures are gathered and
 * reported in a single error at the end, so one bad row does not hold up the others. Match records
 * go in one call.
 */
import type { CareerRow, MatchRecord } from '../../engine/stats/careerRecords';
import { callRpc, dataOf, isRow, readRpc } from '../client/request';
import { callStatsRpc } from '../client/statsRpc';

/**
 * Also the number of calls in flight at once, since a chunk must settle before the next starts: 45
 * rows go as 20, 20 and 5.
 */
export const CAREER_ROWS_CHUNK = 20;

/** Points for each place as the platform gives them everywhere; null while it keeps the usual table. */
export async function fetchPointsScheme(): Promise<Record<string, unknown> | null> {
  const scheme = await readRpc('get_global_points_scheme');
  return isRow(scheme) ? scheme : null;
}

export async function adminSetPointsScheme(scheme: Record<string, unknown>): Promise<void> {
  await callRpc('admin_set_global_points_scheme', { p_scheme: scheme });
}

/** One career row for each account. A chunk that fails whole ends the writing: the connection is gone. */
export async function recordCareerRows(
  orgId: string,
  tournamentId: string,
  eventName: string,
  eventDate: string,
  rows: CareerRow[],
): Promise<void> {
  const failed: CareerRow[] = [];
  for (let start = 0; start < rows.length; start += CAREER_ROWS_CHUNK) {
    const chunk = rows.slice(start, start + CAREER_ROWS_CHUNK);
    // A rejected call is given the shape of a reply with an error, so Promise.all never rejects
    // and the outcomes keep the order of the chunk.
    const outcomes = await Promise.all(chunk.map((row) => recordOne(row).catch((error: unknown) => ({ error }))));
    const failedHere = chunk.filter((_, index) => outcomes[index]!.error);
    failed.push(...failedHere);
    if (failedHere.length === chunk.length) {
      // Rows that were never sent count as failed: if the second chunk of 45 rows fails whole
      // after a good first one, the error says 25 of 45.
      failed.push(...rows.slice(start + chunk.length));
      break;
    }
  }
  if (failed.length === 0) return;
  const named = failed.slice(0, 5).map((row) => `@${row.handle}`);
  if (failed.length > 5) named.push('…');
  throw new Error(`${failed.length} of ${rows.length} career rows failed (${named.join(', ')})`);

  function recordOne(row: CareerRow) {
    return callStatsRpc('record_player_result', {
      p_handle: row.handle,
      p_tournament_id: tournamentId,
      p_org_id: orgId,
      p_event_name: eventName,
      p_event_date: eventDate,
      p_placement: row.placement,
      p_wins: row.wins,
      p_losses: row.losses,
      p_is_champion: row.isChampion,
      p_is_runner_up: row.isRunnerUp,
      p_made_cut: row.madeCut,
      p_swiss_king: row.swissKing,
      p_king_slayer: row.kingSlayer,
      p_bird_king: row.birdKing,
      p_spin: row.spin,
      p_over: row.over,
      p_burst: row.burst,
      p_xtreme: row.xtreme,
    });
  }
}

export async function recordMatchRecords(
  orgId: string,
  tournamentId: string,
  seasonId: string | null,
  matches: MatchRecord[],
): Promise<void> {
  if (matches.length === 0) return;
  const args = { p_org: orgId, p_tournament_id: tournamentId, p_season_id: seasonId, p_matches: matches };
  await dataOf(callStatsRpc('record_match_records', args));
}
