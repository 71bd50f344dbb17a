/*
 * Shows the number of active teams, followed by a coloured count of those not checked in when
 * there are any.
 */
import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import { activeTeamIds } from '../../../engine/team/teamGroups';
import { plural } from '../../../shared/texts';

/** "12 teams", and how many of them nobody has seen yet. */
export function PresentCount({ t }: { t: EventState }) {
  const ids = activeTeamIds(t);
  // An id for which no team is found counts as absent too.
  const absent = ids.filter((id) => !findTeam(t, id)?.checkedIn).length;
  return (
    <>
      <b>{plural(ids.length, 'team')}</b>
      {absent > 0 && <span style={{ color: 'var(--draw)' }}> · {absent} not ticked present yet</span>}
    </>
  );
}
