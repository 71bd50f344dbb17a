import { RealtimeClient } from '@supabase/supabase-js';
import { BACKEND_ANON_KEY, BACKEND_URL } from '../../config';

let client: RealtimeClient | null = null;
let lastOkAt = 0;

/**
 * The backend's channels alone, for a page that asks the backend nothing else: a judge's phone on a bad network
 * downloads a third of the whole library. Null in a page without a backend.
 */
export function getRealtime(): RealtimeClient | null {
  if (!BACKEND_URL) return null;
  client ??= new RealtimeClient(`${BACKEND_URL.replace(/^http/, 'ws')}/realtime/v1`, {
    params: { apikey: BACKEND_ANON_KEY },
    heartbeatIntervalMs: 15_000,
    heartbeatCallback: (status) => {
      if (status === 'ok') lastOkAt = Date.now();
    },
  });
  return client;
}

/** When the connection last proved to be alive; 0 before. */
export const lastRealtimeBeat = () => lastOkAt;
