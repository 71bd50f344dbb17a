/*
 * Runs the screen of one open 1v1 match. The score hook and the lock hook run first and feed both
 * the floating bubble and the cards. Then the first card that applies is returned: another judge's
 * lock, an unanswered deck check, or the pad. The pad's buttons go back through the same score
 * object, so bubble and pad act on one score. In the Android app with a desk that doesn't speak
 * taps, the pad is also wrapped with notification scoring.
 */
import { lazy, Suspense, useState, type ComponentType } from 'react';
import type { Side } from '../../../engine/model/event';
import { unattributedPointsNote } from '../../../engine/ops/matchPoints';
import { Button } from '../../../kit/controls/Button';
import { isAndroidApp } from '../../../platform/nativeBridge';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { useBubbleScreen } from '../floating/bubbleScreen';
import type { Notice } from '../frame/mainNotice';
import { scoreOnRecord, type Judging, type JudgingState } from '../judging';
import { pendingCount, tapsOf } from '../pad/madeTaps';
import { Pad } from '../pad/Pad';
import { sideCap, type FinishPoints } from '../pad/padState';
import { ReleasePair, sharedMatchNotice, TakeOverCard, useLockHolder } from '../pad/TakeOver';
import { DeckCheckCard } from './DeckCheckCard';
import type { ShadeScoringProps } from './ShadeScoring';
import type { SoloPad } from './soloPad';
import { useSoloScore } from './useSoloScore';

/**
 * Loaded only when first rendered. If the import fails, the second handler supplies a component
 * that just renders its children, so the pad still works without the notification offer instead of
 * the error reaching the screen.
 */
const ShadeScoring = lazy<ComponentType<ShadeScoringProps>>(() =>
  import('./ShadeScoring').then(
    (loaded) => ({ default: loaded.ShadeScoring }),
    () => ({ default: ({ children }) => children }),
  ),
);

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
  // Player ids whose check was answered here. It hides a card at once, even while the match still
  // lists that check, and is forgotten when the component unmounts.
  const [answered, setAnswered] = useState<readonly string[]>([]);
  // An empty deckChecks counts as an answer: the single deckCheck is used only when the list is
  // null or undefined. With checks for p1 and p2, answering p1 makes p2 the next one found, and
  // after both the pad shows.
  const checks = match.deckChecks ?? (match.deckCheck ? [match.deckCheck] : []);
  const check = checks.find(({ playerId }) => !answered.includes(playerId));

  const { pad } = score;
  const pending = pendingCount(tapsOf(state.taps, match.id));
  // Called before the early returns below, as hooks must run in the same order on each render. The
  // bubble thus also learns of a lock or a due deck check while the pad itself isn't drawn.
  useBubbleScreen({
    kind: 'solo',
    input: {
      matchId: match.id,
      aName: match.aName,
      bName: match.bName,
      a: pad.sides.a.points,
      b: pad.sides.b.points,
      firstTo: match.firstTo,
      max: sideCap(match.firstTo),
      pts: finishPoints,
      win: pad.winner,
      unattr: pad.withoutFinish,
      last: pad.last && { side: pad.last.side, ft: pad.last.kind },
      penA: pad.sides.a.penalties,
      penB: pad.sides.b.penalties,
      pending,
      lock: lock.holder,
      deck: check !== undefined,
      scoreIs: scoreOnRecord(state, match.id),
      v2: state.speaksTaps,
    },
    tap: score.tap,
    // The bubble's undo names no side, so it takes the side of the newest tap and reports false
    // when there is none.
    undo: () => pad.last !== null && score.undo(pad.last.side),
  });

  if (lock.holder) {
    return (
      <TakeOverCard holder={lock.holder} notice={notice} onTakeOver={lock.takeOver} onBack={onBack}>
        Their phone holds the pads. Take over only if they're handing the match to you at the table — taking over locks{' '}
        <em>their</em> pads. Points their phone hasn't sent yet will still be added.
      </TakeOverCard>
    );
  }
  // The lock comes before this, so a phone that doesn't hold the match isn't asked about decks.
  // The key gives the next player's card fresh state.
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

  // Giving the match back is offered only before anything has happened. The points are checked as
  // well as the taps: a match opened at 3–2 has no last tap on this phone, but its sum of 5 still
  // hides the offer.
  const isUntouched = !pad.last && pending === 0 && pad.sides.a.points + pad.sides.b.points === 0;
  const shown = (
    <>
      <SoloPadView
        match={match}
        finishPoints={finishPoints}
        score={score}
        notices={padNotices(judging, state, match, pad, notice)}
      />
      <ReleasePair judging={judging} matchId={match.id} onBack={onBack} isHidden={!isUntouched} />
    </>
  );
  // The same element serves as the fallback, so the judge can score while the wrapper is still
  // loading.
  if (!isAndroidApp() || state.speaksTaps) return shown;
  return (
    <Suspense fallback={shown}>
      <ShadeScoring judging={judging} state={state} match={match} pad={pad}>
        {shown}
      </ShadeScoring>
    </Suspense>
  );
}

/**
 * Gathers the notices in a fixed order, the corrected score first. A notice that doesn't apply
 * leaves null in its place.
 */
function padNotices(
  judging: Judging,
  state: JudgingState,
  match: JudgeMatch,
  pad: SoloPad,
  notice: Notice | null,
): (Notice | null)[] {
  const scoreIs = scoreOnRecord(state, match.id);
  return [
    scoreIs
      ? {
          tone: 'amber',
          text: `The score on record is ${scoreIs.a}–${scoreIs.b} — your view has been updated. Check the board, then confirm again.`,
        }
      : null,
    notice,
    sharedMatchNotice(judging, match),
    pad.withoutFinish > 0 ? { tone: 'amber', text: unattributedPointsNote(pad.withoutFinish) } : null,
  ];
}

type SoloPadViewProps = {
  match: JudgeMatch;
  finishPoints: FinishPoints;
  score: ReturnType<typeof useSoloScore>;
  notices: (Notice | null)[];
};

/**
 * Draws the pad and guards the confirm button. Any tap, undo or question on the pad disarms it
 * before the action goes on.
 */
function SoloPadView({ match, finishPoints, score, notices }: SoloPadViewProps) {
  const { pad, isRecorded, tap, undo, confirm, undoResult } = score;
  // Armed for the score that the judge read: another one disarms it.
  const shownScore = `${pad.sides.a.points}–${pad.sides.b.points}`;
  const [armedAt, setArmedAt] = useState<string | null>(null);
  const isArmed = armedAt === shownScore;
  const names: Record<Side, string> = { a: match.aName, b: match.bName };

  const disarm = () => setArmedAt(null);
  const pressConfirm = () => {
    // Points without a finish need two presses. With a match to 4 opened at 3–2 by an older desk,
    // a 1-point finish gives 4–2 and 6 such points: the first press stores "4–2" and turns the
    // button red, the second confirms. Had the score moved to 5–2 in between, that press would
    // only arm it again.
    if (pad.withoutFinish > 0 && !isArmed) return setArmedAt(shownScore);
    disarm();
    confirm();
  };

  return (
    <Pad
      names={names}
      pad={pad}
      finishPoints={finishPoints}
      notices={notices}
      isFrozen={isRecorded}
      hasPenalties={score.hasPenalties}
      middle={
        <>
          <span>First</span> <span>to</span> <b>{match.firstTo}</b>
        </>
      }
      noUndo="↶ Undo last tap"
      onAsk={disarm}
      onTap={(side, kind) => {
        disarm();
        tap(side, kind);
      }}
      onUndo={(side) => {
        disarm();
        undo(side);
      }}
      undoSlot={
        isRecorded && undoResult ? (
          <Button type="button" variant="secondary" block onClick={undoResult}>
            ↶ Undo this result
          </Button>
        ) : null
      }
    >
      <Button
        type="button"
        size="lg"
        block
        className="kvt-main"
        variant={isArmed ? 'danger' : 'primary'}
        disabled={isRecorded || !pad.winner}
        onClick={pressConfirm}
      >
        {confirmText()}
      </Button>
    </Pad>
  );

  // The order matters: a recorded result outranks the warning, and the warning outranks the plain
  // winner text, because an armed score normally has a winner too.
  function confirmText() {
    if (isRecorded) return `✓ Confirmed — to change it, ${undoResult ? 'tap Undo this result' : 'ask the desk'}`;
    if (isArmed)
      return `⚠ Confirm anyway — ${pad.withoutFinish} ${pad.withoutFinish === 1 ? 'pt' : 'pts'} won't reach stats`;
    if (!pad.winner) return `Tap finishes · first to ${match.firstTo}`;
    return (
      <span className="kvt-cut">
        <span>Confirm winner ·</span> <span>{names[pad.winner]}</span>
      </span>
    );
  }
}
