/*
 * Shows which captains have still to set something and holds START back until both sides count as
 * set. One card serves two moments: play.needsPick switches the texts, the test for being set and
 * the start action between whole lineups and the single pick for an extra board. It keeps no
 * state; a captain's button only reports its side through onArrange. The card tells that something
 * is set, but not what, because both teams may see it.
 */
import type { Side } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { mutedTextStyle } from '../../../kit/style/styleTokens';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { TeamLogo } from '../list/TeamLogo';
import { SIDES } from '../pad/padState';
import type { TeamActions } from './teamActions';
import { teamName, type TeamPlay } from './teamPlay';

type CaptainsCardProps = {
  match: JudgeMatch;
  play: TeamPlay;
  actions: TeamActions;
  onArrange: (side: Side) => void;
};

/** Before a match both captains set their lineups, and before each extra board of a long final who plays it. */
export function CaptainsCard({ match, play, actions, onArrange }: CaptainsCardProps) {
  const { needsPick: isPick, boardNo: n, boards, lineup, hasRoster } = play;
  // In pick mode the question is about board n alone, so a pick made for an earlier extra board
  // doesn't count for this one.
  const isSet = (side: Side) => (isPick ? play.isBoardSet(side, n) : play.isOrdered(side));
  // The first side in SIDES order that isn't set, or undefined when both are. It gets the primary
  // button, and START is enabled only when there is none. A side without a roster has no button
  // here, so START relies on play counting such a side as set.
  const next = SIDES.find((side) => !isSet(side));
  // Only lineups can be known elsewhere: with 2 boards played and no pick needed the amber text
  // shows, while an extra board's pick leaves it out whatever the count.
  const isKnownElsewhere = !isPick && (play.played > 0 || match.lu === 1);
  return (
    <Card title={isPick ? `Captains pick — Board ${n}` : 'Lineups'}>
      <div className="bx-stack">
        {isKnownElsewhere && (
          <p className="kvt-tell kvt-tell--amber">
            This phone doesn't have this match's lineups. Boards already played stay as recorded and their players are
            locked — ask both captains only for the boards still to play.
          </p>
        )}
        <p>
          {isPick
            ? `This final is best of ${boards}. Hand the phone to each captain in turn: they pick, privately, who plays board ${n} — one of the ${lineup} who played boards 1–${lineup}. The reserve can't come in; nobody plays more than twice.`
            : 'Hand the phone to each captain in turn (or ask them), privately. The other team must not see the order.'}
        </p>
        {SIDES.map((side) => {
          const team = teamName(match, side);
          // A set side can still be changed until START. With a set and b not, in lineup mode, a
          // shows a secondary Redo and b a primary Arrange.
          const act = isSet(side) ? 'Redo' : isPick ? 'Pick' : 'Arrange';
          // The spoken label carries the team, since the visible word alone can be the same on
          // both teams' buttons.
          const label = isPick ? `${act} board ${n} for ${team}` : `${act} ${team}`;
          return (
            <div key={side} className="kvt-captain">
              <TeamLogo name={team} logo={side === 'a' ? match.aLogo : match.bLogo} size={32} />
              <span className="kvt-captain__team">
                <b>{team}</b>
                {!hasRoster(side) ? (
                  <span style={mutedTextStyle}>no roster — boards by number</span>
                ) : isSet(side) ? (
                  <Badge tone="win">{isPick ? '✓ pick set · hidden' : '✓ order set · hidden'}</Badge>
                ) : (
                  <span style={mutedTextStyle}>{isPick ? 'not picked' : 'not arranged'}</span>
                )}
              </span>
              {hasRoster(side) && (
                <Button
                  type="button"
                  variant={side === next ? 'primary' : 'secondary'}
                  aria-label={label}
                  onClick={() => onArrange(side)}
                >
                  {act}
                </Button>
              )}
            </div>
          );
        })}
        <Button
          type="button"
          size="lg"
          block
          className="kvt-main kvt-main--stays"
          disabled={next !== undefined}
          onClick={isPick ? actions.startExtraBoard : actions.start}
        >
          ▶ START — Board {n}
        </Button>
      </div>
    </Card>
  );
}
