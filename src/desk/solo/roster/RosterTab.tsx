import { formatPlayerCount } from '../../../shared/texts';
import type { TournamentSession } from '../../store/deskStore';

type RosterTabProps = {
  session: TournamentSession;
  /** The start review was passed: round 1 is paired on the rounds tab. */
  onPrepareRounds: () => void;
  /** A straight bracket was started: it is played on the knockout tab. */
  onBracketStarted: () => void;
};

export function RosterTab({ session }: RosterTabProps) {
  return <p>{formatPlayerCount(session.tournament?.players.length ?? 0)} registered.</p>;
}
