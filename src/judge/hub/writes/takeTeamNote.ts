/*
 * Applies what a judge noted about a team match: the lineup, a board's result and the claim on the
 * next board. A cid is taken once. verdictOn then weighs the board against earlier stamps and
 * against who has the match, and only 'apply' lets it in; the lineup is written whatever the
 * verdict, while a stale board also costs the note its `nx` claim. What remains goes through
 * judgeTeamNote, and a recorded board can lead to a lineup warning at the desk.
 */
import type { Side, TeamEvent } from '../../../engine/model/event';
import { findMatch, findTeam, findTeamNote, isTeamEvent } from '../../../engine/model/findInEvent';
import { validateLiveBoardClaim } from '../../../engine/feed/liveBoards';
import { boardWriteStamp, isStaleBoardWrite } from '../../../engine/ops/boardWrites';
import { checkPayload, type Payload } from '../../../engine/ops/formats';
import { boardOf } from '../../../engine/team/boardRules';
import { lineupWarnings } from '../../../engine/team/lineupRules';
import { cutText } from '../../../shared/cutText';
import type { PhoneMessages } from '../../channel/messages';
import { holderOf, type WriteDesk } from './writeDesk';

type Note = PhoneMessages['teamNote'];
type Board = NonNullable<Payload<'TEAM_NOTE'>['board']>;

/** What a judge wrote down about a team match: who plays, how a board ended, and who plays the next one. */
export function takeTeamNote(desk: WriteDesk, write: Note): boolean | Promise<boolean> {
  const { cid, matchId, judgeId, judgeName, lineup, nx } = write;
  if (!cid || !matchId) return true;
  const session = desk.session();
  const event = desk.event();
  const match = findMatch(event, matchId);
  if (!match && !session.matchEverPaired(matchId)) return desk.awaitMatch(matchId);
  if (desk.handled.has(cid)) return desk.whenStored();
  // Marked even if nothing is written below: a repeat must not be judged anew, when the holder may
  // have changed and the verdict with it.
  desk.handled.add(cid);
  if (!match || !isTeamEvent(event)) return true;

  const stamp = boardWriteStamp({ ...write, jid: judgeId });
  const sent = boardIn(write);
  const verdict = sent && verdictOn(desk, matchId, sent, stamp);
  const board = verdict === 'apply' ? sent : undefined;
  // Clearing a board is written too, but records none: `recordsBoard` is then null and no lineup
  // warning follows.
  const isRecorded = board && !('clear' in board);
  // Of a board refused because of the holder, only its number is written, as `nb`, and only if the
  // stamp has `o` or `cid`.
  const refused = verdict === 'holder' && ('o' in stamp || 'cid' in stamp) ? sent!.n : undefined;

  if (nx && verdict !== 'stale' && session.liveNow.isLiveNowOn(event.id)) {
    // The board from this same note is passed along, because judgeTeamNote has not been called yet
    // and `event` was read before it.
    const sender = { holderId: holderOf(desk, matchId), senderId: judgeId, recordsBoard: isRecorded ? board.n : null };
    const claim = validateLiveBoardClaim(event, matchId, nx, sender);
    if (claim) session.liveNow.setLiveBoardClaim(event.id, matchId, claim);
  }
  if (!lineup && !board && !refused) return true;

  const by = cutText(judgeName, 80) || 'Judge';
  session.judgeTeamNote({
    matchId,
    ...(lineup && { lineup }),
    ...(board && { board }),
    ...(refused && { nb: refused }),
    ...((board || refused) && stamp),
    by,
  });
  if (isRecorded) warnOfLineup(desk, matchId, board.n, judgeName || 'A judge');
  return desk.whenStored();
}

/** The board as the event can hold it. */
function boardIn({ board, matchId }: Note): Board | undefined {
  if (!board) return undefined;
  const { n, clear, a = '', b = '' } = board;
  // A clearing note is cut down to its number and the flag, so points sent with it play no part.
  // If the check yields nothing, the board is undefined and takeTeamNote goes on with the lineup
  // and `nx`.
  return checkPayload('TEAM_NOTE', { matchId, board: clear ? { n, clear } : { ...board, a, b } })?.board;
}

/** "stale": this judge has sent a later one. "holder": a board that stands is changed by its judge, or who has the match. */
function verdictOn(
  desk: WriteDesk,
  matchId: string,
  board: Board,
  stamp: ReturnType<typeof boardWriteStamp>,
): 'apply' | 'stale' | 'holder' {
  const session = desk.session();
  // Asked first, so an outdated write is stale even when its sender has the match.
  if (isStaleBoardWrite(session.boardNoteStamps(), { matchId, board, ...stamp })) return 'stale';
  const holder = holderOf(desk, matchId);
  const stands = boardOf(findTeamNote(desk.event(), matchId), board.n) !== undefined;
  // If one judge has the match and another wrote board 2, both may change board 2, but a third may
  // not. With no holder known, or a board not yet recorded, nobody is refused.
  const isOthers = holder !== undefined && holder !== stamp.jid && session.boardWriter(matchId, board.n) !== stamp.jid;
  return stands && isOthers ? 'holder' : 'apply';
}

/** In a best-of-5 final, boards 4 and 5 are played by members of the lineup, nobody a third time. */
function warnOfLineup(desk: WriteDesk, matchId: string, board: number, judge: string) {
  // The cast and the `!` below rely on takeTeamNote, which has returned by now for other events
  // and for a missing match.
  const event = desk.event() as TeamEvent;
  const match = findMatch(event, matchId)!;
  const nameOf = (side: Side, mid: string) => {
    const team = findTeam(event, (side === 'a' ? match.playerAId : match.playerBId) ?? '');
    return team?.members.find((member) => member.mid === mid)?.name ?? 'a player';
  };
  // Warnings on other boards are left out, so recording board 5 does not repeat what was said
  // about board 4.
  const items = lineupWarnings(event, match, findTeamNote(event, matchId) ?? {})
    .filter(({ n }) => n === board)
    .map(({ side, mid, kind }) => {
      return `${nameOf(side, mid)} (${kind === 'reserve' ? 'did not play boards 1–3' : 'a third board'})`;
    });
  if (items.length === 0) return;
  desk.onLineupWarning(
    `${judge} recorded board ${board} of the best-of-5 final with ${items.join(' and ')} — check it with the captains (Knockout tab → the final).`,
  );
}
