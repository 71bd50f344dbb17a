/*
 * Draws the scoring screen for one board of a team match. The pad, the winner and the clinched
 * side come from play, and presses go out through actions. The main button confirms the board, or
 * offers to end a decided match early. Two dialogs share one state, so at most one is open: giving
 * a board without battles, and ending the match. The notices are worked out afresh from play and
 * record on each render.
 */
import { useState, type ReactNode } from 'react';
import { BOARD_FINISH_POINTS, BOARD_FIRST_TO } from '../../../engine/team/boardRules';
import { comboText } from '../../../gear/comboText';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { mutedTextStyle, textButtonStyle } from '../../../kit/style/styleTokens';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { Notice } from '../frame/mainNotice';
import { teamMatchLabel } from '../list/teamMatchLabel';
import { Pad } from '../pad/Pad';
import { SIDES } from '../pad/padState';
import type { TeamActions } from './teamActions';
import { boardRange, teamName, type TeamPlay } from './teamPlay';
import type { TeamRecord } from './teamRecord';
import { TeamHead } from './TeamScore';

type BoardPadProps = {
  match: JudgeMatch;
  record: TeamRecord;
  play: TeamPlay;
  actions: TeamActions;
  notices: (Notice | null)[];
  /** For a few seconds the last board can be taken back. */
  undo: ReactNode;
  /** The boards so far. */
  children: ReactNode;
};

/** One board: the pad of a 1v1 match, with what is special about teams around it. */
export function BoardPad({ match, record, play, actions, notices, undo, children }: BoardPadProps) {
  // Which dialog was asked for, with null for none. Each button that acts clears it before calling
  // the action, so the dialog doesn't stay open over the next board.
  const [asked, setAsked] = useState<'end' | 'missing' | null>(null);
  const { boardNo: n, boards, pad, taps, clinched } = play;
  const names = { a: play.playerOn('a', n).name, b: play.playerOn('b', n).name };
  // Ending early needs a clinched side and a ck of exactly 1. It is worked out on each render, so
  // it also closes the question below if it stops being true.
  const canEnd = clinched !== null && match.ck === 1;
  const { winner } = pad;
  // These two are used only for the larger and the smaller number on the confirm button, so it
  // reads 4–2 whether a or b has the 4.
  const [a, b] = SIDES.map((side) => pad.sides[side].points) as [number, number];
  return (
    <>
      <Pad
        names={names}
        pad={pad}
        finishPoints={BOARD_FINISH_POINTS}
        notices={[...notices, clinchNotice(match, play), overtakenNotice(record, play), decksNotice(play, names)]}
        heads={{
          a: <TeamHead match={match} side="a" play={play} />,
          b: <TeamHead match={match} side="b" play={play} />,
        }}
        middle={
          <>
            Board <b>{n}</b> of {boards}
          </>
        }
        noUndo="↶ Undo last battle"
        undoSlot={undo}
        onTap={actions.tap}
        onUndo={actions.undoBattle}
      >
        {canEnd && !winner ? (
          <Button type="button" size="lg" block className="kvt-main" onClick={() => setAsked('end')}>
            End match now — skip {boardRange(n, boards)}
          </Button>
        ) : (
          <Button
            type="button"
            size="lg"
            block
            className="kvt-main"
            disabled={!winner}
            onClick={() => winner && actions.confirmBoard(n, winner)}
          >
            {winner ? (
              <span className="kvt-cut">
                <span>
                  Board {n} to {names[winner]}
                </span>{' '}
                <span>
                  {Math.max(a, b)}–{Math.min(a, b)} · Confirm
                </span>
              </span>
            ) : (
              `Tap finishes · first to ${BOARD_FIRST_TO}`
            )}
          </Button>
        )}
      </Pad>
      <p style={{ ...mutedTextStyle, textAlign: 'center' }}>{teamMatchLabel(match)}</p>
      {children}
      <button
        type="button"
        // Without its room the page would be shorter, and the buttons above would move.
        style={{ ...textButtonStyle, visibility: taps.length > 0 ? 'hidden' : undefined }}
        onClick={() => setAsked('missing')}
      >
        Player missing? Give this board without battles
      </button>
      {asked === 'missing' && (
        <ModalDialog title={`Board ${n} without battles`} onClose={() => setAsked(null)} width={440}>
          <div className="bx-stack">
            <p>Player missing or board forfeited? The board goes to the other team, with no battles recorded.</p>
            {SIDES.map((side) => (
              <Button
                key={side}
                type="button"
                variant="secondary"
                size="lg"
                block
                className="kvt-main"
                onClick={() => {
                  // The third argument marks the board as given without battles, and the side
                  // comes from the button pressed, not from the pad, which has no winner here.
                  setAsked(null);
                  actions.confirmBoard(n, side, true);
                }}
              >
                <span className="kvt-cut">
                  <span>Board to</span> <span>{teamName(match, side)}</span>
                </span>
              </Button>
            ))}
            <Button type="button" variant="ghost" block onClick={() => setAsked(null)}>
              Cancel
            </Button>
          </div>
        </ModalDialog>
      )}
      {asked === 'end' && canEnd && (
        <EndQuestion
          play={play}
          onEnd={() => {
            // The early end is sent only from this answer; the main button merely opens the
            // question.
            setAsked(null);
            actions.endEarly();
          }}
          onClose={() => setAsked(null)}
        />
      )}
    </>
  );
}

/**
 * Tells that the match is decided and what becomes of the remaining boards. Where ck is set the
 * text offers to end it now, otherwise it says that the current board is still played.
 */
function clinchNotice(match: JudgeMatch, { clinched, boardNo }: TeamPlay): Notice | null {
  if (!clinched) return null;
  const rest = match.ck
    ? 'every board is still played for the stats, or end it now.'
    : `board ${boardNo} is still played: every board counts in the groups.`;
  return { tone: 'win', text: `${teamName(match, clinched)} has won the match — ${rest}` };
}

/** The desk entered the board that was being scored here. */
function overtakenNotice({ cur, sent }: TeamRecord, { boardNo, taps }: TeamPlay): Notice | null {
  // Each condition rules out a false alarm. Battles must have been tapped here for an earlier
  // board, this phone must have no sent entry for it, and the current board must still be
  // untouched. With taps kept for board 2 while play is at board 3 and nothing sent for 2, the
  // notice shows; the first tap on board 3 removes it.
  if (!cur || cur.taps.length === 0 || cur.n >= boardNo || sent?.[cur.n] || taps.length > 0) return null;
  return { tone: 'amber', text: `The desk has recorded board ${cur.n}. The battles tapped here for it don't count.` };
}

/** Before the first battle: what should be on the table. */
function decksNotice({ taps, boardNo, deckOn }: TeamPlay, names: Record<'a' | 'b', string>): Notice | null {
  const decks = SIDES.map((side) => ({ name: names[side], combos: deckOn(side, boardNo) }));
  // The notice goes with the first battle, and doesn't come at all when neither deck is known. If
  // just one is missing it still shows, with a dash in that player's section.
  if (taps.length > 0 || decks.every(({ combos }) => combos.length === 0)) return null;
  return {
    tone: 'plain',
    text: 'Check both decks before the first battle ›',
    more: (
      <div className="bx-stack">
        {decks.map(({ name, combos }, place) => (
          <section key={place}>
            <b>Deck · {name}</b>
            {combos.map((combo, at) => (
              <div key={at}>{comboText(combo) || '—'}</div>
            ))}
            {combos.length === 0 && <div>—</div>}
          </section>
        ))}
      </div>
    ),
  };
}

type EndQuestionProps = { play: TeamPlay; onEnd: () => void; onClose: () => void };

/**
 * Asks before the rest of the match is skipped. The score is the tally with the higher number
 * first, so it doesn't tell which team leads. If the current board already has taps, an extra line
 * warns that those battles are not recorded. Closing the dialog and the second button both lead to
 * onClose and change nothing in the match.
 */
function EndQuestion({ play: { tally, boardNo, boards, taps }, onEnd, onClose }: EndQuestionProps) {
  const score = `${Math.max(tally.a, tally.b)}–${Math.min(tally.a, tally.b)}`;
  return (
    <ModalDialog title="End the match early" onClose={onClose} width={440}>
      <div className="bx-stack">
        <p>
          End the match now at {score} and skip {boardRange(boardNo, boards)}?
        </p>
        {taps.length > 0 && <p>Board {boardNo}'s battles so far are not recorded.</p>}
        <p>You can still keep playing until you confirm.</p>
        <Button type="button" size="lg" block onClick={onEnd}>
          End match now
        </Button>
        <Button type="button" variant="ghost" block onClick={onClose}>
          Keep playing
        </Button>
      </div>
    </ModalDialog>
  );
}
