/*
 * Runs the knockout page from the first pairs to the crown. The session says how far the event is,
 * and local state adds what this desk has selected, searched or opened. From both it decides
 * between the call sheet and the bracket. Selecting a match remembers the place on the page, opens
 * the score panel above the bracket, and on closing leads either back to that match or on to the
 * button for the next step. Games for places are scored below the bracket and report their saves
 * through a counter.
 */
import { useEffect, useLayoutEffect, useReducer, useRef, useState, type RefObject } from 'react';
import { overtakenCrownText } from '../../../engine/bracket/crossedTexts';
import { knockoutMode } from '../../../engine/bracket/eliminationMode';
import { knockoutRounds } from '../../../engine/bracket/knockoutRounds';
import { DEFAULT_PLACEMENTS } from '../../../engine/bracket/nextPlacementRounds';
import { topCutSize } from '../../../engine/bracket/topCutSize';
import type { Round } from '../../../engine/model/event';
import { findMatch, isWinnersRoundOne } from '../../../engine/model/findInEvent';
import { Button } from '../../../kit/controls/Button';
import { TextField } from '../../../kit/fields/TextField';
import { Card } from '../../../kit/layout/Card';
import { hintTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { ordinal } from '../../../shared/ordinal';
import type { TournamentSession } from '../../store/deskStore';
import { AwardsPanel } from '../../views/AwardsPanel';
import { BracketView } from '../../views/BracketView';
import { Refusal } from '../../views/Refusal';
import { mayCloseMatch } from '../../views/score/mayLeaveCorrection';
import { goToStep } from '../../views/stepHead';
import { useSyncedAction } from '../../views/useSyncedAction';
import { AdvanceCard } from './AdvanceCard';
import { BroadcastCard } from './BroadcastCard';
import { CallSheet } from './CallSheet';
import { CrownCard } from './CrownCard';
import { FinalPlacingsCard } from './FinalPlacingsCard';
import { KnockoutScorePanel } from './KnockoutScorePanel';
import { PlacementGames } from './PlacementGames';
import { StraightRoundOneCard } from './StraightRoundOneCard';

/**
 * In milliseconds: how long a key press on a newly focused button still counts as part of the
 * press before it.
 */
const DOUBLE_PRESS_MS = 500;

type RunningKnockoutProps = { session: TournamentSession; isStraight: boolean };

/** From the first pairing to the crown. */
export function RunningKnockout({ session, isStraight }: RunningKnockoutProps) {
  // Holds the id and not the match, so the panel gets the current match on each render even when
  // another desk has changed it.
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [search, setSearch] = useState('');
  const [isPeeking, setPeeking] = useState(false);
  const [isCallSheetOpen, setCallSheetOpen] = useState(false);
  const undoing = useSyncedAction();

  const { completed, knockoutChampion, broadcast } = session;
  const event = session.tournament;
  const topCut = topCutSize(event);
  const selected = selectedId === null ? undefined : findMatch(event, selectedId);
  // Takes the id of the match that was found, not selectedId: if the match vanishes from the
  // event, the panel goes and the place on the page is restored as after a close.
  const { panel, bracket, nextStep, keepPlace, leadOn, showNextStep } = useScorePanelPlace(selected?.id ?? null);
  useScrollToHit(bracket, search);

  const overtaken = overtakenCrownText(event, session);
  const isDouble = knockoutMode(event) === 'double';
  // Filters by stage alone, so this counts rounds of whichever bracket they belong to.
  const started = event.rounds.filter((round) => round.stage === 'knockout');
  // May be undefined before pairing. The assertions below hold because isUntouched requires the
  // one started round to be this very round, and the call sheet is shown only when isUntouched is
  // true.
  const roundOne = event.rounds.find(isWinnersRoundOne);
  // True as soon as the bracket has a winner, even before the crowning; the broadcast card and the
  // hint to tap a match then disappear.
  const isDecided = completed || knockoutChampion !== null;
  // Byes are final from the start and say nothing about play.
  const isUntouched =
    !isDecided &&
    started.length === 1 &&
    started[0] === roundOne &&
    roundOne!.matches.every((match) => match.isBye || match.status === 'upcoming');
  // Ends with the first match that starts or when the hall is switched to the bracket. With "ana
  // bye, ben vs cem" it holds; with ben leading 1:0 it does not.
  const isCallSheetPhase = isUntouched && !isStraight && broadcast === 'cut';
  // The defaults are opposite: a straight bracket shows the bracket until the call sheet is asked
  // for, a top cut shows the call sheet until someone peeks.
  const showsCallSheet = isStraight ? isUntouched && isCallSheetOpen : isCallSheetPhase && !isPeeking;

  // A game for a place is scored below the bracket: after the last one the way on is out of sight.
  const isAllPlayed = started.every(({ matches }) => matches.every((match) => match.status === 'final'));
  // A counter and not a flag, so that two saves in a row each trigger the effect below. Zero means
  // that nothing has been saved here yet, which keeps the first render from moving the page.
  const [savedGames, countSavedGame] = useReducer((count: number) => count + 1, 0);
  useLayoutEffect(() => {
    if (savedGames > 0 && isAllPlayed) showNextStep();
    // Other laptops play on too; only a result that was saved here moves this page.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [savedGames]);

  const select = (matchId: string) => {
    // Pressing the open match again changes nothing, and another match opens only if the current
    // one may be closed.
    if (matchId === selectedId || !mayCloseMatch(selectedId)) return;
    // Has to run before the state changes: the pressed match still has the focus, and the bracket
    // has not yet been pushed down by the panel.
    keepPlace();
    setSelectedId(matchId);
  };
  // Without rounds it yields false, so a bracket that has not begun leaves no empty card.
  const bracketSection = (rounds: Round[], heading?: string) =>
    rounds.length > 0 && (
      <Card title={heading}>
        <BracketView tournament={event} rounds={rounds} onSelect={select} query={search} />
      </Card>
    );
  // One button for two places: the broadcast card, and the call sheet of a top cut.
  const goLive = (
    <Button onClick={() => goToStep(() => session.setBroadcast('knockout'))}>Start knockout rounds →</Button>
  );

  return (
    <div className="bx-stack">
      {!isDecided && session.cloudEnabled && <BroadcastCard session={session} goLive={goLive} />}
      {isStraight && isUntouched && (
        <StraightRoundOneCard
          isCallSheetOpen={isCallSheetOpen}
          onToggle={() => setCallSheetOpen(!isCallSheetOpen)}
          session={session}
          undoing={undoing}
        />
      )}
      <Refusal text={undoing.refusal} />
      {overtaken && (
        <p role="alert" style={warningTextStyle}>
          ⚠ {overtaken}
        </p>
      )}
      {knockoutChampion !== null && (
        <>
          <CrownCard session={session} championId={knockoutChampion} buttonRef={nextStep} />
          <AwardsPanel
            t={event}
            championId={knockoutChampion}
            mode={session.championId === knockoutChampion ? 'final' : 'preview'}
          />
        </>
      )}
      {session.knockoutAdvanceable && <AdvanceCard session={session} buttonRef={nextStep} />}
      <FinalPlacingsCard tournament={event} isCrowned={session.championId !== null} />
      {selected && (
        <div ref={panel} tabIndex={-1} style={{ outline: 'none', scrollMargin: 'var(--space-4)' }}>
          <KnockoutScorePanel
            key={selected.id}
            session={session}
            match={selected}
            onClose={(isSaved) => {
              // Marks the close as a save before the selection is cleared, because the layout
              // effect that follows the clearing reads the mark.
              if (isSaved) leadOn();
              setSelectedId(null);
            }}
          />
        </div>
      )}

      {showsCallSheet ? (
        <CallSheet
          tournament={event}
          round={roundOne!}
          topCut={topCut}
          straight={isStraight}
          onViewBracket={() => (isStraight ? setCallSheetOpen(false) : setPeeking(true))}
          action={!isStraight && goLive}
        />
      ) : (
        <div ref={bracket} className="bx-stack">
          {isPeeking && isCallSheetPhase && (
            <Card>
              <div style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 'var(--space-3)' }}>
                <span style={{ flex: '1 1 260px' }}>
                  Peeking at the bracket — the Top {topCut} call sheet is still where you pair the players.
                </span>
                <Button reads variant="secondary" size="sm" onClick={() => setPeeking(false)}>
                  Back to pairs
                </Button>
              </div>
            </Card>
          )}
          {!isDecided && !session.knockoutAdvanceable && <p className="bx-hint">Tap a match to enter its result.</p>}
          <Card padded={false}>
            <TextField
              type="search"
              placeholder="Find a player in the bracket…"
              aria-label="Find a player in the bracket"
              // Its border, which shows the focus, lies on the card's.
              style={{
                width: 'calc(100% + 2px)',
                height: 50,
                margin: -1,
                padding: '0 var(--pad-card)',
                borderRadius: 'var(--radius-lg)',
                background: 'none',
              }}
              value={search}
              onChange={(change) => setSearch(change.target.value)}
            />
          </Card>
          {isDouble ? (
            <>
              {bracketSection(knockoutRounds(event, 'winners'), 'Winners bracket')}
              {bracketSection(knockoutRounds(event, 'losers'), 'Losers bracket')}
              {bracketSection(knockoutRounds(event, 'grand_final'), 'Grand final')}
            </>
          ) : (
            <>
              {bracketSection(knockoutRounds(event, 'winners'))}
              <PlacementSection session={session} onSaved={countSavedGame} />
            </>
          )}
        </div>
      )}
    </div>
  );
}

function PlacementSection({ session, onSaved }: { session: TournamentSession; onSaved: () => void }) {
  const event = session.tournament;
  // The game for third place comes first, then the lower bands.
  const rounds = [...knockoutRounds(event, 'bronze'), ...knockoutRounds(event, 'placement')];
  if (rounds.length === 0) return null;
  // The last place that is played for cannot lie below the cut: with placements 8 and a cut of 4
  // it is 4, and the title reads "3rd–4th". At 3 or less it is just "3rd".
  const lowest = Math.min(event.config.placements ?? DEFAULT_PLACEMENTS, topCutSize(event));
  return (
    <Card title={`Placement games (${lowest > 3 ? `3rd–${ordinal(lowest)}` : '3rd'})`}>
      <p style={{ ...hintTextStyle, marginBottom: 'var(--space-4)' }}>
        Every place is decided by a game — the losers of each knockout round play off for their band. Results land in{' '}
        <b>Final placings</b> above.
      </p>
      <PlacementGames session={session} rounds={rounds} onSaved={onSaved} />
    </Card>
  );
}

/**
 * Leads to the score panel, which stands above the bracket, and back to the match when the panel goes. Whoever saved the
 * last result of a round is led to the button that goes on from there.
 */
function useScorePanelPlace(matchId: string | null) {
  const panel = useRef<HTMLDivElement>(null);
  const bracket = useRef<HTMLDivElement>(null);
  const nextStep = useRef<HTMLButtonElement>(null);
  // Where the desk was when it chose a match: the focused element and the top of the bracket in
  // the window. It is null when there is nothing to return to.
  const left = useRef<{ match: Element | null; top: number; leadsOn?: boolean } | null>(null);

  // A layout effect, so refs are already set and the page moves before the browser paints. With a
  // match it goes to the panel. Without one it goes to the next step if a result was saved and
  // that button exists, otherwise back to the match.
  useLayoutEffect(() => {
    if (matchId !== null) {
      panel.current?.scrollIntoView({ block: 'nearest' });
      panel.current?.focus({ preventScroll: true });
    } else if (left.current?.leadsOn && nextStep.current) {
      showNextStep();
      left.current = null;
    } else if (left.current && bracket.current) {
      // Scrolls by the distance the bracket has moved. If its top was at 120 and is at -180 now
      // that the panel is gone, the page scrolls by -300 and the bracket stands at 120 again.
      window.scrollBy(0, bracket.current.getBoundingClientRect().top - left.current.top);
      if (left.current.match instanceof HTMLElement) left.current.match.focus({ preventScroll: true });
      left.current = null;
    }
  }, [matchId]);

  // Does nothing while no button for a next step is rendered, so callers need not check whether
  // the round is complete.
  function showNextStep() {
    if (!nextStep.current) return;
    nextStep.current.scrollIntoView({ block: 'center' });
    nextStep.current.focus({ preventScroll: true });
    ignoreSecondPress(nextStep.current);
  }
  function keepPlace() {
    const top = bracket.current?.getBoundingClientRect().top ?? 0;
    left.current = { match: document.activeElement, top };
  }
  // Has an effect only after keepPlace, as the mark lives on the remembered place. A later
  // keepPlace starts without it.
  function leadOn() {
    if (left.current) left.current.leadsOn = true;
  }
  return { panel, bracket, nextStep, keepPlace, leadOn, showNextStep };
}

/** Whoever presses Enter twice on what led to the button, or holds it, has not seen the button yet. */
function ignoreSecondPress(button: HTMLButtonElement) {
  // On the same clock as the timeStamp of key events, so the two can be subtracted.
  const start = performance.now();
  const onKey = (event: KeyboardEvent) => {
    // A second Enter after 200 ms is swallowed, and so is a held key however long it repeats. A
    // fresh press after 700 ms works and removes the listener.
    const isMeant = !event.repeat && event.timeStamp - start > DOUBLE_PRESS_MS;
    if (isMeant) button.removeEventListener('keydown', onKey);
    else if (event.key === 'Enter' || event.key === ' ') event.preventDefault();
  };
  button.addEventListener('keydown', onKey);
}

/** The first match that is still to be played counts: that is whom the desk looks for. */
function useScrollToHit(bracket: RefObject<HTMLDivElement | null>, search: string) {
  // An effect and not part of the render, because the hits are found by the classes that the
  // bracket has already put into the page.
  useEffect(() => {
    if (!search.trim()) return;
    // The short delay is cancelled by the next keystroke, so quick typing scrolls once, for the
    // last text. Without an active hit the last one in the page is taken.
    const timer = setTimeout(() => {
      const hit =
        bracket.current?.querySelector('.bx-bk-hit-active') ??
        [...(bracket.current?.querySelectorAll('.bx-bk-hit') ?? [])].at(-1);
      const behavior = matchMedia('(prefers-reduced-motion: reduce)').matches ? 'auto' : 'smooth';
      hit?.scrollIntoView({ behavior, block: 'center', inline: 'center' });
    }, 60);
    return () => clearTimeout(timer);
  }, [bracket, search]);
}
