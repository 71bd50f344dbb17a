/*
 * Decides how one match is shown at the desk: read-only, live scoring, or correcting. The board
 * comes from the match, while a draft holds what was typed over it; the two together choose the
 * view and the heading. After each render the draft is written to or removed from the saved state,
 * so an unfinished correction can be picked up when the panel is opened again. Live taps go to the
 * session one by one, whereas results and corrections go through `enterResult` as whole scores.
 * Leaving by the button first asks `mayCloseMatch`, while a successful save closes directly.
 */
import { useEffect, useState } from 'react';
import type { EventState, Match, Side } from '../../../engine/model/event';
import { matchWinner } from '../../../engine/standings/matchResult';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { hintTextStyle } from '../../../kit/style/styleTokens';
import type { TournamentSession } from '../../store/deskStore';
import { Refusal } from '../Refusal';
import type { SyncedAction } from '../useSyncedAction';
import { CorrectedScore, type Save } from './CorrectedScore';
import { dropScorerState, saveScorerState, useSavedScorerState } from './correctionMemory';
import { DELETED_HINT, lockText } from './DeskScorePanel.texts';
import { LiveScore } from './LiveScore';
import { mayCloseMatch, settleCorrection, useUnsavedCorrection } from './mayLeaveCorrection';
import { boardOf, startCorrection, type Correction } from './scoreCorrection';
import { ScoreView, type SideFinishes } from './ScoreView';
import { useScoredMatch } from './useScoredMatch';

/**
 * The layout follows the width of the panel, not of the window: `.bx-score` is the container that
 * the 360px and 361px queries measure. Rules that must win over the shared button styles carry a
 * second class in their selector.
 */
const SHEET = `
.bx-score { container-type: inline-size; display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-2); padding: var(--space-2) 12px 12px; }
/* Both names stand large below it. */
.bx-score-card .bx-card__title {
  overflow: hidden; color: var(--text-2); font-family: var(--font-sans); font-size: var(--text-sm); font-weight: var(--weight-semibold);
  letter-spacing: 0; text-overflow: ellipsis; text-transform: none; white-space: nowrap;
}
.bx-score__sides { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(400px, 100%), 1fr)); gap: var(--space-3) var(--space-4); }
/* Each side is closed: beside each other, the points of one would be read as the other's. */
.bx-score__side {
  min-width: 0; margin: 0; padding: 6px 12px 4px; border: 1px solid var(--line); border-radius: var(--radius-md); background: var(--surface-raised);
}
.bx-score__side--ahead { border-color: var(--accent-text); }
.bx-score__head { display: flex; align-items: center; gap: 0 var(--space-2); min-height: 44px; }
/* "Win" follows the name in its line, and the undo button is as wide with a finish as without: a tap moves nothing. */
.bx-score__who { flex: 1; min-width: 0; line-height: 22px; }
.bx-score__who .bx-badge { vertical-align: top; }
.bx-score__name { margin-right: var(--space-2); vertical-align: top; overflow-wrap: anywhere; font-size: var(--text-lg); font-weight: var(--weight-bold); }
.bx-score__head .bx-btn { flex: none; justify-content: flex-end; min-width: 96px; }
.bx-score__points {
  min-width: 36px; font-family: var(--font-display); font-size: 40px; font-weight: var(--weight-bold);
  font-variant-numeric: tabular-nums; line-height: 1; text-align: right;
}
.bx-score__side--ahead .bx-score__points { color: var(--accent-text); }
/* Tells a changed score to whoever listens to the page. */
.bx-score__spoken { position: absolute; width: 1px; height: 1px; margin: 0; overflow: hidden; clip-path: inset(50%); }
.bx-score__taps { display: grid; margin-top: 4px; grid-template-columns: repeat(4, minmax(0, 1fr)); gap: 6px; }
.bx-score .bx-score__tap { height: auto; min-height: 48px; padding: 4px 2px; font-size: 13px; letter-spacing: 0; line-height: 1.3; white-space: normal; }
.bx-score .bx-score__penalty { grid-column: 1 / -1; min-height: 32px; font-size: 12px; }
@container (max-width: 360px) {
  /* The name has a line of its own, above the score. */
  .bx-score__head { flex-wrap: wrap; }
  .bx-score__who { display: contents; }
  .bx-score__name { flex: 1 0 100%; font-size: var(--text-md); }
  .bx-score__head .bx-btn { margin-left: auto; }
  /* All four say their points on a second line, not only the long ones. */
  .bx-score .bx-score__tap:not(.bx-score__penalty) { font-size: 12px; }
  .bx-score__tap span span { display: block; }
}
.bx-score__line { display: flex; flex-wrap: wrap; align-items: center; gap: var(--space-2) var(--space-4); }
.bx-score__line > .bx-btn--ghost { margin-left: -13px; }
/* With a long name, too, the undo button stays in its line. */
@container (min-width: 361px) {
  .bx-score__line { flex-wrap: nowrap; }
  .bx-score__line > .bx-btn--ghost:first-child { min-width: 0; }
  .bx-score__line > :last-child { flex: none; }
}
.bx-score__notice { margin: 0; padding: var(--space-2) var(--space-3); border-left: 3px solid var(--info); background: var(--info-soft); font-size: var(--text-sm); }
.bx-score__notice--correct { border-color: var(--draw); background: var(--draw-soft); }
/* As high with a long name on two lines as before there is a winner: nothing moves under the finger. */
.bx-score .bx-score__confirm { height: auto; min-height: 56px; padding-block: 7px; font-size: 16px; line-height: 1.2; white-space: normal; text-wrap: balance; }
`;

type DeskScorePanelProps = {
  session: TournamentSession;
  match: Match;
  editable: boolean;
  /** Stands in place of the controls while the match is read-only. */
  lockedHint?: string;
  /** Lets the desk change how many points win this match. */
  raceAdjustable?: boolean;
  /** How a result that was final is changed. Kept outside, as another laptop may move the match to another list. */
  correcting: SyncedAction;
  /**
   * Told true after a saved result and false when the panel was merely left.
   */
  onClose: (isSaved: boolean) => void;
};

/** Scores and corrects one match at the desk. Give it the match's id as its key. */
export function DeskScorePanel(props: DeskScorePanelProps) {
  // The fixed id keeps the sheet from being added again on each render.
  injectStyleOnce('bx-score-style', SHEET);
  // A match with an open place cannot be scored. The check sits outside `ScorePanel` so that its
  // hooks never run conditionally.
  return props.match.playerAId && props.match.playerBId ? <ScorePanel {...props} /> : null;
}

/** A final match can only be corrected; a live one is scored until the organizer wants to type over its score. */
function ScorePanel(props: DeskScorePanelProps) {
  const { session, match, editable, lockedHint, raceAdjustable = false, correcting } = props;
  const { tournament } = session;
  const scored = useScoredMatch(match, session, raceAdjustable);
  const { names } = scored;
  const board = boardOf(match, tournament);
  // The saved state only seeds the first render; later changes of the match id would not reload
  // it, hence the key the panel needs.
  const [draft, setDraft] = useState<Correction | null>(useSavedScorerState(match.id));
  // A final match counts as correcting without a draft, while a live one needs the organizer to
  // have asked for it.
  const isCorrecting = editable && (match.status === 'final' || draft?.correcting === true);
  // An untouched correction follows the board.
  const correction = draft?.dirty ? draft : startCorrection(match.id, board, draft?.correcting ?? false);

  // Runs after every render, having no dependency list, so the memory keeps up with each edit. A
  // final result that was opened but not changed is dropped rather than saved. While the match is
  // read-only, the memory is left alone, so a lock that comes and goes does not erase a
  // correction.
  useEffect(() => {
    if (!editable) return;
    if (isCorrecting && (correction.dirty || correction.correcting)) saveScorerState(correction);
    else dropScorerState(match.id);
  });

  // A draft in a read-only match does not count as unsaved typing, since it can no longer be saved
  // there.
  const isTypedOver = isCorrecting && correction.dirty;
  // Reports the state that leaving has to respect, with a running save ranking above typed
  // changes, and hands over `leave` as the way out.
  useUnsavedCorrection(match.id, correcting.isBusy ? 'saving' : isTypedOver ? 'typed' : null, leave);

  // Ends the correction but keeps the panel open: without a draft, a live match falls back to live
  // scoring.
  function leaveCorrection() {
    dropScorerState(match.id);
    setDraft(null);
  }

  // Clears both the saved draft and the unsaved mark before telling the parent, so nothing of a
  // finished correction outlives the panel.
  function close(isSaved: boolean) {
    dropScorerState(match.id);
    settleCorrection(match.id);
    props.onClose(isSaved);
  }

  // The guarded way out, used by the Close button; `mayCloseMatch` can refuse it.
  function leave() {
    if (mayCloseMatch(match.id)) close(false);
  }

  // Totals and finishes are passed as a, then b, with the final flag between them; all three kinds
  // of save share this one call.
  const enterResult = (isFinal: boolean, a: number, b: number, finishes: SideFinishes) =>
    session.enterResult(match.id, a, b, isFinal, finishes.a, finishes.b);

  /** A first result stands at once, and its panel goes before the match moves to another list. */
  const saveResult: Save = (...score) => {
    // The promise is deliberately not awaited, as the panel is already closed by then.
    close(true);
    void enterResult(true, ...score);
  };
  // Closes only when the run succeeds. Otherwise the panel stays open with the draft, and the
  // refusal is shown below the confirm button.
  const saveCorrection: Save = async (...score) => {
    if (await correcting.run(() => enterResult(true, ...score))) close(true);
  };

  // Read-only is checked first, so a match that gets locked during a correction shows the board
  // again, along with the typed score that was not saved.
  function scorer() {
    if (!editable) {
      const finishes = { a: board.finA ?? undefined, b: board.finB ?? undefined };
      // A read-only view takes the winner from the standings logic, not from who reached the
      // target score.
      const winner = resultWinner(match, tournament);
      return (
        <ScoreView scored={scored} score={board} finishes={finishes} winner={winner} controls={null}>
          <Refusal text={correcting.refusal} />
          {draft?.dirty && <Refusal text={`Your correction to ${draft.aScore}–${draft.bScore} was not saved.`} />}
          <p style={hintTextStyle}>{lockText(session.deletedInCloud ? DELETED_HINT : lockedHint)}</p>
        </ScoreView>
      );
    }
    // Live taps need no draft; asking to correct creates one from the present board with
    // `correcting` set, which switches the view.
    if (!isCorrecting) {
      return (
        <LiveScore
          scored={scored}
          board={board}
          onDelta={(tap) => session.deskDelta(match.id, tap)}
          onConfirm={saveResult}
          onCorrect={() => setDraft(startCorrection(match.id, board, true))}
        />
      );
    }
    // The correction is dropped before the save is sent, so the panel returns to live scoring
    // without waiting.
    const saveLive: Save = (...score) => {
      leaveCorrection();
      void enterResult(false, ...score);
    };
    // Edits are ignored during a save. Which function confirms depends on the match: a final one
    // waits for the synced run, a live one is saved at once.
    return (
      <CorrectedScore
        scored={scored}
        board={board}
        correction={correction}
        // A tap on what is being saved would not be saved with it.
        onEdit={(next) => correcting.isBusy || setDraft(next)}
        onSaveLive={saveLive}
        onConfirm={match.status === 'final' ? saveCorrection : saveResult}
        isSaving={correcting.isBusy}
        refusal={correcting.refusal}
        onCancel={leaveCorrection}
      />
    );
  }

  const heading = !editable ? 'Result' : isCorrecting ? 'Correct' : 'Score';
  return (
    <Card
      padded={false}
      className="bx-score-card"
      title={`${heading} · ${names.a} vs ${names.b}`}
      action={
        <Button reads type="button" variant="ghost" size="sm" onClick={leave}>
          Close
        </Button>
      }
    >
      {scorer()}
    </Card>
  );
}

/**
 * Translates the winner's id into a side. An id other than player A's counts as side b, so null
 * has to be caught first.
 */
function resultWinner(match: Match, event: EventState): Side | null {
  const winnerId = matchWinner(event, match);
  if (winnerId === null) return null;
  return winnerId === match.playerAId ? 'a' : 'b';
}
