import { errorCode } from '../../../backend/client/backendErrors';
import type { PageTexts } from '../../../platform/pageStorage';

export type OrgCacheRecord = {
  isAdmin?: boolean;
  /** Null: the user has no organization. */
  orgId?: string | null;
  orgVerified?: boolean;
  orgName?: string | null;
  hasProfile?: boolean;
  at?: number;
};

const cacheKey = (userId: string) => `kvt_orgcache:${userId}`;

const isNullOr = (type: string, value: unknown) => value === null || typeof value === type;
const FIELDS: Record<keyof OrgCacheRecord, (value: unknown) => boolean> = {
  isAdmin: (value) => typeof value === 'boolean',
  orgId: (value) => isNullOr('string', value) && value !== '',
  orgVerified: (value) => typeof value === 'boolean',
  orgName: (value) => isNullOr('string', value),
  hasProfile: (value) => typeof value === 'boolean',
  at: (value) => typeof value === 'number',
};

/** What this device last knew of the user; null when it knows nothing. */
export function readOrgCache(userId: string | null, storage: PageTexts): OrgCacheRecord | null {
  if (!userId) return null;
  try {
    const stored: unknown = JSON.parse(storage.get(cacheKey(userId)) ?? 'null');
    if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return null;
    const isSound = ([name, value]: [string, unknown]) =>
      Object.hasOwn(FIELDS, name) && FIELDS[name as keyof OrgCacheRecord](value);
    return Object.fromEntries(Object.entries(stored).filter(isSound));
  } catch {
    return null;
  }
}

export function writeOrgCache(userId: string | null, fields: OrgCacheRecord, storage: PageTexts, now: number) {
  if (!userId) return;
  const known = readOrgCache(userId, storage) ?? {};
  if ('orgId' in fields && fields.orgId !== known.orgId) {
    delete known.orgVerified;
    delete known.orgName;
  }
  storage.set(cacheKey(userId), JSON.stringify({ ...known, ...fields, at: now }));
}

/** The server's own trouble: it starts, its database is away or overloaded, or it failed in the middle. */
const SERVER_TROUBLE = /^(starting|internal|PGRST00\d|(08|53|57)...)$/;

/** Trouble that passes by itself: no network, a session that is being renewed, or a server that can't answer now. */
export function isTransientError(error: unknown, online: boolean): boolean {
  if (!online) return true;
  if (typeof error !== 'object' || error === null) return false;
  const { name, code } = error as { name?: unknown; code?: unknown };
  if (name === 'AuthRetryableFetchError' || name === 'AuthSessionMissingError') return true;
  if (['PGRST301', 'PGRST303'].includes(errorCode(error)) || SERVER_TROUBLE.test(errorCode(error))) return true;
  return typeof code !== 'number' && !code;
}
