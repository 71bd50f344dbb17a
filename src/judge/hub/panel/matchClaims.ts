import type { PageTexts } from '../../../platform/pageStorage';
import { isRecord } from '../../../shared/isRecord';
import { resolveTimers, type Timers } from '../../../shared/timers';
import { createAlarms } from '../../channel/alarms';
import type { PresentJudge } from '../../channel/messages';
import { createClaimTracker, isClaimWriteExpired } from '../claimTracker';

/** So long a judge who dropped off the channel keeps a match that was claimed here. */
const GONE_AFTER_MS = 15_000;
const RECHECK_MARGIN_MS = 500;
const SAVE_GAP_MS = 5000;

export type MatchHolder = { id: string; name: string };

type ClaimsWorld = Partial<Timers> & {
  /** What outlives a reload of the tab. */
  texts: PageTexts;
  /** Who holds a match may have changed. */
  onChange: () => void;
};

/** Which judge holds which match: as they claimed it here, as their phones say, and as it was in the last list. */
export function createMatchClaims(eventId: string, { texts, onChange, ...given }: ClaimsWorld) {
  const timers = resolveTimers(given);
  const { now } = timers;
  const alarms = createAlarms<'save' | 'pruned' | `gone ${string}` | `write ${string}`>(timers);
  const claimsKey = `kvt_claims:${eventId}`;
  const writesKey = `kvt_claimwrites:${eventId}`;
  const claims = new Map(readClaims(texts.get(claimsKey)));
  const writes = createClaimTracker();
  writes.load(readJson(texts.get(writesKey)), now());
  const missingSince = new Map<string, number>();
  let last: ReadonlyMap<string, MatchHolder> = new Map();
  let savedAt = -Infinity;

  function saveWrites() {
    alarms.cancel('save');
    savedAt = now();
    texts.set(writesKey, JSON.stringify(writes.dump(savedAt)));
  }

  const saveClaims = () => void texts.set(claimsKey, JSON.stringify([...claims]));

  function recheckWhenOver(matchId: string, judgeId: string) {
    const left = writes.left(matchId, judgeId, now());
    if (left === 0) return;
    alarms.set(`write ${matchId} ${judgeId}`, left + RECHECK_MARGIN_MS, () => {
      if (writes.left(matchId, judgeId, now()) > 0) recheckWhenOver(matchId, judgeId);
      else onChange();
    });
  }

  /** The judge of a closed page still writes for the match. */
  function writesStill(matchId: string, judgeId: string): boolean {
    recheckWhenOver(matchId, judgeId);
    return writes.left(matchId, judgeId, now()) > 0;
  }

  function isJustGone(matchId: string, judgeId: string): boolean {
    const pair = `${matchId} ${judgeId}`;
    const since = missingSince.get(pair) ?? now();
    if (!missingSince.has(pair)) {
      missingSince.set(pair, since);
      alarms.set(`gone ${pair}`, GONE_AFTER_MS + RECHECK_MARGIN_MS, onChange);
    }
    return now() - since < GONE_AFTER_MS;
  }

  /** `prune`: claims that no longer hold go to whoever holds the match now, or end. */
  function holders(judges: readonly PresentJudge[], prune: boolean): ReadonlyMap<string, MatchHolder> {
    const present = new Map(judges.map((judge) => [judge.judgeId, judge]));
    const held = new Map<string, MatchHolder>();
    for (const { matchId, judgeId: id, judgeName: name } of judges) {
      if (matchId && !held.has(matchId)) held.set(matchId, { id, name });
    }
    for (const [matchId, holder] of last) {
      const judge = present.get(holder.id);
      if (judge ? judge.matchId === matchId : writesStill(matchId, holder.id)) held.set(matchId, holder);
    }
    let isPruned = false;
    for (const [matchId, claim] of claims) {
      if (present.size === 0) {
        held.set(matchId, claim);
        continue;
      }
      const judge = present.get(claim.id);
      const isThere = judge ? judge.matchId === matchId : writesStill(matchId, claim.id);
      if (isThere) missingSince.delete(`${matchId} ${claim.id}`);
      if (isThere || (!judge && isJustGone(matchId, claim.id))) {
        held.set(matchId, claim);
      } else if (prune) {
        const next = held.get(matchId);
        if (next && next.id !== claim.id) claims.set(matchId, next);
        else claims.delete(matchId);
        missingSince.delete(`${matchId} ${claim.id}`);
        isPruned = true;
      }
    }
    if (isPruned) {
      saveClaims();
      alarms.set('pruned', 0, onChange);
    }
    return held;
  }

  return {
    /** A write that the app sent around the closed page: its judge is still at the table. */
    noteClaimWrite(matchId: string, judgeId: string) {
      const isFresh = writes.left(matchId, judgeId, now()) === 0;
      writes.note(matchId, judgeId, now());
      if (isFresh || now() - savedAt >= SAVE_GAP_MS) saveWrites();
      else alarms.set('save', savedAt + SAVE_GAP_MS - now(), saveWrites);
    },
    /** Who claimed the match on this desk. */
    claimedBy: (matchId: string): MatchHolder | undefined => claims.get(matchId),
    claimed: (): ReadonlyMap<string, MatchHolder> => claims,
    /** Who held it when the last list was made. */
    lastHolder: (matchId: string): MatchHolder | undefined => last.get(matchId),
    claim(matchId: string, { id, name }: MatchHolder) {
      claims.set(matchId, { id, name });
      saveClaims();
      onChange();
    },

    /** For a match list. The claims follow it. */
    holdersForList(judges: readonly PresentJudge[]) {
      return (last = holders(judges, true));
    },
    /** Whether the last list still names the right judges. */
    isListStale(judges: readonly PresentJudge[]): boolean {
      return !isSame(holders(judges, false), last);
    },
    /** The judge is neither on the channel nor writing around their closed page. */
    isOffline(matchId: string, judgeId: string, isPresent: boolean): boolean {
      if (!isPresent) recheckWhenOver(matchId, judgeId);
      return isClaimWriteExpired(isPresent, writes, matchId, judgeId, now());
    },

    /** The page may end now. */
    flush() {
      if (alarms.isSet('save')) saveWrites();
    },
    close() {
      if (alarms.isSet('save')) saveWrites();
      alarms.cancelAll();
    },
  };
}

export type MatchClaims = ReturnType<typeof createMatchClaims>;

function isSame(x: ReadonlyMap<string, MatchHolder>, y: ReadonlyMap<string, MatchHolder>): boolean {
  return x.size === y.size && [...x].every(([id, held]) => held.id === y.get(id)?.id && held.name === y.get(id)?.name);
}

function readJson(stored: string | null): unknown {
  try {
    return JSON.parse(stored ?? 'null');
  } catch {
    return null;
  }
}

function readClaims(stored: string | null): [string, MatchHolder][] {
  const pairs = readJson(stored);
  if (!Array.isArray(pairs)) return [];
  return (pairs as unknown[]).flatMap((pair): [string, MatchHolder][] => {
    const [matchId, holder] = Array.isArray(pair) ? (pair as unknown[]) : [];
    if (typeof matchId !== 'string' || !isRecord(holder)) return [];
    const { id, name } = holder;
    return typeof id === 'string' && typeof name === 'string' ? [[matchId, { id, name }]] : [];
  });
}
