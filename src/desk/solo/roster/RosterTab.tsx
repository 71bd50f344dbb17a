/*
 * Shows the registration step of one tournament in one of two states, depending on whether the
 * roster is locked. While it is open, players are added and, from two on, a start review can be
 * opened over the hidden roster. Once it is locked, the same card explains what can still be
 * changed and reports what this laptop failed to get in. The roster is read afresh from the
 * session's tournament on each render, so a start made elsewhere switches the state without any
 * action here.
 */
import { useEffect, useState, type ReactNode } from 'react';
import { readRoster, type Roster } from '../../../engine/roster/readRoster';
import { usePartCatalog, usePartsIndex } from '../../../gear/usePartsIndex';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import type { TournamentSession } from '../../store/deskStore';
import { Refusal } from '../../views/Refusal';
import { focusStepHeadIfLost, goToStep, StepTitle } from '../../views/stepHead';
import { BracketStartReview } from '../start/BracketStartReview';
import { SwissStartReview } from '../start/SwissStartReview';
import { AddPlayers } from './AddPlayers';
import { forgetOpenCard, readOpenCard } from './playerFinder';
import { keepPastedText, readPastedText } from './pastedText';
import { RosterList } from './RosterList';
import { ROSTER_SHEET } from './rosterSheet';

type RosterTabProps = {
  session: TournamentSession;
  /** The start review was passed: round 1 is paired on the rounds tab. */
  onPrepareRounds: () => void;
  /** A straight bracket was started: it is played on the knockout tab. */
  onBracketStarted: () => void;
};

/** Registration and check-in, until the event starts. */
export function RosterTab(props: RosterTabProps) {
  injectStyleOnce('bx-roster-style', ROSTER_SHEET);
  // What was typed for one event means nothing in the next.
  return <RosterDesk key={props.session.tournament.id} {...props} />;
}

/**
 * Holds the state that belongs to one event: whether the review is open and the text of a start
 * that was refused. The key set by the parent remounts this component when the event id changes,
 * which resets both.
 */
function RosterDesk({ session, onPrepareRounds, onBracketStarted }: RosterTabProps) {
  const event = session.tournament;
  const roster = readRoster(event);
  const { locked, count } = roster;
  const catalog = usePartCatalog();
  const index = usePartsIndex();
  const [isReviewing, setIsReviewing] = useState(false);
  /** Another laptop was faster: the review, which would say so, is gone by then. */
  const [lostStart, setLostStart] = useState<string | null>(null);
  // Setting state during render makes React run this component again before its children, so an
  // outdated refusal is never painted. A refusal that left the roster open is dropped here as
  // well; the text survives only beside a locked roster.
  if (lostStart !== null && !locked) setLostStart(null);

  // Passes the draw through unchanged and returns the same answer to the review, while keeping a
  // copy here. The review unmounts as soon as the roster locks, so its own copy could not be shown
  // afterwards.
  const startBracket: TournamentSession['bracket']['start'] = async (...draw) => {
    const answer = await session.bracket.start(...draw);
    setLostStart(answer);
    return answer;
  };

  // Chooses the review by the kind of event: a bracket-only roster is started from the review
  // itself, any other is only confirmed there and then handed on to pairing.
  function startReview() {
    const leave = () => setIsReviewing(false);
    if (roster.bracketOnly) {
      return (
        <BracketStartReview
          tournament={event}
          cloud={session.cloudEnabled}
          onStart={startBracket}
          onCancel={() => goToStep(leave)}
          onStarted={onBracketStarted}
          onSwitchToSingle={(options) => session.bracket.setShape('single', options)}
        />
      );
    }
    return (
      <SwissStartReview
        tournament={event}
        activeCount={count}
        onCancel={() => goToStep(leave)}
        onConfirm={() => {
          // The review is closed before control passes on, so this tab is back on its roster if it
          // is still mounted.
          leave();
          onPrepareRounds();
        }}
        newestEvent={session.newestEvent}
        onUpdateConfig={session.updateConfig}
        onSetPhases={session.setPhases}
      />
    );
  }

  // A lock outranks an open review: when the event starts elsewhere, the review disappears and the
  // locked roster is shown in its place.
  const showsReview = isReviewing && !locked;
  return (
    <>
      {showsReview && startReview()}
      {/* Whoever comes back finds the half-checked card, the open editor and the pasted list as they were. */}
      <div className="bx-roster" hidden={showsReview}>
        <Card
          title={<StepTitle>{locked ? `Roster · ${count} (locked)` : `Add players · ${count} on roster`}</StepTitle>}
        >
          <div className="bx-roster__stack">
            {locked ? (
              <>
                <Refusal text={lostStart} />
                <NotAdded eventId={event.id} />
                <p>{lockedText(roster, event.phases?.first === 'rr')}</p>
              </>
            ) : (
              <AddPlayers session={session} catalog={catalog} index={index}>
                {count >= 2 && (
                  <div className="bx-roster__start">
                    <span>{count} players added — ready to seed.</span>
                    <Button type="button" onClick={() => setIsReviewing(true)}>
                      Review &amp; start →
                    </Button>
                  </div>
                )}
              </AddPlayers>
            )}
          </div>
        </Card>
        <Card title="Roster">
          <RosterList session={session} catalog={catalog} index={index} />
        </Card>
      </div>
    </>
  );
}

/** Another laptop may start while somebody is being checked here, or before a pasted list is added. */
function NotAdded({ eventId }: { eventId: string }) {
  // Both values are read once, on mount, and kept in state. The effect below erases their sources,
  // so reading them again on a later render would lose the messages.
  const [name] = useState(() => readOpenCard(eventId));
  const [list] = useState(() => readPastedText(eventId).trim());
  useEffect(() => {
    forgetOpenCard(eventId);
    keepPastedText(eventId, '');
    // The card was high, and the window may stand below what took its place.
    if (name || list) focusStepHeadIfLost();
  }, [eventId, name, list]);
  return (
    <>
      <Refusal
        text={
          name &&
          `${name} wasn't added: the event started while their card was open. To add them, take round 1 back before it is scored.`
        }
      />
      <Refusal
        text={
          list &&
          "The pasted list wasn't added on this laptop: the event started first. If somebody is missing, take round 1 back before it is scored, and paste it again."
        }
      />
    </>
  );
}

/**
 * Once a bracket is drawn nobody can be dropped, otherwise dropping still works, hence two texts.
 * Active players who are in the excluded set are named only when a knockout has started: with A, B
 * and C active and C excluded, the sentence names C.
 */
function lockedText({ bracketOnly, knockoutStarted, active, excluded }: Roster, isRoundRobin: boolean): ReactNode {
  if (bracketOnly || knockoutStarted) {
    const late = active.filter(({ id }) => excluded.has(id)).map(({ displayName }) => displayName);
    return (
      <>
        Roster is locked — the bracket has started, so players can't be added, renamed or dropped (the bracket is
        drawn). If a player has to leave, enter their next match as a loss at the desk.
        {knockoutStarted &&
          late.length > 0 &&
          ` Not in the bracket: ${late.join(', ')} — registered on another desk after the bracket started. They are not ranked and get no points or career result.`}
      </>
    );
  }
  return (
    <>
      Roster is locked — {isRoundRobin ? 'the round robin' : 'Swiss'} has started, so players can't be added or renamed
      once matches are underway (keeps standings + pairings consistent). <strong>Dropping still works</strong>: a player
      who leaves mid-event sits out future pairings, and their played matches keep counting.
    </>
  );
}
