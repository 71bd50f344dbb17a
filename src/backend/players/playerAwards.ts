import { getBackend } from '../client/backendClient';
import { errorMessage, isRefusedError, isRpcMissing } from '../client/backendErrors';
import { firstRow, numberOf, OFFLINE, rowsOf, textOf, type Row } from '../client/request';

/** "behind": the server has not seen all of the event's ops yet. "done": nothing more to do, recorded or not. */
export type AwardsOutcome = 'ok' | 'behind' | 'done' | 'error';

export async function recordPlayerAwards(
  tournamentId: string,
  eventDate: string,
  rows: object[],
  opsKnown: number,
  rulesVersion: number,
): Promise<AwardsOutcome> {
  const args: Row = {
    p_tournament_id: tournamentId,
    p_event_date: eventDate,
    p_rows: rows,
    p_ops_known: opsKnown,
    p_rv: rulesVersion,
  };
  try {
    const backend = await getBackend();
    if (!backend) return 'done';
    const { data, error } = await backend.rpc('record_player_awards', args);
    if (error) return isRpcMissing(error) || isRefusedError(error) ? 'done' : 'error';
    const reply = firstRow(data) ?? {};
    if (reply.recorded === true) return 'ok';
    return reply.reason === 'behind' ? 'behind' : 'done';
  } catch {
    return 'error';
  }
}

export type TeamAwardConfirmation = {
  tournamentId: string;
  handle: string;
  award: string;
  value: number;
  provisional: boolean;
  rulesVersion: number;
  /** False takes it off the profile. */
  on: boolean;
};

/** Puts one award of a team event on a player's profile. Never throws: `reason` says why it was not done. */
export async function confirmTeamAward(
  award: TeamAwardConfirmation,
): Promise<{ ok: boolean; reason: string | null; handle: string | null }> {
  const refused = (reason: string) => ({ ok: false, reason, handle: null });
  try {
    const backend = await getBackend();
    if (!backend) return refused(OFFLINE);
    const { data, error, status } = await backend.rpc('confirm_team_award', {
      p_tournament_id: award.tournamentId,
      p_handle: award.handle,
      p_award: award.award,
      p_value: award.value,
      p_provisional: award.provisional,
      p_rv: award.rulesVersion,
      p_on: award.on,
    });
    if (status === 0) return refused(OFFLINE);
    if (error) return refused(isRpcMissing(error) ? 'not_applied' : errorMessage(error) || 'error');
    const reply = firstRow(data) ?? {};
    return { ok: reply.ok === true, reason: textOf(reply.reason), handle: textOf(reply.handle) };
  } catch {
    return refused(OFFLINE);
  }
}

export type TeamAwardOnProfile = { handle: string; award: string; value: number | null; provisional: boolean };

/** The awards of a team event that stand on profiles; null for whoever may not write them. */
export async function fetchEventTeamAwards(
  tournamentId: string,
): Promise<{ verified: boolean; rows: TeamAwardOnProfile[] } | null> {
  try {
    const backend = await getBackend();
    const answer = await backend?.rpc('event_team_awards', { p_tournament_id: tournamentId });
    const reply = answer && !answer.error ? firstRow(answer.data) : null;
    if (!reply) return null;
    const rows = rowsOf(reply.rows).map((row) => ({
      handle: textOf(row.h) ?? '',
      award: textOf(row.k) ?? '',
      value: numberOf(row.v),
      provisional: Boolean(row.p),
    }));
    return { verified: Boolean(reply.verified), rows };
  } catch {
    return null;
  }
}
