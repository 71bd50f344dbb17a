import type { Organization } from '../../../backend/communities/organizations';
import type { PageTexts } from '../../../platform/pageStorage';
import { createListeners } from '../../../shared/createListeners';
import type { TimerHandle, Timers } from '../../../shared/timers';
import type { DeskCloud } from './deskCloud';
import type { DeskPage } from './deskPage';
import { isTransientError, readOrgCache, writeOrgCache, type OrgCacheRecord } from './orgCache';

export const ORG_BOOTSTRAP_TIMEOUT_MS = 12_000;
const ORG_REFRESH_GAP_MS = 60_000;
const ASK_AGAIN_MS = 4000;

export type OrgBrand = {
  logo: string | null;
  sponsor: { name: string; logo: string | null; url: string | null } | null;
};

export type DeskAccountState = {
  userId: string | null;
  /** A backend is there and somebody is signed in: only then does the desk sync, publish or ask the backend. */
  cloudActive: boolean;
  orgId: string | null;
  /** The desk has waited long enough for the organization: it is known, or could not be read. */
  orgChecked: boolean;
  /** Role and organization are an answer, of now or of before. Without one nobody may be taken for a player. */
  isKnown: boolean;
  orgVerified: boolean;
  orgName: string | null;
  brand: OrgBrand;
  accentColor: string | null;
  verificationRequested: boolean;
  isAdmin: boolean;
};

const NOBODY: DeskAccountState = {
  userId: null,
  cloudActive: false,
  orgId: null,
  orgChecked: false,
  isKnown: false,
  orgVerified: false,
  orgName: null,
  brand: { logo: null, sponsor: null },
  accentColor: null,
  verificationRequested: false,
  isAdmin: false,
};

export function brandOf({ logoUrl, sponsorName, sponsorLogoUrl, sponsorUrl }: Organization): OrgBrand {
  return {
    logo: logoUrl || null,
    sponsor: sponsorName ? { name: sponsorName, logo: sponsorLogoUrl, url: sponsorUrl } : null,
  };
}

type AccountOptions = {
  time: Timers;
  page: DeskPage;
  local: PageTexts;
  cloud: DeskCloud;
  hasBackend: boolean;
};

/** Who the signed-in user is to the system. On a bad connection this device's last answer stands in. */
export function createDeskAccount({ time, page, local, cloud, hasBackend }: AccountOptions) {
  const { notify, subscribe } = createListeners();
  let state = NOBODY;
  /** The workspace that the server made since this user signed in. */
  let madeOrg: string | null = null;
  let stopBootstrap = () => {};
  let lastRefresh = -Infinity;

  function set(change: Partial<DeskAccountState>) {
    state = { ...state, ...change };
    notify();
  }

  const remember = (fields: OrgCacheRecord) => writeOrgCache(state.userId, fields, local, time.now());

  function adoptOrganization(organization: Organization) {
    set({
      orgVerified: organization.verified,
      orgName: organization.name,
      accentColor: organization.accentColor,
      verificationRequested: organization.verificationRequestedAt !== null,
      brand: brandOf(organization),
    });
  }

  /** Reads role and organization; answers with a function that ends it. */
  function bootstrap(): () => void {
    const cached = readOrgCache(state.userId, local);
    const settled = { role: false, org: false };
    const known = { role: false, org: false };
    /** Whose answer is still to come, or stands in from before. */
    const missing = new Set<keyof typeof settled>();
    let again: TimerHandle | null = null;
    let stopped = false;

    function answered(part: keyof typeof known, isOfNow = true) {
      known[part] = true;
      if (isOfNow) missing.delete(part);
      if (known.role && known.org) set({ isKnown: true });
    }

    function askAgain() {
      if (again !== null) time.clearTimer(again);
      again = null;
      if (stopped) return;
      if (missing.has('role')) void readRole();
      if (missing.has('org')) void readOrg();
    }

    /** The network let this laptop down: it asks until there is an answer. */
    function notAnswered(part: keyof typeof settled) {
      missing.add(part);
      again ??= time.setTimer(askAgain, ASK_AGAIN_MS);
    }

    function settle(part: keyof typeof settled) {
      settled[part] = true;
      // A user whom this device knows as an administrator waits for the role, so that no other face flashes up.
      if (settled.org && (settled.role || cached?.isAdmin !== true)) set({ orgChecked: true });
    }

    function takeCachedRole() {
      notAnswered('role');
      if (cached?.isAdmin === undefined) return;
      if (!settled.role) set({ isAdmin: cached.isAdmin });
      answered('role', false);
    }

    function takeCachedOrg() {
      notAnswered('org');
      if (cached?.orgId === undefined) return;
      answered('org', false);
      if (settled.org) return;
      const { orgId, orgVerified = false, orgName = null } = cached;
      set({ orgId, orgVerified: orgId !== null && orgVerified, orgName });
    }

    function takeCachedVerification(orgId: string) {
      notAnswered('org');
      if (cached?.orgId === orgId && cached.orgVerified !== undefined) {
        set({ orgVerified: cached.orgVerified, orgName: cached.orgName ?? null });
      }
    }

    async function readRole() {
      try {
        const isAdmin = (await cloud.fetchMyRole()) === 'admin';
        if (stopped) return;
        set({ isAdmin });
        answered('role');
        remember({ isAdmin });
      } catch (error) {
        if (stopped) return;
        if (isTransientError(error, page.isOnline())) takeCachedRole();
        else answered('role');
      }
      settle('role');
    }

    async function readOrg() {
      let orgId: string | null;
      try {
        orgId = (await cloud.fetchMyOrg()) ?? madeOrg;
      } catch (error) {
        if (stopped) return;
        if (isTransientError(error, page.isOnline())) takeCachedOrg();
        else answered('org');
        return settle('org');
      }
      if (stopped) return;
      if (!orgId) {
        set({ orgId: null, orgVerified: false });
        answered('org');
        remember({ orgId: null, orgVerified: false, orgName: null });
        return settle('org');
      }
      set({ orgId });
      remember({ orgId });
      try {
        const organization = await cloud.fetchOrganization(orgId);
        if (stopped) return;
        if (organization) adoptOrganization(organization);
        else set({ orgVerified: false, orgName: null });
        answered('org');
        remember({ orgId, orgVerified: state.orgVerified, orgName: state.orgName });
      } catch (error) {
        if (stopped) return;
        if (isTransientError(error, page.isOnline())) takeCachedVerification(orgId);
        else answered('org');
      }
      settle('org');
    }

    function timeOut() {
      if (!settled.role && cached?.isAdmin !== undefined) {
        takeCachedRole();
        settle('role');
      }
      if (settled.org) return;
      if (state.orgId) takeCachedVerification(state.orgId);
      else if (cached?.orgId !== undefined) takeCachedOrg();
      else return;
      settle('org');
    }

    const timer = time.setTimer(timeOut, ORG_BOOTSTRAP_TIMEOUT_MS);
    const unsubscribe = page.subscribe((signal) => {
      if (signal !== 'online' && signal !== 'visible') return;
      if (missing.size > 0) askAgain();
      else void refresh();
    });
    void readRole();
    void readOrg();
    return () => {
      stopped = true;
      time.clearTimer(timer);
      if (again !== null) time.clearTimer(again);
      unsubscribe();
    };
  }

  /** The session's organization, made by the server when the user has none yet. */
  async function ensureOrg(): Promise<string | null> {
    if (state.orgId || !state.cloudActive) return state.orgId;
    const { userId } = state;
    const orgId = await cloud.ensureMyWorkspace();
    if (state.userId !== userId) return null;
    if (!orgId || state.orgId) return state.orgId ?? orgId;
    madeOrg = orgId;
    set({ orgId, orgChecked: true });
    remember({ orgId });
    void refresh(true);
    return orgId;
  }

  async function refresh(force = false) {
    const { orgId, cloudActive } = state;
    if (!cloudActive || !orgId || (!force && time.now() - lastRefresh < ORG_REFRESH_GAP_MS)) return;
    lastRefresh = time.now();
    const organization = await cloud.fetchOrganization(orgId).catch(() => null);
    if (organization && state.orgId === orgId) adoptOrganization(organization);
  }

  return {
    getState: () => state,
    subscribe,

    /** Called with the user of the page's session, and with null when there is none. */
    setUser(userId: string | null) {
      const cloudActive = hasBackend && userId !== null;
      if (userId === state.userId && cloudActive === state.cloudActive) return;
      stopBootstrap();
      stopBootstrap = () => {};
      madeOrg = null;
      set({ ...NOBODY, userId, cloudActive });
      if (cloudActive) stopBootstrap = bootstrap();
    },

    ensureOrg,
    refresh,

    async requestVerification() {
      if (!state.cloudActive) return;
      const orgId = await ensureOrg();
      if (!orgId) return;
      await cloud.requestOrgVerification(orgId);
      set({ verificationRequested: true });
    },

    stop: () => stopBootstrap(),
  };
}

export type DeskAccount = ReturnType<typeof createDeskAccount>;
