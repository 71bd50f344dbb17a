/*
 * Builds the map from match to judge name in three passes, from the strongest sign to the weakest.
 * Judges on the channel come first, then claims made on this desk overwrite the name, and live
 * matches that still have none are judged by their taps. A match with no sign of a phone judge
 * gets no entry.
 */
import type { EventState, Match } from '../../../engine/model/event';
import { isDeskJudge } from '../../../engine/ops/liveTaps';
import type { MatchJudge } from '../../../desk/store/judges/judgeRegistries';
import type { PresentJudge } from '../../channel/messages';
import type { MatchHolder } from './matchClaims';

const UNKNOWN = 'A phone judge';

type JudgesOfMatches = {
  judges: readonly PresentJudge[];
  claims: ReadonlyMap<string, MatchHolder>;
  nameOf: (judgeId: string) => string | undefined;
  /** The judge is neither on the channel nor writing around their closed page. */
  isOffline: (matchId: string, judgeId: string) => boolean;
};

/** Which judge the desk's screens name beside each match. */
export function matchJudges(event: EventState, { judges, claims, nameOf, isOffline }: JudgesOfMatches) {
  const named = new Map<string, MatchJudge>();
  // The first judge to mention a match gives the name. Later ones can only turn `syncing` on,
  // never off.
  const put = (matchId: string, name: string, isSyncing: boolean) => {
    const known = named.get(matchId);
    named.set(matchId, { name: known?.name ?? name, syncing: isSyncing || (known?.syncing ?? false) });
  };
  for (const { matchId, judgeName, pm = [] } of judges) {
    if (matchId) put(matchId, judgeName, false);
    for (const waiting of pm) put(waiting, judgeName, true);
  }
  for (const [matchId, { id, name }] of claims) {
    // Waiting writes seen in the first pass stay marked, even when the claim names another judge.
    const syncing = named.get(matchId)?.syncing ?? false;
    named.set(matchId, { name, syncing, ...(isOffline(matchId, id) && { offline: true }) });
  }
  for (const match of event.rounds.flatMap((round) => round.matches)) {
    if (match.status !== 'live' || named.has(match.id)) continue;
    const judge = judgeByTaps(match);
    if (judge) named.set(match.id, judge);
  }
  return named;

  /** Nobody says to be on the match, but somebody has scored in it. */
  function judgeByTaps({ id: matchId, taps = [], claimedBy }: Match): MatchJudge | null {
    // Undone and dead taps say nothing about who is scoring, and taps made at a desk belong to no
    // phone.
    const fromPhones = taps.filter((tap) => !tap.undoOf && !tap.dead && !isDeskJudge(tap.judgeId));
    // Ids stand once each, in the order of their first tap, with the match's own claim last.
    // Missing and empty ids drop out.
    const ids = [...new Set([...fromPhones.map((tap) => tap.judgeId), claimedBy?.id].flatMap((id) => id || []))];
    const nameFor = (id: string) => nameOf(id) ?? (claimedBy?.id === id ? claimedBy.name : undefined) ?? UNKNOWN;

    const present = judges.filter(({ judgeId }) => ids.includes(judgeId));
    const here = present.find((judge) => judge.matchId === matchId || judge.pm?.includes(matchId));
    if (here) return { name: nameFor(here.judgeId), syncing: here.pm?.includes(matchId) ?? false };
    // Judges who are on the channel but not on this match are passed over: they are busy
    // elsewhere.
    const absent = ids.filter((id) => !present.some(({ judgeId }) => judgeId === id));
    // With taps by Ann, then Bo, both off the channel and Bo still writing, Bo is named. If
    // neither writes, it is Ann, marked offline.
    const writing = absent.find((id) => !isOffline(matchId, id));
    if (writing) return { name: nameFor(writing), syncing: false };
    if (absent[0]) return { name: nameFor(absent[0]), syncing: false, offline: true };
    // Taps without any id still prove that a phone scored, so the match gets the general name.
    const isNameless = ids.length === 0 && fromPhones.length > 0;
    return isNameless ? { name: UNKNOWN, syncing: false, offline: true } : null;
  }
}
