/*
 * Renders a team Swiss that is being played: controls to pair the next round and change the number
 * of rounds, the matches of the round on show, and the standings. What may be done is worked out
 * on each render from the event and the stored champion, so the component keeps no tournament
 * state of its own. Pairing and the round count run through one synced action, and changes go to
 * the store. PhaseBoard gets the progress, the view and the action and draws the frame around it
 * all.
 */
import type { TeamEvent } from '../../../../engine/model/event';
import { isFirstPhaseComplete } from '../../../../engine/pairing/eventShape';
import { DEFAULT_KNOCKOUT_SIZE } from '../../../../engine/team/teamFormatPreset';
import { teamStandings } from '../../../../engine/team/teamStandings';
import { MAX_SWISS_ROUNDS } from '../../../../engine/team/teamSwissRoundPairings';
import { Button } from '../../../../kit/controls/Button';
import { Card } from '../../../../kit/layout/Card';
import { mutedTextStyle } from '../../../../kit/style/styleTokens';
import type { TournamentSession } from '../../../store/deskStore';
import { focusStepHeadIfLost } from '../../../views/stepHead';
import { EntryLabel } from '../../../views/EntryLabel';
import { useSyncedAction } from '../../../views/useSyncedAction';
import { TeamStandingsTable } from '../../standings/TeamStandingsTable';
import { stillTiedTeamsText } from '../../standings/tiebreakTexts';
import { firstPhaseProgress } from '../firstPhaseProgress';
import { PhaseBoard } from '../PhaseBoard';
import { RoundMatches } from '../RoundMatches';
import { useBoardView } from '../useBoardView';
import { SwissSecondPhase } from './SwissSecondPhase';

type SwissBoardProps = { t: TeamEvent; store: TournamentSession; onGoKnockout: () => void };

/** A team Swiss while it is played. */
export function SwissBoard({ t, store, onGoKnockout }: SwissBoardProps) {
  const { format } = t;
  // One action serves both pairing and the round count, so while either runs the pair button is
  // disabled and reads "Syncing…".
  const action = useSyncedAction();
  const progress = firstPhaseProgress(t);
  const { rounds, total, latest, leftOpen, koStarted } = progress;
  // The view follows the latest round until another one is picked, and caps a picked round at the
  // latest. It takes the action because opening a match clears what the action last reported.
  const view = useBoardView(t, latest, action);
  const { regNo, shownRound } = view;

  const isCrowned = store.championId !== null;
  // A crowned champion ends the Swiss just as a started knockout does, which matters for an event
  // without a knockout. Either one takes away the round count and the pair button.
  const isOver = koStarted || isCrowned;
  // With 3 of 5 rounds paired, round 4 can be paired. At 5 of 5 the button goes, and it comes back
  // if the total is raised to 6.
  const canPair = !isOver && latest < total;
  // Invalid results hold the next round back like missing ones, since the pairing is made from the
  // standings.
  const isBlocked = progress.unfinished.length + progress.invalid.length > 0;
  // A round number that isn't found gives an empty list, so the card renders without matches.
  const shown = rounds.find((round) => round.roundNumber === shownRound)?.matches ?? [];

  async function pairNext() {
    const next = latest + 1;
    const alone = `Couldn't sync with the other desks.\n\nPair round ${next} from THIS laptop's results anyway?`;
    // The text goes along as the question for pairing without the other desks. The force flag that
    // run hands in is passed to the store unchanged.
    const isPaired = await action.run(({ force }) => store.team.pairSwissRound({ round: next, force }), alone);
    // Null drops the picked round, so the view falls back to the latest, now the new one. If
    // nothing was paired, the desk stays on the round it was looking at.
    if (isPaired) view.showRound(null);
    // The pressed button may be gone by now: after round 5 of 5 is paired, canPair is false and
    // the focus would be lost with it.
    focusStepHeadIfLost();
  }
  const setRounds = (count: number) => action.run(async () => store.team.setSwissRounds(count, isCrowned));

  // The count can't fall below the rounds already paired, nor below 1: with round 3 paired, 4 can
  // go down to 3 but not to 2. The waiting note names the latest round only while leftOpen is
  // empty; otherwise it asks for every result without naming a round.
  const pairing = (
    <>
      {!isOver && (
        <div className="bx-row">
          <span style={mutedTextStyle}>Rounds</span>
          <Button
            variant="secondary"
            size="sm"
            aria-label="One round fewer"
            disabled={total <= Math.max(1, latest)}
            onClick={() => setRounds(total - 1)}
          >
            −
          </Button>
          <Button
            variant="secondary"
            size="sm"
            aria-label="One round more"
            disabled={total >= MAX_SWISS_ROUNDS}
            onClick={() => setRounds(total + 1)}
          >
            +
          </Button>
        </div>
      )}
      {canPair && (
        <Button
          disabled={action.isBusy || isBlocked}
          title={isBlocked ? 'Every result of this round must be in first' : undefined}
          onClick={pairNext}
        >
          {action.isBusy ? 'Syncing…' : `Pair round ${latest + 1}`}
        </Button>
      )}
      {canPair && isBlocked && (
        <p style={{ ...mutedTextStyle, flexBasis: '100%', textAlign: 'right' }}>
          Round {latest + 1} is paired from the standings, so it waits for every result
          {leftOpen.length === 0 && ` of round ${latest}`}.
        </p>
      )}
    </>
  );

  // Byes are split from the matches and listed below them as plain text, since there is nothing to
  // score. The standings use the first table that teamStandings returns. They are locked once the
  // knockout starts, and decide is set only when the first phase is complete.
  return (
    <PhaseBoard
      {...{ t, store, progress, view, action, pairing, onGoKnockout }}
      title={`Swiss · Round ${latest} of ${total}`}
      takeBackQuestion="Take back round 1 (to draw it again)? Only possible while no match has started."
      done={{
        title: '✓ Swiss done — every round is in.',
        text: `The top ${format.koSize ?? DEFAULT_KNOCKOUT_SIZE} (✓) go to the knockout — ${stillTiedTeamsText(format)} are yours to order (▲▼ in the standings): who goes through, the seeding and the final places — then start it.`,
      }}
      settings={{
        label:
          t.phases?.ko === false
            ? 'Change the tiebreak, or play a knockout after all'
            : 'Change the knockout size or tiebreak',
        form: (
          <Card title="After the Swiss, and the tiebreak">
            <SwissSecondPhase t={t} store={store} />
          </Card>
        ),
      }}
    >
      <div className="bx-phase__groups">
        <Card title={`Round ${shownRound}`}>
          <div className="bx-stack bx-stack--tight">
            <RoundMatches t={t} store={store} view={view} matches={shown.filter((match) => !match.isBye)} />
            {shown
              .filter((match) => match.isBye)
              .map((match) => (
                <div key={match.id} style={mutedTextStyle}>
                  Bye (counts as a win): <EntryLabel t={t} id={match.playerAId} regNo={regNo} dim />
                </div>
              ))}
          </div>
        </Card>
        <Card title="Standings">
          <TeamStandingsTable
            {...{ t, store, regNo }}
            group={teamStandings(t)[0]}
            locked={koStarted}
            decide={isFirstPhaseComplete(t)}
          />
        </Card>
      </div>
    </PhaseBoard>
  );
}
