/*
 * Offers the legal end scores of a match as chips, a forfeit for either side, and a button to
 * reopen a final match. The scores come from the rules and the stage, so there is no free entry of
 * numbers. A score or forfeit first passes mayEnter, and then the change goes through writing.run,
 * which the dialog shares for its busy state and its refusal text. Reopening does not ask
 * mayEnter.
 */
import type { EventState, Side } from '../../../engine/model/event';
import { findEntry, findTeamNote } from '../../../engine/model/findInEvent';
import {
  forfeitWinnerBoards,
  legalScoreList,
  matchBoardRules,
  matchGamePoints,
} from '../../../engine/team/teamScoreLegality';
import { Button } from '../../../kit/controls/Button';
import { OptionChip } from '../../../kit/controls/OptionChip';
import { useReadOnly } from '../../../kit/controls/ReadOnly';
import { promptText } from '../../../kit/dialogs/promptText';
import { subheadStyle } from '../../../kit/style/styleTokens';
import { isolateName } from '../../../shared/isolateName';
import type { TournamentSession } from '../../store/deskStore';
import type { SyncedAction } from '../../views/useSyncedAction';
import type { MatchPlace } from './locateMatch';
import { endRuleText, forfeitQuestion } from './teamMatchTexts';

type ResultChoiceProps = {
  t: EventState;
  store: TournamentSession;
  place: MatchPlace;
  names: Record<Side, string>;
  /** Asks first when a judge's phone has the match. */
  mayEnter: () => boolean;
  writing: SyncedAction;
};

/** Every score the match can end with, a forfeit for either side, and the way back. */
export function ResultChoice({ t, store, place, names, mayEnter, writing }: ResultChoiceProps) {
  const isReadOnly = useReadOnly();
  const { match, stage } = place;
  const rules = matchBoardRules(t, match.id);
  const forfeit = findTeamNote(t, match.id)?.forfeit;
  const points = matchGamePoints(t, match);
  const scores = legalScoreList(rules, stage);
  const isFinal = match.status === 'final';
  const forfeitBoards = forfeitWinnerBoards(rules, stage);
  // Holds the sides whose entry carries a walkover. In the swiss stage exactly one such side takes
  // the reopen button away; with none or both it stays.
  const left = [match.playerAId, match.playerBId].filter((id) => findEntry(t, id ?? '')?.walkover);
  // What was played against a team that left stands.
  const canReopen = isFinal && !(stage === 'swiss' && left.length === 1);

  // Takes the points in the order of sides a and b, although the chip puts the winner first. A
  // chip reading "Blue 2–1" with Blue as side b calls enter(1, 2).
  const enter = (a: number, b: number) => {
    if (mayEnter()) void writing.run(() => store.team.setResult(match.id, a, b));
  };
  function giveForfeit(winner: Side) {
    // Asked before the prompt, so nobody types a reason for a forfeit that is then turned down.
    if (!mayEnter()) return;
    const loser = winner === 'a' ? 'b' : 'a';
    promptText(forfeitQuestion(names[winner], names[loser], forfeitBoards), 'No-show', (reason) => {
      // null means the prompt was cancelled, and nothing is written. A blank reason is different:
      // it goes through and is stored as 'Forfeit'.
      if (reason === null) return;
      void writing.run(() => store.team.forfeit(match.id, winner, reason.trim() || 'Forfeit'));
    });
  }

  return (
    <section className="bx-stack bx-stack--tight">
      <h4 style={subheadStyle}>
        {isFinal ? 'Fix the result' : 'Enter the result'}{' '}
        <span className="bx-tmatch__rule">
          — {isFinal && writing.isBusy ? 'syncing every desk…' : endRuleText(rules, stage)}
        </span>
      </h4>
      <div className="bx-tmatch__scores">
        {[scores.filter(([a, b]) => a > b), scores.filter(([a, b]) => a < b)].map((wins, side) => (
          <div key={side} className="bx-tmatch__chips">
            {wins.map(([a, b]) => (
              <OptionChip
                key={`${a}-${b}`}
                active={isFinal && !forfeit && points.a === a && points.b === b}
                disabled={isReadOnly}
                onClick={() => enter(a, b)}
              >
                {isolateName(a > b ? names.a : names.b)} {Math.max(a, b)}–{Math.min(a, b)}
              </OptionChip>
            ))}
          </div>
        ))}
      </div>
      <div className="bx-tmatch__chips">
        {(['a', 'b'] as const).map((winner) => (
          <OptionChip key={winner} tone="loss" disabled={isReadOnly} onClick={() => giveForfeit(winner)}>
            Forfeit → {isolateName(names[winner])} wins {forfeitBoards}–0
          </OptionChip>
        ))}
        {canReopen && (
          <Button
            type="button"
            variant="secondary"
            size="sm"
            title={
              forfeit
                ? 'Withdraw the forfeit and reopen at 0–0 — the match can then be played'
                : 'Back to live — a judge can continue scoring'
            }
            onClick={() => writing.run(() => store.team.reopen(match.id))}
          >
            {forfeit ? 'Reopen at 0–0 (play it)' : 'Reopen'}
          </Button>
        )}
      </div>
    </section>
  );
}
