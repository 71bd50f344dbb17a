import { getNativeHttpRequest } from '../../platform/nativeHttp';
import { tabTexts } from '../../platform/pageStorage';
import { currentLanCandidates } from './lanMemory';

/*
 * Where the hub on the organizer's laptop is, as far as this page can know by itself. Match lists and judge keys go
 * there, so an address from a link counts only when it lies in the hall: on this machine or in a private network.
 */

export const LOCAL_HUB = 'localhost:7890';

/** "192.168.1.20:7890" gives "192.168.1.20", "[::1]:7890" gives "::1"; null for anything that is no plain host. */
function hostOf(address: string): string | null {
  const [, v6, name] = /^(?:\[([0-9a-f:]+)\]|([a-z0-9.-]+))(?::\d{1,5})?$/i.exec(address.trim()) ?? [];
  return (v6 ?? name)?.toLowerCase() ?? null;
}

/** This machine itself. */
export function isLocalhostName(address: string): boolean {
  const host = hostOf(address);
  return host !== null && /^(localhost|.+\.localhost|::1|127(\.\d{1,3}){3})$/.test(host);
}

/** A host name that can only lie in the hall's own network, or on this machine. */
export function isPrivateHost(hostName: string): boolean {
  const host = hostName.replace(/^\[|\]$/g, '').toLowerCase();
  return (
    ['localhost', '127.0.0.1', '0.0.0.0', '::1'].includes(host) ||
    /^f[cd][0-9a-f]{2}:/.test(host) ||
    /^(10(\.\d{1,3}){3}|192\.168(\.\d{1,3}){2}|172\.(1[6-9]|2\d|3[01])(\.\d{1,3}){2})$/.test(host)
  );
}

function liesInTheHall(address: string): boolean {
  const host = hostOf(address);
  return host !== null && (isPrivateHost(host) || isLocalhostName(address));
}

/** An https page may open a plain socket only to its own machine; the app's native requests reach further. */
export function lanParamAllowed(address: string): boolean {
  if (!liesInTheHall(address)) return false;
  return location.protocol !== 'https:' || getNativeHttpRequest() !== null || isLocalhostName(address);
}

/** The app knows where the laptop is, and reaches it by requests of its own. */
export const isAppLanMode = () => getNativeHttpRequest() !== null && currentLanCandidates().length > 0;

/** The socket of the hub that this page knows of by its own address or by an earlier link, or that serves this page. */
export function lanSocketUrl(): string | null {
  if (isAppLanMode()) return `ws://${currentLanCandidates()[0]}`;
  const listed = new URLSearchParams(location.search).get('lan')?.split(',')[0]?.trim();
  if (listed && lanParamAllowed(listed)) return `ws://${listed}`;
  return location.protocol === 'http:' && isPrivateHost(location.hostname) ? `ws://${location.host}` : null;
}

/** The hub that the `hub` parameter set for this tab, or that was found on this machine. */
export function hubHostSetting(): string | null {
  const asked = new URLSearchParams(location.search).get('hub');
  if (asked === '0' || asked === 'off') tabTexts.set('kvt_hub', null);
  else if (asked === '' || asked === '1') tabTexts.set('kvt_hub', LOCAL_HUB);
  else if (asked !== null && liesInTheHall(asked)) tabTexts.set('kvt_hub', asked.trim());
  return tabTexts.get('kvt_hub');
}
