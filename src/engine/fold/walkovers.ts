import type { Match, PlayerEntry } from '../model/event';
import { hasKnockout, isOutOfEvent, swissStageMatches } from '../model/findInEvent';
import type { AuditRecord, Fold } from './fold';

function roundRobinOver(fold: Fold): boolean {
  return fold.championId !== null || hasKnockout(fold.event);
}

/** Why walkovers are frozen, or null. */
export function roundRobinEnd(fold: Fold): string | null {
  if (!roundRobinOver(fold)) return null;
  return fold.championId === null ? 'the knockout has started' : 'the event is crowned';
}

function makeWalkover(match: Match, winnerId: string): void {
  match.wo = true;
  match.status = 'final';
  match.winnerId = winnerId;
  match.pointsA = 0;
  match.pointsB = 0;
  match.games = [];
  delete match.finishesA;
  delete match.finishesB;
  delete match.claimedBy;
  for (const tap of match.taps ?? []) tap.dead = true;
}

/** The side that a walkover entry plays against; null when neither or both left that way. */
function walkoverWinnerId(fold: Fold, { isBye, playerAId, playerBId }: Match): string | null {
  if (isBye || !playerAId || !playerBId) return null;
  const aLeft = fold.entry(playerAId)?.walkover ?? false;
  const bLeft = fold.entry(playerBId)?.walkover ?? false;
  if (aLeft === bLeft) return null;
  return aLeft ? playerBId : playerAId;
}

export function autoWalkover(fold: Fold, match: Match): void {
  const winnerId = match.status === 'final' ? null : walkoverWinnerId(fold, match);
  if (winnerId !== null) makeWalkover(match, winnerId);
}

/** A final of such a match was played before the entry left: it stays. */
export function isWalkoverPairing(fold: Fold, match: Match): boolean {
  return walkoverWinnerId(fold, match) !== null && fold.roundOf(match)?.stage === 'swiss';
}

/** Takes the entry back in once it is no longer out of the event. */
export function reinstate(fold: Fold, entry: PlayerEntry): void {
  if (entry.walkover && !isOutOfEvent(fold.event, entry.id)) clearWalkover(fold, entry);
}

/** The matches that the entry lost by walkover are open again, while the round robin runs. */
export function clearWalkover(fold: Fold, entry: PlayerEntry): void {
  if (!entry.walkover) return;
  delete entry.walkover;
  if (roundRobinOver(fold)) return;
  for (const match of swissStageMatches(fold.event)) {
    const plays = match.playerAId === entry.id || match.playerBId === entry.id;
    if (!match.wo || !plays || match.winnerId === entry.id) continue;
    match.status = 'upcoming';
    match.winnerId = null;
    delete match.wo;
    delete match.pointsA;
    delete match.pointsB;
    autoWalkover(fold, match);
  }
}

const REFUSAL = 'a walkover — results are ignored until the entry is reinstated';

/** Reports and answers true when the match is a walkover, which takes no result. */
export function refusesResults(fold: Fold, match: Match): boolean {
  if (match.wo) fold.report('ignored', `match ${match.id}: ${REFUSAL}`);
  return match.wo === true;
}

export const isRefusedByWalkover = ({ detail }: AuditRecord) => detail.endsWith(REFUSAL);
