import type { HubStatus } from '../../desk/store/judges/judgeRegistries';
import {
  DESK_KEY,
  newestMeta,
  presenceMetas,
  presentJudges,
  type HubHash,
  type PresenceState,
} from '../channel/messages';

/** A desk that says nothing for this long is taken for gone. */
export const SILENT_AFTER_MS = 20_000;
const FORGOTTEN_AFTER_MS = 30 * 60_000;

export type HubCensus = Omit<HubStatus, 'meServing'>;

/** When the event's other desks were last heard, by themselves or through a judge who sees them. */
export function createOtherHubs(now: () => number) {
  const heard = new Map<HubHash, number>();
  const seenThroughJudges = new Map<HubHash, number>();
  let keylessHeardAt = -Infinity;

  const isSilent = (hash: HubHash) => now() - (heard.get(hash) ?? -Infinity) > SILENT_AFTER_MS;

  return {
    hear({ hk, hks = [] }: { hk?: HubHash; hks?: HubHash[] }) {
      for (const hash of hk ? [hk, ...hks] : hks) heard.set(hash, now());
    },
    /** A desk of an older version, which publishes no hash. */
    hearKeyless: () => void (keylessHeardAt = now()),
    seeThroughJudge: (hash: HubHash) => void seenThroughJudges.set(hash, now()),
    isSilent,
    isKeylessSilent: () => now() - keylessHeardAt > SILENT_AFTER_MS,

    /** `isOurs`: this desk's own hash, or one that it has taken over. */
    census(state: PresenceState, isOurs: (hash: HubHash) => boolean): HubCensus {
      const desks = presenceMetas(state, DESK_KEY);
      const present = new Set(desks.flatMap(({ hk, hks = [] }) => (hk ? [hk, ...hks] : hks)));
      const phones = Object.keys(state).flatMap((key) =>
        key === DESK_KEY ? [] : (newestMeta(presenceMetas(state, key)) ?? []),
      );
      const judged = new Set(presentJudges(state).flatMap(({ judgeId, hk }) => (judgeId !== DESK_KEY && hk) || []));
      const serving = [...judged].filter((hash) => !isOurs(hash) && present.has(hash) && !isSilent(hash));
      const silentFor = [...seenThroughJudges].flatMap(([hash, seenAt]) =>
        isOurs(hash) || present.has(hash) ? [] : now() - Math.max(seenAt, heard.get(hash) ?? 0),
      );
      return {
        otherServing: serving.length > 0,
        otherServingHubs: serving.length,
        oldConsoles: desks.filter(({ sb }) => !sb).length,
        oldFinalConsoles: desks.filter(({ fb }) => !fb).length,
        oldJudges: phones.filter(({ judgeId, j5 }) => judgeId && !j5).length,
        silentHubs: silentFor
          .filter((ms) => ms > SILENT_AFTER_MS && ms < FORGOTTEN_AFTER_MS)
          .map((ms) => Math.max(1, Math.round(ms / 60_000))),
      };
    },
  };
}
