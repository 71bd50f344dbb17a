import { Badge } from '../../kit/layout/Badge';
import { Avatar } from '../../kit/people/Avatar';
import { isPlayerTeam } from './teamRules';

type PlayerTeamLogoProps = { url?: string | null; name: string; size: number };

export const PlayerTeamLogo = ({ url, name, size }: PlayerTeamLogoProps) => (
  <Avatar src={url} name={name} size={size} style={{ borderRadius: Math.round(size * 0.22) }} />
);

/** Whether a community stands behind the team, or players made it themselves. */
export const TeamStatusChip = ({ team }: { team: { status: string } }) =>
  isPlayerTeam(team) ? <Badge>Player team</Badge> : <Badge tone="win">✓ Official</Badge>;
