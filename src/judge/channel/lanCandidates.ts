import { isRecord } from '../../shared/isRecord';

/** What the hub on a laptop says about itself. `lp`: it takes long polls, which is how the app reaches it. */
export type LanInfo = { ips: string[]; port: number | null; lp: boolean };

/** The hub's own answer, as text or decoded; null when it is none. */
export function parseLanInfo(data: unknown): LanInfo | null {
  try {
    const info: unknown = typeof data === 'string' ? JSON.parse(data) : data;
    if (!isRecord(info) || !Array.isArray(info.ips)) return null;
    const ips = info.ips.filter((ip): ip is string => typeof ip === 'string');
    return { ips, port: typeof info.port === 'number' ? info.port : null, lp: info.lp === 1 };
  } catch {
    return null;
  }
}

const MAX_CANDIDATES = 3;

/** "192.168.1.20:7890" in its plain form; null when it isn't an address with a port in a private network. */
export function parseLanCandidate(text: string): string | null {
  const [, ...digits] = /^(\d{1,3})\.(\d{1,3})\.(\d{1,3})\.(\d{1,3}):(\d{2,5})$/.exec(text.trim()) ?? [];
  const [a, b, c, d, port] = digits.map(Number);
  if (a === undefined || b === undefined || c === undefined || d === undefined || !port) return null;
  if (Math.max(a, b, c, d) > 255 || port > 65535) return null;
  if (!(a === 10 || (a === 192 && b === 168) || (a === 172 && b >= 16 && b <= 31))) return null;
  return `${a}.${b}.${c}.${d}:${port}`;
}

/** At most three, each once. */
export function parseLanList(text: string | null | undefined): string[] {
  const found = (text ?? '').split(',').flatMap((part) => parseLanCandidate(part) ?? []);
  return [...new Set(found)].slice(0, MAX_CANDIDATES);
}

/** The end of a judge link that tells phones in the app where the laptop is. */
export function lanLinkSuffix(info: LanInfo | null | undefined): string {
  if (!info?.lp) return '';
  const candidates = parseLanList(info.ips.map((ip) => `${ip}:${info.port}`).join());
  return candidates.length > 0 ? `&lan=${candidates.join()}` : '';
}

export function sameLanInfo(a: LanInfo | null | undefined, b: LanInfo | null | undefined): boolean {
  if (!a || !b) return !a && !b;
  return a.port === b.port && a.lp === b.lp && a.ips.join() === b.ips.join();
}
