/*
 * Draws how a team match stands: the full score, a one-line form for the pad, the list of boards
 * and the offer to undo the last one. It is plain rendering from what the caller passes in, with
 * no state kept here. Both forms of the score share Dots and read the same tally and toWin, so
 * they can't disagree about the boards won.
 */
import type { Side } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { TeamLogo } from '../list/TeamLogo';
import { teamMatchLabel } from '../list/teamMatchLabel';
import { SIDES } from '../pad/padState';
import { playedBoards, teamName, type TeamPlay } from './teamPlay';
import type { TeamRecord } from './teamRecord';

/**
 * Can be undefined, and the score then leaves the number out. The check there is against undefined
 * and not for a truthy value, so a 0 would still be shown.
 */
const numberOf = (match: JudgeMatch, side: Side) => (side === 'a' ? match.aNo : match.bNo);
const logoOf = (match: JudgeMatch, side: Side) => (side === 'a' ? match.aLogo : match.bLogo);

/** One for each board that wins the match, filled as they are won. */
function Dots({ won, toWin }: { won: number; toWin: number }) {
  // With 1 won of 2, place 0 is filled and place 1 stays empty; a count above toWin just fills
  // them all. Turning false into undefined removes the attribute, where React would otherwise
  // write it out as the text "false" and a selector for the bare attribute would match.
  return (
    <span className="kvt-dots" title={`${won} of ${toWin}`}>
      {Array.from({ length: toWin }, (_, place) => (
        <i key={place} data-won={place < won || undefined} />
      ))}
    </span>
  );
}

export function TeamScore({ match, play }: { match: JudgeMatch; play: TeamPlay }) {
  // The leader marks one of the two numbers at most; without a leader neither is marked.
  const { tally, leader, toWin } = play;
  return (
    <section className="kvt-teams" aria-label={teamMatchLabel(match)}>
      {SIDES.map((side) => (
        <div key={side} className="kvt-teams__team" style={{ order: side === 'a' ? 0 : 2 }}>
          <span className="kvt-teams__mark">
            <TeamLogo name={teamName(match, side)} logo={logoOf(match, side)} size={32} />
            {numberOf(match, side) !== undefined && <span className="kvt-pair__no">T{numberOf(match, side)}</span>}
          </span>
          <b>{teamName(match, side)}</b>
          <Dots won={tally[side]} toWin={toWin} />
        </div>
      ))}
      <div className="kvt-teams__tally">
        <small>Boards</small>
        <span>
          <b data-leads={leader === 'a' || undefined}>{tally.a}</b>–
          <b data-leads={leader === 'b' || undefined}>{tally.b}</b>
        </span>
      </div>
      <small className="kvt-teams__label">{teamMatchLabel(match)}</small>
    </section>
  );
}

/** The same in one line, above a player's name on the pad. */
export function TeamHead({ match, side, play }: { match: JudgeMatch; side: Side; play: TeamPlay }) {
  return (
    <span className="kvt-board__team">
      <TeamLogo name={teamName(match, side)} logo={logoOf(match, side)} size={16} initials={false} />
      <span>{teamName(match, side)}</span>
      <Dots won={play.tally[side]} toWin={play.toWin} />
    </span>
  );
}

export function PlayedBoards({ match, record, play }: { match: JudgeMatch; record: TeamRecord; play: TeamPlay }) {
  // A board without points shows "vs" between its names. If it has a winner all the same, the
  // remark about no battles follows, so it doesn't look like one still to be played.
  const boards = playedBoards(match, record, play);
  // Without this an empty list would still be there under its spoken label.
  if (boards.length === 0) return null;
  return (
    <ol className="kvt-boards" aria-label="Boards">
      {boards.map(({ n, names, points, winner }) => (
        <li key={n}>
          <span className="kvt-pair__no">B{n}</span>
          <span data-won={winner === 'a' || undefined}>{names.a}</span>
          <span className="kvt-boards__points">{points ?? ' vs '}</span>
          <span data-won={winner === 'b' || undefined}>{names.b}</span>
          {winner && !points && <small> (no battles)</small>}
        </li>
      ))}
    </ol>
  );
}

/** For a few seconds after a board was confirmed. */
export function UndoBoard({ n, team, onUndo }: { n: number; team: string; onUndo: () => void }) {
  // Keeps no time itself: the caller takes it away when the undo is no longer allowed, and must
  // pass the n that onUndo takes back.
  return (
    <div className="kvt-undo-board">
      <span>
        Board {n} recorded for <b>{team}</b>
      </span>
      <Button type="button" variant="secondary" size="sm" onClick={onUndo}>
        Undo
      </Button>
    </div>
  );
}
