/*
 * Shows a bordered tile with the team's logo and hands `Picture` the upper-case initials as
 * fallback. Both lookups use the same id, one for the logo and one for the display name, and each
 * tolerates a missing record.
 */
import type { EventState } from '../../engine/model/event';
import { findEntry, findTeam } from '../../engine/model/findInEvent';
import { Picture } from '../../kit/layout/Picture';
import { monoDigitsStyle, tileStyle } from '../../kit/style/styleTokens';
import { initialsOf } from '../../shared/initialsOf';

/** A team's logo, or the initials of its name. */
export function TeamLogoTile({ t, id, size = 60 }: { t: EventState; id: string; size?: number }) {
  // Without a team or a logo this is undefined, which leaves `Picture` with the initials as
  // fallback.
  const logoUrl = findTeam(t, id)?.logoUrl;
  return (
    <span
      style={{
        ...tileStyle(size),
        border: '1px solid var(--line)',
        borderRadius: 8,
        background: 'var(--surface-card)',
      }}
    >
      <Picture
        src={logoUrl}
        style={{ width: '100%', height: '100%', objectFit: 'cover' }}
        fallback={
          <span
            aria-hidden="true"
            style={{ ...monoDigitsStyle, color: 'var(--text-quiet)', fontSize: 'var(--text-sm)' }}
          >
            {initialsOf(findEntry(t, id)?.displayName ?? '').toUpperCase()}
          </span>
        }
      />
    </span>
  );
}
