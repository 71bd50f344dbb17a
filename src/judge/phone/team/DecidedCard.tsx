/*
 * Shows the winner and the board score of a decided team match and lets the judge confirm it. If
 * the match ended early it also names the skipped boards and, until the result is confirmed,
 * offers to play on. What it shows comes from match and play, and its buttons hand over to
 * actions.
 */
import type { ReactNode } from 'react';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { TeamLogo } from '../list/TeamLogo';
import type { TeamActions } from './teamActions';
import { boardRange, teamName, type TeamPlay } from './teamPlay';

type DecidedCardProps = {
  match: JudgeMatch;
  play: TeamPlay;
  /**
   * Makes the confirm button secondary but leaves it pressable, and takes Keep playing away.
   */
  isConfirmed: boolean;
  actions: TeamActions;
  children: ReactNode;
};

/** All boards are played, or one team can't be caught. Its children are the boards. */
export function DecidedCard({ match, play, isConfirmed, actions, children }: DecidedCardProps) {
  const { tally, boards, boardNo } = play;
  // The fallback only gives the card a team to name when play has no leader; with a leader it
  // changes nothing.
  const winner = play.leader ?? 'a';
  const team = teamName(match, winner);
  // The higher count comes first whichever side won: a tally of 1 for a and 2 for b reads 2–1,
  // beside b's name.
  const [high, low] = [Math.max(tally.a, tally.b), Math.min(tally.a, tally.b)];
  return (
    <Card glow>
      <div className="bx-stack">
        <div className="kvt-winner">
          <TeamLogo name={team} logo={winner === 'a' ? match.aLogo : match.bLogo} size={40} />
          <span>
            <b>{team}</b> wins {high}–{low}
          </span>
        </div>
        {children}
        {play.isEndedEarly && (
          <p>
            Ended at {high} — {boardRange(boardNo, boards)} skipped.
          </p>
        )}
        <Button
          type="button"
          size="lg"
          block
          className="kvt-main kvt-main--stays"
          variant={isConfirmed ? 'secondary' : 'primary'}
          onClick={actions.confirmResult}
        >
          <span className="kvt-cut">
            <span>
              Confirm result · {high}–{low} ·
            </span>{' '}
            <span>{team}</span>
          </span>
        </Button>
        {play.isEndedEarly && !isConfirmed && (
          <Button type="button" variant="ghost" block onClick={actions.playOn}>
            Keep playing — board {boardNo}
          </Button>
        )}
      </div>
    </Card>
  );
}
