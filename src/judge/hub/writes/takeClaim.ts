/*
 * Gives a match to the judge who opened it and, where needed, writes that claim into the event
 * along with the score the match already shows. The desk's claims change first; the event write
 * follows only for an upcoming match, or for a live one whose stored claim names another judge.
 */
import { findMatch } from '../../../engine/model/findInEvent';
import { matchResult } from '../../../engine/standings/matchResult';
import type { PhoneMessages } from '../../channel/messages';
import type { WriteDesk } from './writeDesk';

/** A judge opened a match to score it. `re`: the phone has been away and repeats its claim. */
export function takeClaim(desk: WriteDesk, { matchId, judgeId: id, judgeName: name, re }: PhoneMessages['claim']) {
  if (!matchId || !id) return;
  const session = desk.session();
  const event = desk.event();
  const match = findMatch(event, matchId);
  if (!match) {
    if (!session.matchEverPaired(matchId)) desk.awaitMatch(matchId);
    return;
  }
  const { claimedBy, lastHolder, claim } = desk.claims;
  const holder = claimedBy(matchId);
  if (holder?.id === id) return;
  // A repeated claim gives way if someone else has the match or had it last. With neither known,
  // `{ id }` stands in for the sender and the claim passes.
  if (re && (holder ?? lastHolder(matchId) ?? { id }).id !== id) return;
  claim(matchId, { id, name });

  const isTakenOver = match.status === 'live' && match.claimedBy !== undefined && match.claimedBy.id !== id;
  if (match.status !== 'upcoming' && !isTakenOver) return;
  const { aGamePoints, bGamePoints } = matchResult(match, event.config.scoring);
  const { finishesA, finishesB } = match;
  void session.enterResult(matchId, aGamePoints, bGamePoints, false, finishesA ?? undefined, finishesB ?? undefined, {
    claim: { id, name },
    ...(isTakenOver && { claimOnly: true }),
  });
}
