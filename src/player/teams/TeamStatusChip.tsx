import { Badge } from '../../kit/layout/Badge';
import { isPlayerTeam } from './teamRules';

/** Whether a community stands behind the team, or players made it themselves. */
export const TeamStatusChip = ({ team }: { team: { status: string } }) =>
  isPlayerTeam(team) ? <Badge>Player team</Badge> : <Badge tone="win">✓ Official</Badge>;
