import type { PlaysFor } from '../../../backend/teams/teamRegistrations';
import { ServerLogo } from './ServerLogo';

/** The community that a team plays for. */
export function PlaysForBadge({ p, size = 40 }: { p: Pick<PlaysFor, 'name' | 'logoUrl'>; size?: number }) {
  return <ServerLogo url={p.logoUrl} name={p.name} size={size} title={`Plays for ${p.name}`} />;
}
