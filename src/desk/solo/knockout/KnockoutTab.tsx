import type { TournamentSession } from '../../store/deskStore';

type KnockoutTabProps = {
  session: TournamentSession;
  /** Leads to the roster, where a straight bracket is started. */
  onGoStart: () => void;
};

export function KnockoutTab({ session }: KnockoutTabProps) {
  const rounds = session.tournament?.rounds.filter((round) => round.stage === 'knockout') ?? [];
  return <p>{rounds.length} knockout rounds paired.</p>;
}
