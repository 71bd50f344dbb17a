/*
 * Draws the desk's screen for the rounds before the knockout and holds the state its panels share:
 * the open match, the search, the start review and the targets of two dialogs. Each render derives
 * a RoundsState from the session and passes it on, with a RowContext through which the match rows
 * open and edit. A press on the pair button leads through the start review while Round 1 is
 * unreviewed, then to pairRound, or to PairAgainDialog if that round was taken back. A step back
 * starts at the current round's card, runs in StepBackDialog and ends with the focus in the pair
 * search.
 */
import { useEffect, useReducer, useState } from 'react';
import type { Match } from '../../../engine/model/event';
import { createPairTexts, type PairTexts } from '../../../engine/roster/pairTexts';
import { inRoundOne, roundOneDeckCheckInfo } from '../../../engine/roster/roundOneDeckCheckInfo';
import { useMaxWidth } from '../../../kit/hooks/useMaxWidth';
import { Card } from '../../../kit/layout/Card';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { errorTextStyle } from '../../../kit/style/styleTokens';
import type { TournamentSession } from '../../store/deskStore';
import { AwardsPanel } from '../../views/AwardsPanel';
import { isCorrectionUnsaved, mayCloseMatch, mayGoOn } from '../../views/score/mayLeaveCorrection';
import { useSyncedAction } from '../../views/useSyncedAction';
import { focusStepHead, focusStepHeadIfLost, goToStep } from '../../views/stepHead';
import { SwissStartReview } from '../start/SwissStartReview';
import { CurrentRoundCard, focusPairSearch } from './CurrentRoundCard';
import { LeaderStandings } from './LeaderStandings';
import type { RowContext } from './MatchRow';
import { PairAgainDialog } from './PairAgainDialog';
import { PAIRING_TEXTS } from './pairingTexts';
import { ResultsColumn } from './ResultsColumn';
import { RoundOneAlert } from './RoundOneAlert';
import { RoundsHeader } from './RoundsHeader';
import { roundsStateOf, type RoundsState } from './roundsState';
import { StepBackDialog } from './StepBackDialog';
import { useReshuffle } from './useReshuffle';

/**
 * One column on a phone, a 320px side column from 720px, and three columns from 1100px. RoundsTab
 * decides with the same widths where the standings are placed, so a changed breakpoint must change
 * there too, or the grid and its children no longer match.
 */
const SHEET = `
.bx-rounds { display: grid; grid-template-columns: minmax(0, 1fr); align-items: start; gap: var(--space-4); }
.bx-rounds__column { display: flex; flex-direction: column; gap: var(--space-4); min-width: 0; }
.bx-rounds__list { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-2); }
.bx-rounds__search { margin-top: calc(-1 * var(--space-3)); padding: var(--space-2) 0; background: var(--surface-card); }
@media (min-width: 720px) {
  .bx-rounds { grid-template-columns: minmax(0, 1fr) 320px; }
  .bx-rounds__column--side {
    position: sticky; top: calc(var(--warning-height) + 12px); max-height: calc(var(--screen-height) - var(--warning-height) - 24px); overflow-y: auto; overscroll-behavior: contain;
  }
  /* How far the round is, the way on and the search stay in view. On a phone they would cover the open match. */
  .bx-rounds .bx-rbar, .bx-rounds__search { position: sticky; z-index: 2; }
  .bx-rbar { top: var(--warning-height); }
  .bx-rounds__search { top: calc(var(--warning-height) + 56px); }
  /* The way to the knockout makes the bar higher, and nobody looks for a pair any more. */
  .bx-rounds__centre:has(.bx-rbar__proceed) .bx-rounds__search { position: static; }
  .bx-rounds__centre .bx-rounds__list :is(.bx-mrow-box, button) { scroll-margin-top: calc(var(--warning-height) + 120px); }
}
@media (min-width: 1100px) { .bx-rounds { grid-template-columns: 300px minmax(0, 1fr) 340px; } }
`;

type RoundsTabProps = {
  session: TournamentSession;
  /** The start review on the roster was passed for this event. */
  preStartReviewed: boolean;
  /**
   * Called only if mayGoOn agrees at the moment of the press.
   */
  onProceedKnockout: () => void;
};

/** The rounds before the knockout: pair, find, score, correct, take back. */
export function RoundsTab({ session, preStartReviewed, onProceedKnockout }: RoundsTabProps) {
  injectStyleOnce('bx-rounds-style', SHEET);
  // 719 and 1099 lie one below the min-width steps of the style sheet. At 900px isMobile is false
  // and isTablet is true, so the standings go on top of the right column.
  const isMobile = useMaxWidth(719);
  const isTablet = useMaxWidth(1099) && !isMobile;
  // One id for all columns: opening a match in the results closes the one open in the current
  // round.
  const [openId, setOpenId] = useState<string | null>(null);
  const correcting = useSyncedAction();
  const [search, setSearch] = useState('');
  // 'done' is not reset here, so if pairing Round 1 fails after the review, the next press pairs
  // without a second review.
  const [review, setReview] = useState<'idle' | 'reviewing' | 'done'>('idle');
  // True only while the session's call is awaited, not while a confirm box waits for its answer.
  const [isPairing, setPairing] = useState(false);
  /** The round that was taken back, as it was when the organizer pressed: another laptop may pair it meanwhile. */
  const [pairingAgain, setPairingAgain] = useState<typeof session.pendingStepBack>(null);
  // Id and number are copied at the press, so the dialog keeps asking about this round even when a
  // sync brings another current one.
  const [stepBackTarget, setStepBackTarget] = useState<{ id: string; number: number } | null>(null);

  /** Those that ended on this laptop, with a round or without. The button was disabled meanwhile. */
  const [pairings, countPairing] = useReducer((count: number) => count + 1, 0);
  // Counting, rather than a flag, makes two attempts in a row both trigger the effect, even if
  // they end the same way.
  useEffect(() => {
    // The count is 0 on the first render, and merely opening the tab must not move the focus.
    if (pairings > 0) focusStepHeadIfLost();
  }, [pairings]);
  const { reshuffle, isReshuffling, refusal } = useReshuffle(session);

  const state = roundsStateOf(session);
  const { event, current, earlier } = state;
  const { completed, pendingStepBack } = session;

  // Somebody paired the round again: what was searched and opened to fix a result has done its work.
  const [wasPending, setWasPending] = useState(pendingStepBack !== null);
  // Sets state during render, which React allows for a component's own state: it renders again at
  // once, before the old search is painted. Flipping wasPending makes the two sides equal, and
  // that is what ends the repetition.
  if (wasPending !== (pendingStepBack !== null)) {
    setWasPending(!wasPending);
    // wasPending still has this render's old value here, so only the change from pending to not
    // pending cleans up, not the start of a step back.
    if (wasPending) finishFixing();
  }

  // Called during render when the pending step back ends, and again by the dialog's onPaired. It
  // only resets state, so running twice does no harm.
  function finishFixing() {
    setSearch('');
    // Whoever is typing a result over reads in its place why it came too late.
    if (!isCorrectionUnsaved(openId)) setOpenId(null);
  }

  // pairRound and PairAgainDialog both go through here, so isPairing locks editing for either way.
  // The finally clears it even when the session's call throws; otherwise pressPair would refuse
  // from then on.
  async function callPairRound(force: boolean) {
    setPairing(true);
    try {
      return await session.pairRound({ force });
    } finally {
      setPairing(false);
    }
  }

  // An empty result means the round was paired; anything else is a key of PAIRING_TEXTS. A key
  // with only `tell` ends after the alert, `busy` ends silently, and one with `ask` may start a
  // second, forced attempt.
  async function pairRound(force = false): Promise<void> {
    const result = await callPairRound(force);
    if (!result) {
      setOpenId(null);
      return countPairing();
    }
    // `state` belongs to the render in which the button was pressed. With two rounds then, the
    // question is about Round 3, even if a sync has changed the rounds meanwhile.
    const { tell, ask } = PAIRING_TEXTS[result];
    if (tell) window.alert(tell);
    // After OK the inner call does the counting when it ends, so a chain of attempts counts once.
    if (ask && window.confirm(ask(state.rounds.length + 1))) await pairRound(true);
    else countPairing();
  }

  // The last gate before pairing, for the header's button as well as for the confirmed review.
  function pressPair() {
    if (isPairing || !mayGoOn()) return;
    // After Round 3 was taken back two rounds are left, so 2 + 1 equals roundNumber 3 and the
    // dialog opens. With nothing pending the left side is undefined and equals no number.
    if (pendingStepBack?.roundNumber === state.rounds.length + 1) setPairingAgain(pendingStepBack);
    else void pairRound();
  }

  // A round that arrives from another desk during the review sets `current`, and the screen falls
  // through to the rounds instead of starting them twice. The component's hooks all stand above
  // this return and must stay there, since React needs the same hooks in the same order on each
  // render.
  if (review === 'reviewing' && !current) {
    return (
      <SwissStartReview
        tournament={event}
        activeCount={state.activeCount}
        newestEvent={session.newestEvent}
        onUpdateConfig={session.updateConfig}
        onSetPhases={session.setPhases}
        onCancel={() => goToStep(() => setReview('idle'))}
        onConfirm={() => {
          // isReviewed changes only with the next render, so the pairing is called directly and
          // not through the header's handler.
          setReview('done');
          pressPair();
        }}
      />
    );
  }

  const texts = createPairTexts(event);
  const hasDeckChecks = !completed && inRoundOne(event);
  const context: RowContext = {
    session,
    event,
    texts,
    entries: new Map(event.players.map((entry) => [entry.id, entry])),
    openId,
    // Asks about the match that is open now, not the one to be opened. False tells the caller that
    // nothing changed. `correcting` is shared by the rows, so it is cleared before another match
    // takes over.
    setOpenId(matchId) {
      if (!mayCloseMatch(openId)) return false;
      correcting.forget();
      setOpenId(matchId);
      return true;
    },
    correcting,
    showWayOn: focusStepHead,
    // What is typed over while the next round is paired would go with its panel.
    isEditable: (match) => !isPairing && state.isEditable(match),
    // The `|| []` makes a side without a player or without a deck check add nothing, as flatMap
    // drops empty lists.
    deckChecksOf: ({ playerAId, playerBId }: Match) =>
      hasDeckChecks ? [playerAId, playerBId].flatMap((id) => (id && roundOneDeckCheckInfo(event, id)) || []) : [],
  };
  // An existing round shows that the start is over, so the review can only come before Round 1.
  const isReviewed = current !== undefined || preStartReviewed || review === 'done';
  // `current` has to be checked as well: without any round, isRoundOver falls back to true and
  // isComplete could hold before anything was played.
  const isDecided = state.isAllPaired && state.isComplete && current !== undefined && !state.leadsToKnockout;
  // Placed in one column at most: the left one on a wide screen, the right one on a tablet. On a
  // phone it is left out.
  const standings = <LeaderStandings session={session} isRoundRobin={state.isRoundRobin} texts={texts} />;

  return (
    <div className="bx-rounds">
      {!isMobile && !isTablet && <div className="bx-rounds__column bx-rounds__column--side">{standings}</div>}
      <div key="centre" className="bx-rounds__column bx-rounds__centre">
        <RoundsHeader
          state={state}
          texts={texts}
          pendingStepBack={pendingStepBack}
          isPairing={isPairing}
          onPair={() => (isReviewed ? pressPair() : setReview('reviewing'))}
          onShuffle={session.shuffle}
          onOpenMatch={context.setOpenId}
          onProceedKnockout={() => mayGoOn() && onProceedKnockout()}
        />
        {isDecided && <AwardsPanel t={event} championId={null} mode="final" />}
        {!completed && (
          <RoundOneAlert {...{ event, isReshuffling }} onReshuffle={state.mayReshuffle ? reshuffle : null} />
        )}
        {refusal && (
          <p role="alert" style={{ ...errorTextStyle, margin: 0 }}>
            {refusal}
          </p>
        )}
        {current ? (
          <CurrentRoundCard
            round={current}
            {...{ state, context, pendingStepBack, search }}
            onSearch={setSearch}
            onReshuffle={reshuffle}
            isReshuffling={isReshuffling}
            onStepBack={() => setStepBackTarget({ id: current.id, number: current.roundNumber })}
          />
        ) : (
          <Card>
            {state.activeCount < 2
              ? 'Add players, then pair Round 1 to start scoring.'
              : `Press “${state.startLabel}” to pair Round 1 and start scoring.`}
          </Card>
        )}
      </div>
      <div key="side" className="bx-rounds__column bx-rounds__column--side">
        {isTablet && standings}
        <ResultsColumn
          context={context}
          current={search ? undefined : current}
          earlier={earlier}
          lockHintOf={(round) => (round === earlier.at(-1) && !completed ? lockHint(state, texts) : undefined)}
        />
      </div>
      {stepBackTarget && (
        <StepBackDialog
          session={session}
          target={stepBackTarget}
          onClose={() => setStepBackTarget(null)}
          onDone={() => {
            // The step back went through: close the dialog and whatever match was open, then lead
            // to the search for the wrong result.
            setStepBackTarget(null);
            setOpenId(null);
            // The short wait lets React remove the dialog first, so the search field can take the
            // focus.
            setTimeout(focusPairSearch, 50);
          }}
        />
      )}
      {pairingAgain && (
        <PairAgainDialog
          session={session}
          roundNumber={pairingAgain.roundNumber}
          byMe={pairingAgain.byMe}
          isPairing={isPairing}
          pair={callPairRound}
          onClose={() => setPairingAgain(null)}
          onPaired={() => {
            // pairingAgain is a copy, so it does not clear itself when the session's pending step
            // back ends.
            setPairingAgain(null);
            finishFixing();
            countPairing();
          }}
        />
      )}
    </div>
  );
}

/** How the results of the round before this one can still be changed, or why they can't. */
function lockHint({ current, isRoundRobin, mayStepBack, eligibility }: RoundsState, texts: PairTexts) {
  // Round robin rounds are not taken back from here, and without a current round nothing is locked
  // by it.
  if (isRoundRobin || !current) return undefined;
  const n = current.roundNumber;
  // The hint is shown only on the round just before the current one. With n = 3 it stands on Round
  // 2 and points to “Back to round 2”.
  if (mayStepBack) {
    return `Locked — Round ${n} has started. To fix this, press ↩ Back to round ${n - 1} at the top of Round ${n} — allowed until the first score in Round ${n}.`;
  }
  // Only scores are given as a reason. If stepping back is barred for something else, such as a
  // stale bundle, no hint appears.
  if (eligibility.ok || eligibility.reason !== 'scored') return undefined;
  const scored = eligibility.scored ?? [];
  // Five scored matches give three names and “, …”; exactly three give no ellipsis.
  const pairs = scored.slice(0, 3).map(texts.shortPair).join(', ') + (scored.length > 3 ? ', …' : '');
  return `Locked — Round ${n} already has scores (${pairs}), so Round ${n - 1} can't be changed any more.`;
}
