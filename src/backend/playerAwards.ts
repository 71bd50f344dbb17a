import { isRefusedError, isRpcMissing } from './backendErrors';
import { getBackend } from './backendClient';
import { firstRow, type Row } from './request';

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
