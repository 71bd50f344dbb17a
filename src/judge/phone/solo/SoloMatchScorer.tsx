import { useState } from 'react';
import { PENALTY_POINTS, FINISH_TYPES, type Side } from '../../../engine/model/event';
import { TAP_KIND_LABELS } from '../../../engine/ops/liveTaps';
import { unattributedPointsNote } from '../../../engine/ops/matchPoints';
import { Button } from '../../../kit/Button';
import { ModalDialog } from '../../../kit/ModalDialog';
import { isAndroidApp } from '../../../platform/nativeBridge';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { Notice } from '../frame/mainNotice';
import { NoticeLine } from '../frame/NoticeLine';
import type { Judging, JudgingState } from '../judging';
import { DeckCheckCard } from './DeckCheckCard';
import type { TapKind } from './madeTaps';
import { ShadeScoringCard, useShadeScoring } from './ShadeScoring';
import { otherSide, type FinishPoints, type SoloPad } from './soloPad';
import { TakeOverCard, useLockHolder } from './TakeOver';
import { useSoloScore } from './useSoloScore';

type SoloMatchScorerProps = {
  judging: Judging;
  state: JudgingState;
  match: JudgeMatch;
  notice: Notice | null;
  onBack: () => void;
};

/** One open 1v1 match: whose turn it is to say something decides which card shows. */
export function SoloMatchScorer({ judging, state, match, notice, onBack }: SoloMatchScorerProps) {
  const finishPoints = state.list!.finishPoints;
  const score = useSoloScore(judging, state, match, finishPoints);
  const lock = useLockHolder(judging, state, match);
  const shade = useShadeScoring(judging, state, match, score.pad);
  const [answered, setAnswered] = useState<readonly string[]>([]);
  const check = match.deckChecks?.find(({ playerId }) => !answered.includes(playerId));

  if (lock.holder) return <TakeOverCard holder={lock.holder} onTakeOver={lock.takeOver} onBack={onBack} />;
  if (check) {
    return (
      <DeckCheckCard
        key={check.playerId}
        check={check}
        notice={notice}
        onAnswer={(swapped) => {
          judging.link.sendDeckCheck({ matchId: match.id, playerId: check.playerId, swapped });
          setAnswered([...answered, check.playerId]);
        }}
      />
    );
  }
  if (shade.isRunning) return <ShadeScoringCard firstTo={match.firstTo} onStop={shade.stop} />;

  const { pad } = score;
  const isUntouched = !pad.last && pad.sides.a.points + pad.sides.b.points === 0;
  return (
    <>
      <Pad
        match={match}
        finishPoints={finishPoints}
        score={score}
        notices={[
          notice,
          ...padNotices(judging, state, match, pad),
          shade.note ? { tone: 'amber', text: shade.note } : null,
        ]}
        onUndoResult={score.undoResult}
      />
      {isAndroidApp() && !state.speaksTaps && (
        <Button type="button" variant="ghost" size="sm" onClick={shade.start}>
          📲 Score from the notification shade
        </Button>
      )}
      {isUntouched && (
        <Button
          type="button"
          variant="ghost"
          size="sm"
          onClick={() => {
            judging.link.sendRelease(match.id);
            onBack();
          }}
        >
          ✕ Release pair — not judging this match
        </Button>
      )}
    </>
  );
}

function padNotices(judging: Judging, state: JudgingState, match: JudgeMatch, pad: SoloPad): (Notice | null)[] {
  const { scoreIs } = state;
  const isShared = match.judgedBy && match.judgedById !== judging.judge.id;
  return [
    scoreIs?.matchId === match.id && state.speaksTaps
      ? {
          tone: 'amber',
          text: `The score on record is ${scoreIs.a}–${scoreIs.b} — your view has been updated. Check the board, then confirm again.`,
        }
      : null,
    isShared
      ? { tone: 'amber', text: `${match.judgedBy} is also on this match — coordinate before confirming.` }
      : null,
    pad.withoutFinish > 0 ? { tone: 'amber', text: unattributedPointsNote(pad.withoutFinish) } : null,
  ];
}

type PadProps = {
  match: JudgeMatch;
  finishPoints: FinishPoints;
  score: ReturnType<typeof useSoloScore>;
  notices: (Notice | null)[];
  onUndoResult: (() => void) | null;
};

function Pad({ match, finishPoints, score, notices, onUndoResult }: PadProps) {
  const { pad, isRecorded, tap, undo, confirm } = score;
  const [penaltyFor, setPenaltyFor] = useState<Side | null>(null);
  // Armed for the score the judge read: another one on the desk disarms it.
  const deskScore = `${match.aScore}–${match.bScore}`;
  const [armedAt, setArmedAt] = useState<string | null>(null);
  const isArmed = armedAt === deskScore;
  const nameOf = (side: Side) => (side === 'a' ? match.aName : match.bName);

  const press = (act: () => void) => () => {
    setArmedAt(null);
    setPenaltyFor(null);
    act();
  };
  const pressConfirm = () => {
    if (pad.withoutFinish > 0 && !isArmed) return setArmedAt(deskScore);
    setArmedAt(null);
    confirm();
  };

  return (
    <div className="kvt-pad">
      <NoticeLine notices={notices} />
      <div className="kvt-pad__sides">
        {(['a', 'b'] as const).map((side) => (
          <PadSide
            key={side}
            name={nameOf(side)}
            opponent={nameOf(otherSide(side))}
            side={side}
            pad={pad}
            finishPoints={finishPoints}
            isRecorded={isRecorded}
            onTap={(kind) => press(() => tap(side, kind))()}
            onUndo={press(() => undo(side))}
            onPenalty={score.hasPenalties ? press(() => setPenaltyFor(side)) : null}
          />
        ))}
      </div>
      <div className="kvt-pad__end">
        {isRecorded && onUndoResult ? (
          <Button type="button" variant="secondary" block className="kvt-pad__undo" onClick={onUndoResult}>
            ↶ Undo this result
          </Button>
        ) : (
          <Button
            type="button"
            variant="secondary"
            block
            className="kvt-pad__undo"
            title="Undo the most recent tap"
            disabled={isRecorded || !pad.last}
            onClick={press(() => pad.last && undo(pad.last.side))}
          >
            {pad.last
              ? `↶ Undo ${TAP_KIND_LABELS[pad.last.kind]} +${pad.last.points} · ${nameOf(pad.last.side)}`
              : '↶ Undo last tap'}
          </Button>
        )}
        <Button
          type="button"
          size="lg"
          block
          className="kvt-pad__confirm"
          variant={isArmed ? 'danger' : 'primary'}
          disabled={isRecorded || !pad.winner}
          onClick={pressConfirm}
        >
          {confirmText()}
        </Button>
      </div>
      {penaltyFor && (
        <PenaltyQuestion
          name={nameOf(penaltyFor)}
          opponent={nameOf(otherSide(penaltyFor))}
          given={pad.sides[penaltyFor].penalties}
          onGive={press(() => tap(penaltyFor, 'penalty'))}
          onClose={() => setPenaltyFor(null)}
        />
      )}
    </div>
  );

  function confirmText() {
    if (isRecorded) return `✓ Confirmed — to change it, ${onUndoResult ? 'tap Undo this result' : 'ask the desk'}`;
    if (isArmed)
      return `⚠ Confirm anyway — ${pad.withoutFinish} ${pad.withoutFinish === 1 ? 'pt' : 'pts'} won't reach stats`;
    return pad.winner ? `Confirm winner · ${nameOf(pad.winner)}` : `Tap finishes · first to ${match.firstTo}`;
  }
}

type PadSideProps = {
  name: string;
  opponent: string;
  side: Side;
  pad: SoloPad;
  finishPoints: FinishPoints;
  isRecorded: boolean;
  onTap: (kind: TapKind) => void;
  onUndo: () => void;
  /** Null where the desk knows no penalties. */
  onPenalty: (() => void) | null;
};

function PadSide(props: PadSideProps) {
  const { name, opponent, side, pad, finishPoints, isRecorded, onTap, onUndo, onPenalty } = props;
  const { points, penalties, undo, canUndo } = pad.sides[side];
  const undoName = undo ? `Undo ${name}'s ${TAP_KIND_LABELS[undo.kind]} +${undo.points}` : `Undo ${name}'s last point`;
  return (
    <fieldset aria-label={name} className={`kvt-pad__side ${pad.winner === side ? 'kvt-pad__side--ahead' : ''}`}>
      <div className="kvt-pad__who">
        <span className="kvt-pad__name">
          <span>{name}</span>
        </span>
        <div className="kvt-pad__score">
          <Points value={points} />
          <button
            type="button"
            className="kvt-pad__minus"
            aria-label={undoName}
            title={undo ? undoName : 'Undo'}
            disabled={isRecorded || !canUndo}
            onClick={onUndo}
          >
            −{undo && <small>{TAP_KIND_LABELS[undo.kind]}</small>}
          </button>
        </div>
      </div>
      <div className="kvt-pad__finishes">
        {FINISH_TYPES.map((finish) => (
          <button
            key={finish}
            type="button"
            className="kvt-pad__finish kvt-finish"
            disabled={isRecorded || !pad.canTap(side, finish)}
            onClick={() => onTap(finish)}
          >
            {TAP_KIND_LABELS[finish]} <b>+{finishPoints[finish]}</b>
          </button>
        ))}
      </div>
      {onPenalty && (
        <button
          type="button"
          className="kvt-pad__penalty"
          title={`${opponent} has 2 warnings — +${PENALTY_POINTS} point to ${name}`}
          disabled={isRecorded || !pad.canTap(side, 'penalty')}
          onClick={onPenalty}
        >
          ⚠ Opp. penalty → +{PENALTY_POINTS}
          {penalties > 0 && ` · ${penalties} given`}
        </button>
      )}
    </fieldset>
  );
}

/** Pops when it changes, not when it first shows. */
function Points({ value }: { value: number }) {
  const [first] = useState(value);
  return (
    <output className="kvt-pad__points">
      <span key={value} className={value !== first ? 'kvt-pop' : undefined}>
        {value}
      </span>
    </output>
  );
}

type PenaltyQuestionProps = {
  name: string;
  opponent: string;
  given: number;
  onGive: () => void;
  onClose: () => void;
};

function PenaltyQuestion({ name, opponent, given, onGive, onClose }: PenaltyQuestionProps) {
  return (
    <ModalDialog title="Opponent's penalty" onClose={onClose} width={440}>
      <div className="bx-stack">
        {given > 0 && (
          <p className="kvt-tell kvt-tell--loss">
            {given === 1
              ? `⚠ ${name} ALREADY has a penalty point in this match — this adds a SECOND one.`
              : `⚠ ${name} ALREADY has ${given} penalty points in this match — this adds another.`}
          </p>
        )}
        <p>
          {opponent} has 2 warnings (penalty) — give {name} +{PENALTY_POINTS}?
        </p>
        <Button type="button" size="lg" block onClick={onGive}>
          +{PENALTY_POINTS} to {name}
        </Button>
        <Button type="button" variant="ghost" block onClick={onClose}>
          Cancel
        </Button>
      </div>
    </ModalDialog>
  );
}
