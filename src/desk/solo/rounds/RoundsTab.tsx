import type { TournamentSession } from '../../store/deskStore';

type RoundsTabProps = {
  session: TournamentSession;
  /** The start review on the roster was passed for this event. */
  preStartReviewed: boolean;
  onProceedKnockout: () => void;
};

export function RoundsTab({ session }: RoundsTabProps) {
  return <p>{session.tournament?.rounds.length ?? 0} rounds paired.</p>;
}
