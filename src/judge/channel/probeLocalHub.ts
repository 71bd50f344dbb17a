import { tabTexts } from '../../platform/pageStorage';
import { hubHostSetting, lanSocketUrl, LOCAL_HUB } from './lanAddress';

const PROBE_TIMEOUT_MS = 600;

/** Whether a hub is known; a laptop that runs one beside this page is asked for it, for 600 ms at most. */
export async function probeLocalHub(): Promise<boolean> {
  if (lanSocketUrl() ?? hubHostSetting()) return true;
  try {
    const reply = await fetch(`http://${LOCAL_HUB}/lan-info`, { signal: AbortSignal.timeout(PROBE_TIMEOUT_MS) });
    const info = reply.ok ? ((await reply.json()) as { ips?: unknown; port?: unknown }) : {};
    if (!Array.isArray(info.ips) || typeof info.port !== 'number') return false;
    return tabTexts.set('kvt_hub', LOCAL_HUB);
  } catch {
    return false;
  }
}
