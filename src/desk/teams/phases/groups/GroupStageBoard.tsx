/*
 * Draws the group phase while it is being played: a card per bracket with the shown round's
 * matches, its resting teams and its standings, then the overall ranking. Progress is worked out
 * from the event on each render, and together with the view and one synced action it is handed to
 * PhaseBoard, so pairing and the rest of the board share one busy state. Pairing goes through the
 * store; the component keeps no copy of the event.
 */
import type { TeamEvent } from '../../../../engine/model/event';
import { isOutOfEvent } from '../../../../engine/model/findInEvent';
import { isFirstPhaseComplete } from '../../../../engine/pairing/eventShape';
import { roundRobinRoundCount } from '../../../../engine/pairing/roundRobinSchedule';
import { groupLetter } from '../../../../engine/team/groupLetter';
import { teamRoundRobinGroups } from '../../../../engine/team/teamGroups';
import { overflowTier, teamStandings } from '../../../../engine/team/teamStandings';
import { Button } from '../../../../kit/controls/Button';
import { Card } from '../../../../kit/layout/Card';
import { mutedTextStyle } from '../../../../kit/style/styleTokens';
import { plural } from '../../../../shared/texts';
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
import { GroupSecondPhase } from './GroupSecondPhase';
import { OverallRankingTable } from './OverallRankingTable';

type GroupStageBoardProps = { t: TeamEvent; store: TournamentSession; onGoKnockout: () => void };

/** A round robin in brackets while it is played. */
export function GroupStageBoard({ t, store, onGoKnockout }: GroupStageBoardProps) {
  const action = useSyncedAction();
  const progress = firstPhaseProgress(t);
  const { rounds, total, latest, open, koStarted } = progress;
  const view = useBoardView(t, latest, action);
  const { regNo, shownRound } = view;

  // Only an explicit false switches the knockout off; an event without phases counts as having
  // one.
  const noKnockout = t.phases?.ko === false;
  // Without a knockout nobody is cut, so the tables get null instead of a place to draw the line
  // at.
  const cutPlace = noKnockout ? null : overflowTier(t);
  // If no round has the shown number the list is empty, and each bracket falls back to its "No
  // match" line.
  const shown = rounds.find((round) => round.roundNumber === shownRound)?.matches ?? [];
  // Holds both sides of every shown match over all brackets; a team missing from it has no match
  // this round.
  const playing = new Set(shown.flatMap((match) => [match.playerAId, match.playerBId]));

  async function pairNext() {
    // Taken from this render, so both questions and the request name the same round even if the
    // event changes meanwhile: with latest 2 it stays 3.
    const next = latest + 1;
    const stillOpen = `${plural(open, 'match is', 'matches are')} still open in round ${latest}.`;
    // Open matches don't block the next round, they only cost a question; cancelling it leaves
    // before anything is sent.
    if (open > 0 && !window.confirm(`${stillOpen}\n\nPair round ${next} anyway?`)) return;
    const alone = `Couldn't sync with the other desks.\n\nPair round ${next} from THIS laptop anyway?`;
    // The action supplies force and gets the question about going on without the other desks.
    const isPaired = await action.run(({ force }) => store.team.pairNextRound({ round: next, force }), alone);
    // The chosen round is dropped only after a pairing that went through; otherwise the organizer
    // stays on the round being looked at.
    if (isPaired) view.showRound(null);
    // The pair button is disabled during the sync and goes once latest reaches total. Either can
    // lose the keyboard focus, so this runs after success and failure alike.
    focusStepHeadIfLost();
  }

  return (
    <PhaseBoard
      {...{ t, store, progress, view, action, onGoKnockout }}
      title={`Round ${latest}${total > 0 ? ` of ${total}` : ''}`}
      takeBackQuestion="Take back round 1 (to redraw)? Only possible while no match has started."
      pairing={
        latest < total && (
          <Button variant={open > 0 ? 'secondary' : 'primary'} disabled={action.isBusy || koStarted} onClick={pairNext}>
            {action.isBusy ? 'Syncing…' : `Pair round ${latest + 1}`}
          </Button>
        )
      }
      done={{
        title: '✓ Groups done — every result is in.',
        text: `Check the standings — ${stillTiedTeamsText(t.format)} are yours to order (▲▼): who goes through, the seeding and the final places — then start the knockout.`,
      }}
      settings={{
        label: noKnockout
          ? 'Change the tiebreak, or play a knockout after all'
          : 'Change top N, knockout size or tiebreak',
        form: (
          <GroupSecondPhase
            t={t}
            store={store}
            title={`${noKnockout ? 'After the round robin' : 'Who goes through'}, and the tiebreak`}
          />
        ),
      }}
    >
      <div className="bx-phase__groups">
        {teamRoundRobinGroups(t).map((ids, group) => {
          // The g of a match is the index of its bracket in teamRoundRobinGroups, the same index
          // that picks the standings below.
          const matches = shown.filter((match) => match.g === group);
          // A small bracket is through before the others.
          const isThrough = shownRound > roundRobinRoundCount(ids.length);
          // In a bracket of 5 one team sits out each round and is listed here. A bracket of 4 is
          // through after 3 rounds, so in round 4 its idle teams are not called resting. Teams out
          // of the event are left out too.
          const resting = isThrough ? [] : ids.filter((id) => !playing.has(id) && !isOutOfEvent(t, id));
          return (
            <Card key={group} title={`Group ${groupLetter(group)}`}>
              <div className="bx-stack">
                <div className="bx-stack bx-stack--tight">
                  <RoundMatches t={t} store={store} view={view} matches={matches} />
                  {matches.length === 0 && <p style={mutedTextStyle}>No match for this group in round {shownRound}.</p>}
                  {resting.map((id) => (
                    <div key={id} style={mutedTextStyle}>
                      Resting: <EntryLabel t={t} id={id} regNo={regNo} dim />
                    </div>
                  ))}
                </div>
                <TeamStandingsTable
                  {...{ t, store, regNo, cutPlace }}
                  group={teamStandings(t)[group]}
                  locked={koStarted}
                  decide={isFirstPhaseComplete(t)}
                />
              </div>
            </Card>
          );
        })}
      </div>
      <OverallRankingTable t={t} regNo={regNo} />
    </PhaseBoard>
  );
}
