/*
 * Draws a community's saved logo, 40 wide unless told otherwise, with a title that says whom the
 * team plays for.
 */
import { SavedTeamLogo } from '../../../kit/people/SavedTeamLogo';
import type { PlaysFor } from '../../../backend/teams/teamRegistrations';

/** The community that a team plays for. */
export function PlaysForBadge({ p, size = 40 }: { p: Pick<PlaysFor, 'name' | 'logoUrl'>; size?: number }) {
  return <SavedTeamLogo url={p.logoUrl} name={p.name} size={size} title={`Plays for ${p.name}`} />;
}
