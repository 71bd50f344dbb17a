import { getBackend } from './backendClient';
import { errorHint, errorMessage, isRpcMissing } from './backendErrors';
import type { Row } from './request';

type Outcome = { data?: unknown; error: unknown };

/** Once a server was found without the newer procedures, this page asks for the plain ones. */
let statsUseLegacyRpc = false;

const FENCE = 'kvt_stats_fence';

/** Calls a statistics procedure in the form that this server has. Never throws for a backend error. */
export async function callStatsRpc(name: string, args: Row): Promise<Outcome> {
  const backend = await getBackend();
  if (!backend) return { error: null };
  if (!statsUseLegacyRpc) {
    const outcome = await backend.rpc(`${name}_sb`, args);
    if (!isRpcMissing(outcome.error)) return outcome;
    statsUseLegacyRpc = true;
  }
  const plain = await backend.rpc(name, args);
  const fenced = errorHint(plain.error) === FENCE || errorMessage(plain.error).startsWith(FENCE);
  if (!fenced) return plain;
  statsUseLegacyRpc = false;
  return backend.rpc(`${name}_sb`, args);
}
