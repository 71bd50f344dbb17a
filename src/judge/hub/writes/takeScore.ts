import type { EventState, FinishCounts, Match } from '../../../engine/model/event';
import { resultLockOf } from '../../../engine/bracket/resultLock';
import { findMatch, isTeamEvent } from '../../../engine/model/findInEvent';
import { confirmFinalStatus, isKnownConfirm, type ConfirmFinalRecord } from '../../../engine/ops/finalConfirms';
import { matchResult } from '../../../engine/standings/matchResult';
import type { PhoneMessages } from '../../channel/messages';
import type { WriteDesk } from './writeDesk';

const MOST_POINTS = 25;

type Score = PhoneMessages['score'];
type Finishes = Pick<Score, 'finA' | 'finB'>;

/** The whole score of a match: as older phones send it, or with `reopen` and `release` from every phone. */
export function takeScore(desk: WriteDesk, write: Score): boolean | Promise<boolean> {
  const { matchId, cid, reopen, uf } = write;
  if (!matchId) return true;
  if (!findMatch(desk.event(), matchId) && !desk.session().matchGoneKind(matchId)) return desk.awaitMatch(matchId);
  if (cid && desk.queue.holds(matchId, cid)) return false;
  const undoes = reopen ? uf : undefined;
  return new Promise((resolve) => {
    desk.queue.add(matchId, {
      id: cid,
      undoes,
      run(isLastTime) {
        if (undoes && !isLastTime && isConfirmationMissing(desk, matchId, undoes)) return 'wait';
        const entering = !undoes || !desk.failedFinals.has(undoes) ? enterScore(desk, matchId, write) : undefined;
        if (entering) return entering.then(() => resolve(desk.whenStored()));
        resolve(desk.whenStored());
        return 'done';
      },
    });
  });
}

/** The judge's phone sent it first; it got lost or comes another way. */
function isConfirmationMissing(desk: WriteDesk, matchId: string, confirmId: string): boolean {
  if (desk.triedFinals.has(confirmId) || desk.failedFinals.has(confirmId)) return false;
  if (findMatch(desk.event(), matchId)?.status === 'final') return false;
  return !isKnownConfirm(desk.session().confirmFinals(matchId), confirmId);
}

/** A result that is final changes only once the other laptops were asked: then the answer is a promise. */
function enterScore(desk: WriteDesk, matchId: string, write: Score): Promise<unknown> | undefined {
  const { a, b, final = false, cid, reopen, release, uf } = write;
  if (!isScore(a) || !isScore(b) || (cid && desk.handled.has(cid))) return undefined;
  // Also when it changes nothing now: it is answered, and a late copy must not change anything either.
  if (cid) desk.handled.add(cid);
  const session = desk.session();
  const event = desk.event();
  const match = findMatch(event, matchId);
  if (isTeamEvent(event) && !reopen && !release && (final || !match || !hasScore(event, match, a, b))) {
    desk.onOldPage(write.judgeName || 'A judge');
    return undefined;
  }
  // Others play on from this result: nobody at the desk could correct it either.
  if (match?.status === 'final' && resultLockOf(event, match, session.championId)) return undefined;
  const finishes = finishesFor(event, match, { ...write, a, b }, session.confirmFinals(matchId));
  if (!finishes) return undefined;
  const options = { reopen, release, ...(!final && reopen && { uf }) };
  const entering = session.enterResult(matchId, a, b, final, finishes.finA, finishes.finB, options);
  return match?.status === 'final' ? entering : undefined;
}

const isScore = (points: number | undefined): points is number =>
  points !== undefined && points >= 0 && points <= MOST_POINTS;

function hasScore(event: EventState, match: Match, a: number, b: number): boolean {
  const { aGamePoints, bGamePoints } = matchResult(match, event.config.scoring);
  return aGamePoints === a && bGamePoints === b;
}

/** The finishes that go with the score; null when the write is older than what the match holds. */
function finishesFor(
  event: EventState,
  match: Match | undefined,
  { a, b, final, reopen, release, uf, finA, finB }: Score & { a: number; b: number },
  confirms: ConfirmFinalRecord | undefined,
): Finishes | null {
  const own = { finA, finB };
  if (!match) return own;
  const isEqual = hasScore(event, match, a, b);
  if (!final && !release) {
    const isFinal = match.status === 'final';
    if (reopen && confirmFinalStatus(isFinal, confirms, uf) !== 'go') return null;
    const isTapped = match.taps?.some(({ dead }) => !dead) ?? false;
    if ((isTapped || (reopen && isFinal)) && !isEqual) return null;
  }
  const { finishesA, finishesB } = match;
  if (finA || finB || !isEqual) return own;
  const known = (finishes: FinishCounts | null | undefined) => finishes ?? undefined;
  return { finA: known(finishesA), finB: known(finishesB) };
}
