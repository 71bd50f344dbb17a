import type { TeamSize } from '../model/event';
import { asTeamSize } from '../team/teamFormatPreset';

/** What a notice about a team registration carries; older notices lack some of it. */
type TeamNotice = { players?: unknown; size?: unknown; needed?: unknown };

export function noticeTeamSize({ size, needed }: TeamNotice): TeamSize {
  if (typeof size === 'number') return asTeamSize(size);
  // From before there were other sizes.
  return typeof needed === 'number' && needed >= 5 ? 5 : 3;
}

/** " (2/3 accepted + reserve)", or nothing when the notice does not say how many accepted. */
export function acceptedCountSuffix(notice: TeamNotice): string {
  const { players, needed } = notice;
  if (typeof players !== 'number') return '';
  const size = noticeTeamSize(notice);
  const reserve = typeof needed === 'number' && needed > size ? ' + reserve' : '';
  return ` (${Math.min(players, size)}/${size} accepted${reserve})`;
}
