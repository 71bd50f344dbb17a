/*
 * Lists the paired rounds of one stage as plain cards, without any controls. Rounds keep the order
 * they have in the event, and a missing score shows as 0, so a match not yet played reads 0–0.
 */
import type { EventState, Stage } from '../../../engine/model/event';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { Card } from '../../../kit/Card';
import { monoDigitsStyle } from '../../../kit/styleTokens';
import { EntryLabel } from '../../views/EntryLabel';

/** The rounds of a stage as they were paired, with the boards won so far. */
export function PairedRounds({ t, stage }: { t: EventState; stage: Stage }) {
  // Worked out once here and shared by all the labels below.
  const regNo = registrationNumbers(t.players);
  const rounds = t.rounds.filter((round) => round.stage === stage);
  // Without this an unpaired stage would give an empty array and show nothing at all.
  if (rounds.length === 0) return <Card>No round is paired yet.</Card>;
  return rounds.map((round) => (
    <Card key={round.id} title={`Round ${round.roundNumber}`}>
      {round.matches.map((match) => (
        <div key={match.id} className="bx-row">
          <EntryLabel t={t} id={match.playerAId} regNo={regNo} />
          <span style={monoDigitsStyle}>{match.isBye ? 'bye' : `${match.pointsA ?? 0}–${match.pointsB ?? 0}`}</span>
          {!match.isBye && <EntryLabel t={t} id={match.playerBId} regNo={regNo} />}
        </div>
      ))}
    </Card>
  ));
}
