import { getBackend } from '../client/backendClient';
import { isRpcMissing } from '../client/backendErrors';
import { firstRow, textOf } from '../client/request';

/** Whom a notice goes to, and what it says about the match. */
export type NotifyRoundItem = { h: string[]; vs: string | null; table: number | null; bye: boolean };

/**
 * Asks the backend to tell the players of a round. "unavailable": this server sends no notices; "not_linked": none for
 * this event; "not_paired": the server does not hold the round yet; "error": try again; anything else: sent.
 */
export async function notifyRound(
  tournamentId: string,
  roundId: string,
  roundNumber: number,
  label: string,
  items: NotifyRoundItem[],
): Promise<string> {
  const backend = await getBackend();
  if (!backend) return 'unavailable';
  const { data, error } = await backend.rpc('notify_round', {
    p_tournament_id: tournamentId,
    p_round_id: roundId,
    p_round_no: roundNumber,
    p_label: label,
    p_items: items,
  });
  if (error) return isRpcMissing(error) ? 'unavailable' : 'error';
  return textOf(firstRow(data)?.status) ?? 'error';
}
