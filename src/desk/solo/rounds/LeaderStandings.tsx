/*
 * Shows the first of the ranked players in a highlighted head, then the compact standings table
 * and the explanation of the tiebreaks. The ranking comes finished from the session and is not
 * sorted again here, so the head and the table agree on who leads.
 */
import type { PairTexts } from '../../../engine/roster/pairTexts';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { SeedChip } from '../../../kit/matches/SeedChip';
import { monoDigitsStyle } from '../../../kit/style/styleTokens';
import type { TournamentSession } from '../../store/deskStore';
import { formatTieValue } from '../../views/formatTieValue';
import { StandingsTable } from '../../views/StandingsTable';
import { TiebreakExplainer } from '../../views/TiebreakExplainer';

type LeaderStandingsProps = { session: TournamentSession; isRoundRobin: boolean; texts: PairTexts };

/** Who leads, and the ranking in short. */
export function LeaderStandings({ session, isRoundRobin, texts }: LeaderStandingsProps) {
  const event = session.tournament;
  const { ranked } = session;
  // Undefined while nobody is ranked; the head is then left out and the table stands alone.
  const [leader] = ranked;
  // The chip gets the number without its "#", hence the slice. A round robin shows the game
  // difference: 21 points for and 15 against read "GD 6". Swiss shows Buchholz if it was worked
  // out, and the test against undefined lets a value of 0 appear too.
  return (
    <Card padded={false}>
      {leader && (
        <div style={{ padding: 'var(--space-3) var(--space-4)', borderBottom: '1px solid var(--line)' }}>
          <Badge tone="accent" solid>
            {isRoundRobin ? 'Leader' : 'Swiss King'}
          </Badge>
          <div style={{ display: 'flex', alignItems: 'center', gap: 'var(--space-2)', margin: '8px 0 2px' }}>
            <SeedChip seed={texts.number(leader.playerId).slice(1)} />
            <b style={{ minWidth: 0, fontSize: 'var(--text-lg)', lineHeight: 1.25, overflowWrap: 'anywhere' }}>
              {texts.name(leader.playerId)}
            </b>
          </div>
          <span style={{ ...monoDigitsStyle, color: 'var(--text-2)', fontSize: 'var(--text-sm)' }}>
            {leader.standing.wins}–{leader.standing.losses} · {leader.standing.score} pts
            {isRoundRobin
              ? ` · GD ${leader.standing.gamePointsFor - leader.standing.gamePointsAgainst}`
              : leader.tiebreakers.buchholz !== undefined && ` · Buch ${formatTieValue(leader.tiebreakers.buchholz)}`}
          </span>
        </div>
      )}
      <StandingsTable tournament={event} ranked={ranked} variant="compact" historyEnabled={session.cloudEnabled} />
      <TiebreakExplainer tournament={event} />
    </Card>
  );
}
