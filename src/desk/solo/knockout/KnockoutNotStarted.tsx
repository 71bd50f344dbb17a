/*
 * Shows what a knockout is waiting for before its first round. An event that goes straight into
 * the bracket is only pointed to the Players tab. A top cut gets its format choice, a warning when
 * the cut does not suit a losers bracket, and the button that starts it. Format and start run
 * through one synced action, so they share its busy flag and its refusal.
 */
import { eliminationMode } from '../../../engine/bracket/eliminationMode';
import { projectedCut } from '../../../engine/bracket/knockoutEntrants';
import type { EventState } from '../../../engine/model/event';
import { isSwissDone } from '../../../engine/pairing/eventShape';
import { isRoundRobinGroups } from '../../../engine/standings/roundRobinGroups';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { buttonRowStyle, hintTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { isPowerOfTwo } from '../../../shared/powersOfTwo';
import type { TournamentSession } from '../../store/deskStore';
import { Refusal } from '../../views/Refusal';
import { focusStepHeadIfLost, StepTitle } from '../../views/stepHead';
import { goAloneQuestion, useSyncedAction } from '../../views/useSyncedAction';

const textStyle = { maxWidth: '75ch', margin: 0, color: 'var(--text-2)' };

/**
 * Starts nothing itself: its one button only calls onGoStart.
 */
export function StraightBracketNotStarted({ event, onGoStart }: { event: EventState; onGoStart: () => void }) {
  const kind = eliminationMode(event.config) === 'double' ? 'Double' : 'Single';
  return (
    <Card title={`${kind} elimination · not started`}>
      <p style={textStyle}>
        This event has no Swiss rounds: every player goes straight into the bracket. Add the players on the Players tab,
        then press <b>Review &amp; start</b> — that is where you choose desk-number order or a random draw and see round
        1 before anything is paired.
      </p>
      <div style={buttonRowStyle}>
        <Button onClick={onGoStart}>Go to Players →</Button>
      </div>
    </Card>
  );
}

/** The top cut before its first round: what it waits for, its format, and its start. */
export function TopCutNotStarted({ session }: { session: TournamentSession }) {
  const event = session.tournament;
  const { topCut } = event.config;
  const mode = eliminationMode(event.config);
  // Also decides for round-robin events, whose waiting text startSentence words differently. Until
  // it is true the start button is locked and the format choice is absent.
  const isReady = isSwissDone(event);
  const { isBusy, refusal, run } = useSyncedAction();
  // Counts the projected entrants instead of relying on topCut. If only 6 players would enter a
  // top 8, double elimination brings up the warning, because 6 is not a power of two; with 8 it
  // stays away.
  const cutSize = projectedCut(event).length;
  // Uses the same run as the start, so the start button is locked until the change of format has
  // gone through.
  const setElimination = (elimination: 'single' | 'double') =>
    run(async () => {
      // The config is passed on whole, so it has to be spread from the newest event. Spreading the
      // one from this render could put back older values of the other settings.
      const { config } = await session.newestEvent();
      session.updateConfig({ ...config, elimination });
      return null;
    });
  // The start button is always drawn and merely locked until the event is ready. The format row is
  // left out before that, and also for an event with phases.
  return (
    <Card
      title={
        <StepTitle>
          Top {topCut} {mode === 'double' ? 'Double Elim' : 'Knockout'}
        </StepTitle>
      }
    >
      <p style={textStyle}>{startSentence(event, isReady)}</p>
      {isReady && !event.phases && (
        <div style={buttonRowStyle}>
          Format:
          <Button
            variant={mode === 'single' ? 'primary' : 'secondary'}
            size="sm"
            aria-pressed={mode === 'single'}
            onClick={() => setElimination('single')}
          >
            Single elim
          </Button>
          <Button
            variant={mode === 'double' ? 'primary' : 'secondary'}
            size="sm"
            aria-pressed={mode === 'double'}
            onClick={() => setElimination('double')}
          >
            Double elim (losers bracket)
          </Button>
        </div>
      )}
      {isReady && mode === 'double' && !isPowerOfTwo(cutSize) && (
        <p style={warningTextStyle}>
          {cutSize} players made the cut, and a losers bracket needs 4, 8, 16 or 32: this knockout will be played as
          single elimination.
        </p>
      )}
      <div style={buttonRowStyle}>
        <Button
          size="lg"
          disabled={!isReady || isBusy}
          onClick={() => run(session.startTopCut, goAloneQuestion(`Start the Top ${topCut}`)).then(focusStepHeadIfLost)}
        >
          {isBusy ? 'Syncing every desk…' : `Start Top ${topCut}`}
        </Button>
      </div>
      <Refusal text={refusal} />
      {isReady && session.cloudEnabled && (
        <p style={{ ...hintTextStyle, maxWidth: '85ch', marginTop: 'var(--space-3)' }}>
          The crowd is watching the cut reveal. Starting the Top {topCut} gives you the <b>pairs by desk number</b> to
          call players to stadiums — <b>for you only</b>. The live feed will not change until you press{' '}
          <b>Start knockout rounds</b>.
        </p>
      )}
    </Card>
  );
}

/**
 * The kind of event is asked first and readiness second, so each kind has one text for waiting and
 * one for starting.
 */
function startSentence(event: EventState, isReady: boolean): string {
  const { topCut } = event.config;
  if (isRoundRobinGroups(event)) {
    if (!isReady) return 'Finish every round-robin round to unlock the knockout.';
    // A missing bracket count is taken as 1. From 2 brackets on, the sentence also says how
    // bracket-mates are spread; with one bracket it ends after the format.
    const seeding =
      (event.phases?.brackets ?? 1) > 1 ? ' — the top of each bracket, bracket-mates in opposite halves' : '';
    return `The round robin is complete. Seed the top ${topCut} into a single-elimination bracket${seeding}.`;
  }
  if (!isReady) return 'Finish all Swiss rounds to unlock the top cut.';
  // With a top cut of 8 and the double format this ends in "the top 8 into a double-elimination
  // bracket."
  return `Swiss is complete. Seed the top ${topCut} into a ${eliminationMode(event.config)}-elimination bracket.`;
}
