/*
 * Turns one procedure call to the backend into a result that callers sort by `kind` instead of
 * catching: with no backend it is 'unavailable', a refusal keeps its message, and a failure that
 * fits nothing else, returned or thrown, is an 'error'.
 */
import { errorMessage, isRefusedError, isRpcMissing } from './backendErrors';
import { getBackend } from './backendClient';
import type { Row } from './request';

export type TopTeamsRpcResult =
  | { kind: 'ok'; data: unknown }
  | { kind: 'unavailable' }
  | { kind: 'refused'; message: string }
  | { kind: 'error'; message: string };

/** Calls a procedure of the Vud Odiro ranking. Never throws. */
export async function callTopTeamsRpc(name: string, args: Row): Promise<TopTeamsRpcResult> {
  try {
    const backend = await getBackend();
    if (!backend) return { kind: 'unavailable' };
    const { data, error } = await backend.rpc(name, args);
    if (!error) return { kind: 'ok', data };
    // Tested before the general case, so a procedure that the backend lacks counts as
    // 'unavailable'.
    if (isRpcMissing(error)) return { kind: 'unavailable' };
    if (isRefusedError(error)) return { kind: 'refused', message: errorMessage(error) || 'refused' };
    return { kind: 'error', message: errorMessage(error) || 'error' };
  } catch (error) {
    return { kind: 'error', message: errorMessage(error) || 'offline' };
  }
}
