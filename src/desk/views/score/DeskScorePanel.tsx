import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { type EventState, type FinishCounts, type Match, type Side } from '../../../engine/model/event';
import { findEntry } from '../../../engine/model/findInEvent';
import {
  deskJudgeId,
  lastTapOf,
  TAP_KIND_LABELS,
  tapKind,
  tapKindLabel,
  tapText,
  type TapKind,
} from '../../../engine/ops/liveTaps';
import {
  firstToWinner,
  isValidFinishPoints,
  unattributedPointsNote,
  untypedPoints,
} from '../../../engine/ops/matchPoints';
import { penaltySourceText } from '../../../engine/ops/penaltySourceText';
import { matchWinner } from '../../../engine/standings/matchResult';
import { Button } from '../../../kit/Button';
import { Card } from '../../../kit/Card';
import { injectStyleOnce } from '../../../kit/injectStyleOnce';
import { hintTextStyle, warningTextStyle } from '../../../kit/styleTokens';
import { formatPoints } from '../../../shared/texts';
import type { DeskTap } from '../../store/actions/eventOperations';
import { getMatchJudges, judgeNameOf, subscribeMatchJudges } from '../../store/judges/judgeRegistries';
import { getRaceOverride, setRaceOverride, subscribeRaceOverrides } from '../../store/judges/raceOverrides';
import { readDeviceId } from '../../../platform/readDeviceId';
import { ScoreSide, UndoButton, type Undo } from './ScoreSide';
import { dropScorerState, saveScorerState, useSavedScorerState } from './correctionMemory';
import {
  ADD_TO_PHONE_NOTE,
  confirmOverPhoneWarning,
  doubleCountWarning,
  FOREIGN_TAP_UNDO_NOTE,
  lockText,
  penaltyWarning,
  phoneNotice,
  replaceLiveWarning,
} from './DeskScorePanel.texts';
import {
  addTap,
  boardKey,
  boardOf,
  finishesOfSide,
  pointsOfTap,
  pointsWithoutFinish,
  scoreOfSide,
  startCorrection,
  takeBack,
  tapsOfSide,
  type Correction,
} from './scoreCorrection';

const SHEET = `
.bx-score { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-3); padding: var(--space-3) var(--pad-card) var(--pad-card); }
/* Both names stand large below it. */
.bx-score-card .bx-card__title {
  overflow: hidden; color: var(--text-2); font-family: var(--font-sans); font-size: var(--text-sm); font-weight: var(--weight-semibold);
  letter-spacing: 0; text-overflow: ellipsis; text-transform: none; white-space: nowrap;
}
.bx-score__sides { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(400px, 100%), 1fr)); gap: var(--space-3) var(--space-5); }
.bx-score__side { min-width: 0; container-type: inline-size; }
.bx-score__head { display: flex; align-items: center; gap: var(--space-2); min-height: 44px; }
.bx-score__who { display: flex; flex: 1; flex-wrap: wrap; align-items: center; gap: 4px var(--space-2); min-width: 0; }
.bx-score__name { min-width: 0; overflow-wrap: anywhere; font-size: var(--text-lg); font-weight: var(--weight-bold); line-height: 1.2; }
.bx-score__points {
  min-width: 44px; font-family: var(--font-display); font-size: 40px; font-weight: var(--weight-bold);
  font-variant-numeric: tabular-nums; line-height: 1; text-align: right;
}
.bx-score__side--ahead .bx-score__points { color: var(--accent); }
.bx-score__taps { display: grid; margin-top: 6px; grid-template-columns: repeat(4, minmax(0, 1fr)); gap: 6px; }
/* Beside the rounds there is room for two words in a row. */
@container (max-width: 260px) { .bx-score__taps { grid-template-columns: repeat(2, minmax(0, 1fr)); } }
.bx-score .bx-score__tap { height: auto; min-height: 52px; padding: 4px 2px; font-size: 13px; letter-spacing: 0; white-space: normal; }
.bx-score .bx-score__penalty { grid-column: 1 / -1; min-height: 36px; font-size: 12px; }
.bx-score__line { display: flex; flex-wrap: wrap; align-items: center; gap: var(--space-2) var(--space-4); }
.bx-score__line > .bx-btn--ghost { margin-left: -13px; }
.bx-score__notice { margin: 0; padding: var(--space-2) var(--space-3); border-left: 3px solid var(--info); background: var(--info-soft); font-size: var(--text-sm); }
.bx-score__notice--correct { border-color: var(--draw); background: var(--draw-soft); }
/* As high with a long name on two lines as before there is a winner: nothing moves under the finger. */
.bx-score .bx-score__confirm { height: auto; min-height: 56px; padding-block: 7px; font-size: 16px; line-height: 1.2; white-space: normal; }
`;

const RACE_TO_MAX = 15;

type SideFinishes = { a: FinishCounts | undefined; b: FinishCounts | undefined };

type DeskScorePanelProps = {
  match: Match;
  tournament: EventState;
  editable: boolean;
  /** Stands in place of the controls while the match is read-only. */
  lockedHint?: string;
  /** Lets the desk change how many points win this match. */
  raceAdjustable?: boolean;
  /** Saves the score as the live one. */
  onChange?: (a: number, b: number, finishes: SideFinishes) => void;
  /** Saves the score as the result. */
  onSave: (a: number, b: number, finishes: SideFinishes) => void;
  onDelta: (tap: DeskTap) => void;
  onClose: () => void;
};

/** Scores and corrects one match at the desk. Give it the match's id as its key. */
export function DeskScorePanel(props: DeskScorePanelProps) {
  injectStyleOnce('bx-score-style', SHEET);
  return props.match.playerAId && props.match.playerBId ? <ScorePanel {...props} /> : null;
}

/**
 * Live, each press is a tap that adds to those of the phones. Correcting, the score is typed over here and replaces
 * the board's when it is saved; a final match can only be corrected.
 */
function ScorePanel({
  match,
  tournament,
  editable,
  lockedHint,
  raceAdjustable = false,
  onChange,
  onSave,
  onDelta,
  onClose,
}: DeskScorePanelProps) {
  const { scoring } = tournament.config;
  const judge = useSyncExternalStore(subscribeMatchJudges, getMatchJudges).get(match.id);
  const raceTo = useSyncExternalStore(subscribeRaceOverrides, () => getRaceOverride(match.id)) ?? scoring.firstTo;
  const firstTo = raceAdjustable ? raceTo : scoring.firstTo;
  const cap = Math.max(firstTo + 2, 9);
  const [myJudgeId] = useState(() => deskJudgeId(readDeviceId()));
  const acceptedDoubleCount = useRef(false);

  const board = boardOf(match, tournament);
  const isFinal = match.status === 'final';
  const [draft, setDraft] = useState<Correction | null>(useSavedScorerState(match.id));
  const isCorrecting = editable && (isFinal || draft?.correcting === true);
  // An untouched correction follows the board.
  const correction = draft?.dirty ? draft : startCorrection(match.id, board, draft?.correcting ?? false);

  useEffect(() => {
    if (!editable) return;
    if (isCorrecting && (correction.dirty || correction.correcting)) saveScorerState(correction);
    else dropScorerState(match.id);
  });

  const score = isCorrecting ? { a: correction.aScore, b: correction.bScore } : { a: board.a, b: board.b };
  const scoreText = `${score.a}–${score.b}`;
  const finishes: SideFinishes = isCorrecting
    ? { a: finishesOfSide(correction, 'a', scoring), b: finishesOfSide(correction, 'b', scoring) }
    : { a: match.finishesA ?? undefined, b: match.finishesB ?? undefined };
  const withoutFinish = isCorrecting
    ? pointsWithoutFinish(correction, scoring)
    : untypedPoints(match, board.a, board.b, scoring.finishPoints);
  const winner = editable ? firstToWinner(score.a, score.b, firstTo) : resultWinner(match, tournament);

  const nameOfSide = (side: Side) =>
    findEntry(tournament, (side === 'a' ? match.playerAId : match.playerBId) ?? '')?.displayName ?? '—';
  const names = { a: nameOfSide('a'), b: nameOfSide('b') };

  // The second press confirms points without a finish, but only the very score that the first press was made on.
  const [armed, setArmed] = useState(false);
  const scoreKey = [isCorrecting, boardKey(board), scoreText, correction.history.length].join('|');
  const [armedKey, setArmedKey] = useState(scoreKey);
  if (scoreKey !== armedKey) {
    setArmedKey(scoreKey);
    setArmed(false);
  }

  const fits = (side: Side, kind: TapKind) => score[side] + pointsOfTap(kind, scoring) <= cap;
  const canTap = (side: Side, kind: TapKind) =>
    fits(side, kind) && (isCorrecting || kind === 'penalty' || isValidFinishPoints(scoring.finishPoints[kind]));

  function tap(side: Side, kind: TapKind) {
    if (!canTap(side, kind)) return;
    if (isCorrecting) setDraft(addTap(correction, side, kind, scoring));
    else if (kind === 'penalty' ? mayGivePenalty(side) : mayAddTap()) onDelta({ side, finish: kind });
  }

  function mayAddTap(): boolean {
    if (!judge || acceptedDoubleCount.current) return true;
    acceptedDoubleCount.current = window.confirm(doubleCountWarning(judge));
    return acceptedDoubleCount.current;
  }

  function mayGivePenalty(side: Side): boolean {
    const nameOf = (id: string) => judgeNameOf(id) ?? (match.claimedBy?.id === id ? match.claimedBy.name : undefined);
    const { where, fromPhone } = penaltySourceText(match, side, myJudgeId, nameOf);
    return window.confirm(
      penaltyWarning({
        name: names[side],
        opponent: names[side === 'a' ? 'b' : 'a'],
        count: finishes[side]?.penalty ?? 0,
        where,
        judgeName: fromPhone ? undefined : judge?.name,
      }),
    );
  }

  function leaveCorrection() {
    dropScorerState(match.id);
    setDraft(null);
  }

  function confirmResult() {
    if (withoutFinish > 0 && !armed) return setArmed(true);
    if (judge && !isFinal && !window.confirm(confirmOverPhoneWarning(judge))) return;
    setArmed(false);
    leaveCorrection();
    onSave(score.a, score.b, finishes);
  }

  function saveLiveScore() {
    if (judge && !window.confirm(replaceLiveWarning(judge, scoreText))) return;
    leaveCorrection();
    onChange?.(score.a, score.b, finishes);
  }

  function close() {
    dropScorerState(match.id);
    onClose();
  }

  const heading = !editable ? 'Result' : isCorrecting ? 'Correct' : 'Score';
  const confirmLabel =
    armed && withoutFinish > 0
      ? `⚠ Confirm anyway — ${formatPoints(withoutFinish)} won't reach stats`
      : isCorrecting
        ? correctionLabel()
        : winner
          ? `Confirm winner · ${names[winner]}`
          : `Tap finishes live · first to ${firstTo}`;

  function correctionLabel(): string {
    if (isFinal) return correction.dirty ? `Save correction · ${scoreText}` : 'Tap to correct';
    return winner ? `Save & confirm winner · ${names[winner]}` : `Save & confirm · first to ${firstTo}`;
  }

  return (
    <Card
      padded={false}
      className="bx-score-card"
      title={`${heading} · ${names.a} vs ${names.b}`}
      action={
        <Button type="button" variant="ghost" size="sm" onClick={close}>
          Close
        </Button>
      }
    >
      <div className="bx-score">
        {editable && judge && !isFinal && (
          <p className="bx-score__notice">
            📱 <b>{judge.name}</b>
            {phoneNotice(judge)} {ADD_TO_PHONE_NOTE}
          </p>
        )}
        {isCorrecting && (
          <p className="bx-score__notice bx-score__notice--correct">
            {isFinal ? (
              <>
                ✎ <b>Correcting a confirmed result</b> — nothing changes until you Save. Save REPLACES the score.
              </>
            ) : (
              <>
                ✎ <b>Correcting</b> — Save REPLACES the score. Phone taps still on their way add on top.
              </>
            )}
          </p>
        )}
        {isCorrecting && hasMoved(correction, board) && (
          <div className="bx-score__line" role="alert">
            <span style={warningTextStyle}>
              ⚠ The board moved to {board.a}–{board.b} while you were correcting — Save still replaces it.
            </span>
            <Button
              type="button"
              variant="secondary"
              size="sm"
              onClick={() => setDraft(startCorrection(match.id, board, correction.correcting))}
            >
              Start over from {board.a}–{board.b}
            </Button>
          </div>
        )}
        <div className="bx-score__sides">
          {(['a', 'b'] as const).map((side) => (
            <ScoreSide
              key={side}
              name={names[side]}
              opponent={names[side === 'a' ? 'b' : 'a']}
              score={score[side]}
              isWinner={winner === side}
              penalties={finishes[side]?.penalty ?? 0}
              finishPoints={scoring.finishPoints}
              controls={
                editable
                  ? { undo: undoOf(side), canTap: (kind) => canTap(side, kind), onTap: (kind) => tap(side, kind) }
                  : null
              }
            />
          ))}
        </div>
        {editable ? (
          <>
            <div className="bx-score__line">
              <UndoButton {...newestUndo()} />
              {!isCorrecting && (
                <Button
                  type="button"
                  variant="ghost"
                  size="sm"
                  title="Type over the score — Save REPLACES it (removes a phone's point, fixes a wrong total)"
                  onClick={() => setDraft(startCorrection(match.id, board, true))}
                >
                  ✎ Correct score
                </Button>
              )}
            </div>
            {raceAdjustable && <RaceTo value={raceTo} onChange={(next) => setRaceOverride(match.id, next)} />}
            {withoutFinish > 0 && <p style={hintTextStyle}>{unattributedPointsNote(withoutFinish)}</p>}
            {isCorrecting && !isFinal && onChange && (
              <Button type="button" variant="secondary" block disabled={!correction.dirty} onClick={saveLiveScore}>
                Save live score · {scoreText}
              </Button>
            )}
            <Button
              type="button"
              className="bx-score__confirm"
              block
              disabled={!winner || (isFinal && !correction.dirty)}
              onClick={confirmResult}
            >
              {confirmLabel}
            </Button>
            {isCorrecting && !isFinal && (
              <Button type="button" variant="ghost" block onClick={leaveCorrection}>
                Cancel — keep the live score
              </Button>
            )}
          </>
        ) : (
          <p style={hintTextStyle}>{lockText(lockedHint)}</p>
        )}
      </div>
    </Card>
  );

  function undoOf(side: Side): Undo {
    if (isCorrecting) {
      const newest = tapsOfSide(correction, side).at(-1);
      const what = newest ? `${TAP_KIND_LABELS[newest]} +${pointsOfTap(newest, scoring)}` : '1 point';
      const label = `Take back ${names[side]}'s ${what} (correction)`;
      const isPossible = scoreOfSide(correction, side) > 0;
      return {
        text: isPossible ? `↶ ${newest ? TAP_KIND_LABELS[newest] : '1 pt'}` : '↶',
        label,
        hover: label,
        onPress: isPossible ? () => setDraft(takeBack(correction, side, scoring)) : null,
      };
    }
    const newest = lastTapOf(match, myJudgeId, side);
    if (!newest) {
      const label = `Undo ${names[side]}'s last tap (none from this laptop)`;
      return { text: '↶', label, hover: FOREIGN_TAP_UNDO_NOTE, onPress: null };
    }
    return {
      text: `↶ ${tapKindLabel(tapKind(newest))}`,
      label: `Undo ${names[side]}'s ${tapText(newest)} (this laptop)`,
      hover: `Undo this laptop's ${tapText(newest)} for ${names[side]}`,
      onPress: () => onDelta({ undoOf: newest.id }),
    };
  }

  /** Of both sides. */
  function newestUndo(): Undo {
    if (isCorrecting) {
      const newest = correction.history.at(-1);
      if (!newest) {
        return { text: '↶ Undo last tap', hover: 'Take back the most recent tap of this correction', onPress: null };
      }
      const { side, ft } = newest;
      const text = `↶ Undo ${TAP_KIND_LABELS[ft]} +${pointsOfTap(ft, scoring)} · ${names[side]}`;
      return {
        text,
        hover: `${text} — the most recent tap of this correction`,
        onPress: () => setDraft(takeBack(correction, side, scoring)),
      };
    }
    const newest = lastTapOf(match, myJudgeId);
    if (!newest) return { text: '↶ Undo last tap (this laptop)', hover: FOREIGN_TAP_UNDO_NOTE, onPress: null };
    const text = `↶ Undo ${tapText(newest)} · ${names[newest.side ?? 'a']} (this laptop)`;
    return {
      text,
      hover: `${text} — this laptop's most recent tap`,
      onPress: () => onDelta({ undoOf: newest.id }),
    };
  }
}

function resultWinner(match: Match, event: EventState): Side | null {
  const winnerId = matchWinner(event, match);
  if (winnerId === null) return null;
  return winnerId === match.playerAId ? 'a' : 'b';
}

const hasMoved = ({ dirty, baseline }: Correction, board: { a: number; b: number }) =>
  dirty && (baseline.a !== board.a || baseline.b !== board.b);

function RaceTo({ value, onChange }: { value: number; onChange: (value: number) => void }) {
  return (
    <div className="bx-score__line">
      <span style={{ flex: 1, minWidth: 160, fontSize: 'var(--text-sm)' }}>
        Race to <b>{value}</b> · judge&apos;s call — the match only ends when you confirm
      </span>
      <Button
        type="button"
        variant="secondary"
        size="sm"
        aria-label="Race to fewer points"
        disabled={value <= 1}
        onClick={() => onChange(value - 1)}
      >
        −
      </Button>
      <Button
        type="button"
        variant="secondary"
        size="sm"
        aria-label="Race to more points"
        disabled={value >= RACE_TO_MAX}
        onClick={() => onChange(value + 1)}
      >
        +
      </Button>
    </div>
  );
}
