/*
 * Makes a result final once the desk's score equals the one the judge saw. takeFinal answers a
 * repeat from `desk.finals` and queues a new confirmation under its match; confirm runs from that
 * queue and returns 'wait' while taps are pending. Answers kept in `desk.finals` go out only after
 * whenStored gives true. A differing score is told at once and not kept, so the same cid can be
 * tried again.
 */
import { findMatch, findTeamNote, isTeamEvent } from '../../../engine/model/findInEvent';
import {
  isKnownConfirm,
  MAX_REFOLDS,
  PENDING_TAP_HOLD_MS,
  pendingTapDecision,
} from '../../../engine/ops/finalConfirms';
import { matchResult } from '../../../engine/standings/matchResult';
import { roundOfMatch } from '../../../engine/team/boardRules';
import { checkTeamScoreEntry, matchBoardRules, oddScoreWarning } from '../../../engine/team/teamScoreLegality';
import { VOID_REASONS, type PhoneMessages } from '../../channel/messages';
import type { Final2Reply } from '../startJudgeHub';
import type { FinalAnswer, WriteDesk } from './writeDesk';

type Final = PhoneMessages['final2'];

const counted: FinalAnswer = (reply) => reply.ack();

/** A judge confirms the score of a match. It becomes final only as the judge saw it. */
export function takeFinal(desk: WriteDesk, write: Final, reply: Final2Reply) {
  const { cid, matchId, expectA, expectB } = write;
  if (!cid) return;
  if (!matchId || expectA === undefined || expectB === undefined) return reply.ackVoid(false);
  // The kept answer is a function, so a repeat is answered through its own `reply` and not through
  // the one that came with the first copy.
  const answered = desk.finals.get(cid);
  if (answered) return whenStored(desk, () => answered(reply));
  if (desk.queue.holds(matchId, cid)) return desk.queue.askAgain();
  const final = { ...write, cid, matchId, expectA, expectB };
  desk.queue.add(matchId, { id: cid, run: (isLastTime) => confirm(desk, final, reply, isLastTime) });
}

function whenStored(desk: WriteDesk, say: () => void) {
  void desk.whenStored().then((isStored) => {
    if (isStored) say();
  });
}

type SoundFinal = Final & { cid: string; matchId: string; expectA: number; expectB: number };

function confirm(desk: WriteDesk, write: SoundFinal, reply: Final2Reply, isLastTime: boolean): 'done' | 'wait' {
  const { cid, matchId, expectA, expectB } = write;
  const session = desk.session();
  const event = desk.event();
  const match = findMatch(event, matchId);

  const answer = (say: FinalAnswer) => {
    // Kept before storing is done: a repeat that arrives in between finds it and does not run the
    // confirmation a second time.
    desk.finals.set(cid, say);
    whenStored(desk, () => say(reply));
    return 'done' as const;
  };

  if (!match) {
    const kind = session.matchGoneKind(matchId);
    if (!kind) {
      desk.awaitMatch(matchId);
      return 'done';
    }
    desk.failedFinals.add(cid);
    if (expectA >= 0 && expectB >= 0) void session.enterResult(matchId, expectA, expectB);
    // A kind that VOID_REASONS does not list is left out, and the phone gets the void answer
    // without a reason.
    const reason = VOID_REASONS.find((cause) => cause === kind);
    return answer((to) => to.ackVoid(kind === 'refused', reason));
  }

  // From here on takeScore no longer waits for this confirmation before it undoes it, even if the
  // run ends in 'wait'.
  desk.triedFinals.add(cid);
  const { aGamePoints: a, bGamePoints: b } = matchResult(match, event.config.scoring);
  const isEqual = a === expectA && b === expectB;
  const scoreIs = () => {
    desk.failedFinals.add(cid);
    reply.scoreIs(a, b);
    return 'done' as const;
  };
  // If the match is final at 4–2, a confirmation that expects 4–2 is counted, while one that
  // expects 4–3 is told 4–2.
  if (match.status === 'final') return isEqual ? answer(counted) : scoreIs();
  // This confirmation ended the match once, and that was taken back.
  if (isKnownConfirm(session.confirmFinals(matchId), cid)) return answer(counted);

  if (isTeamEvent(event)) {
    const stage = roundOfMatch(event, matchId)?.stage ?? 'swiss';
    const rules = matchBoardRules(event, matchId);
    const hasForfeit = findTeamNote(event, matchId)?.forfeit !== undefined;
    const legality = checkTeamScoreEntry(rules, stage, expectA, expectB, hasForfeit);
    if (legality !== 'ok') {
      const why = oddScoreWarning(rules, stage, expectA, expectB, legality);
      desk.onOldPage(write.judgeName || 'A judge', why ?? undefined);
      return 'done';
    }
  }

  // Taps that this desk has taken are in the event, or never will be.
  const taps = { seen: desk.seenTaps, dropped: desk.droppedTaps };
  const heldMs = isLastTime ? PENDING_TAP_HOLD_MS : 0;
  if (pendingTapDecision(write.pend, match, taps, MAX_REFOLDS, heldMs) === 'hold') return 'wait';
  // Compared only after the decision on pending taps, because a tap still on its way may be what
  // makes the two scores agree.
  if (!isEqual) return scoreIs();
  const { finishesA, finishesB } = match;
  void session.enterResult(matchId, a, b, true, finishesA ?? undefined, finishesB ?? undefined, { fc: cid });
  // An earlier try with this cid may have ended in scoreIs. Left in the set, it would make
  // takeScore skip a reopen that names this confirmation in `uf`.
  desk.failedFinals.delete(cid);
  return answer(counted);
}
