import type { DeskContext } from '../context/deskContext';
import type { EventLog } from './eventLog';

/** So long nobody sees an event of which the backend doesn't say whose it is. */
const PATIENCE_MS = 4000;

/**
 * What an event is to the account that is signed in. Without an account, whoever is at this laptop may have all of it.
 * unclaimed: a guest made it, and nothing of it is sent until somebody saves it in their account.
 * unknown: it belongs to an organization, and the backend has yet to say whether the account may have it.
 */
type Whose = 'own' | 'unclaimed' | 'others' | 'unknown';

/** Knows whose an event is. The account that had it open last is never asked: its connection may be gone. */
export function createEventOwner(log: EventLog, { account, cloud, time }: DeskContext, onRefused: () => void) {
  let refusedTo: string | null = null;

  function whose(): Whose {
    const { cloudActive, userId, orgVerified } = account.getState();
    const { base, userId: lastUser } = log.getRecord();
    if (!cloudActive || userId === lastUser) return 'own';
    if (userId === refusedTo) return 'others';
    if (base.orgId !== 'local') return 'unknown';
    if (lastUser) return 'others';
    // What was begun without signing in is the community's as soon as its staff does.
    return orgVerified ? 'own' : 'unclaimed';
  }

  return {
    whose,
    /** The organization that has the event, or will have it. An administrator may have none of their own. */
    getOrgId() {
      const { orgId } = log.getRecord().base;
      return orgId === 'local' ? account.getState().orgId : orgId;
    },
    /** Whether the event is sent and read under the account. */
    isCloudActive: () => account.getState().cloudActive && ['own', 'unknown'].includes(whose()),

    /** Only its staff and administrators can read an organization. Without an answer the event stays where it is. */
    ask: () =>
      new Promise<void>((resolve) => {
        const { userId } = account.getState();
        const { orgId } = log.getRecord().base;
        if (orgId === 'local') return resolve();
        const timer = time.setTimer(resolve, PATIENCE_MS);
        const answered = (organization: object | null) => {
          if (account.getState().userId !== userId) return;
          if (organization) return log.setUser(userId);
          refusedTo = userId;
          onRefused();
        };
        void cloud
          .fetchOrganization(orgId)
          .then(answered, () => {})
          .finally(() => {
            time.clearTimer(timer);
            resolve();
          });
      }),
  };
}

export type EventOwner = ReturnType<typeof createEventOwner>;
