/*
 * Turns the state of one match into short notes in the order they are read. A bye or a walkover
 * returns a single note before rules and points are looked up. Any other match collects its notes
 * step by step: table and judge while it is not final, then its state, the boards recorded and a
 * forfeit, with the verdict of teamResultLegality last.
 */
import type { EventState, Match, Stage } from '../../../engine/model/event';
import { findEntry, findTeamNote } from '../../../engine/model/findInEvent';
import { matchBoardRules, matchGamePoints, teamResultLegality } from '../../../engine/team/teamScoreLegality';

export type MatchNote = { text: string; tone?: 'accent' | 'amber' | 'loss' | 'wrong' };

/** What stands in small print below a match: who judges it, what is recorded, what is wrong with its result. */
export function teamMatchNotes(event: EventState, match: Match, stage: Stage, judgeName?: string): MatchNote[] {
  if (match.isBye) return [{ text: 'bye — straight through' }];
  if (match.wo) {
    const loserId = match.winnerId === match.playerAId ? match.playerBId : match.playerAId;
    // An entry that is not found shows as "—" instead of breaking the sentence.
    const loser = findEntry(event, loserId ?? '')?.displayName ?? '—';
    return [{ text: `walkover · ${loser} withdrew — the win, no boards`, tone: 'loss' }];
  }
  const rules = matchBoardRules(event, match.id);
  const { a, b } = matchGamePoints(event, match);
  const { forfeit, boards = {} } = findTeamNote(event, match.id) ?? {};
  const recorded = Object.keys(boards).length;
  // Takes the sum of both sides as the number of boards played. Only the "short" and "ok" cases
  // below use the text.
  const left = boardsAfter(a + b, rules.boards);

  const notes: MatchNote[] = [];
  if (match.status !== 'final' && match.tableNo) notes.push({ text: `table ${match.tableNo}` });
  if (match.status !== 'final') notes.push({ text: judgeName ? `📱 Judge: ${judgeName}` : 'No judge yet' });
  if (rules.repick) notes.push({ text: 'best of 5', tone: 'accent' });
  if (match.status === 'live') notes.push({ text: 'live', tone: 'accent' });
  if (match.status === 'final') notes.push({ text: 'final' });
  if (recorded > 0) notes.push({ text: `${recorded} ${recorded === 1 ? 'board' : 'boards'} recorded` });
  if (forfeit) notes.push({ text: `forfeit · ${forfeit.reason}`, tone: 'loss' });
  switch (teamResultLegality(rules, stage, event, match)) {
    case 'invalid':
      notes.push({ text: 'invalid — re-enter', tone: 'wrong' });
      break;
    case 'short':
      notes.push({ text: `${left} missing`, tone: 'amber' });
      break;
    case 'ok':
      // A swiss win can come before all boards are played. With 3-1 of 5 the higher side gives
      // "ended at 3" and board 5 is named as skipped; a forfeit has its own note already.
      if (stage === 'swiss' && !forfeit && a + b < rules.boards) {
        notes.push({ text: `ended at ${Math.max(a, b)} — ${left} skipped` });
      }
  }
  return notes;
}

/** "board 5", "boards 4–5" */
function boardsAfter(played: number, boards: number): string {
  // The first open board is played + 1. With 5 boards, 4 played leaves "board 5" and 3 played
  // leaves "boards 4–5". The range makes sense only while played is below boards.
  return played + 1 === boards ? `board ${boards}` : `boards ${played + 1}–${boards}`;
}
