import type { EventTeams } from '../../../backend/teams/teamRegistrations';
import type { TopTeamsStatus } from '../../../backend/teams/topTeams';
import type { EventState } from '../../../engine/model/event';
import { isOutOfEvent } from '../../../engine/model/findInEvent';
import { canonHandle } from '../../../shared/canonHandle';
import type { OnlineSeats } from '../draft/checkRoster';

const handleOf = ({ handle }: { handle: string | null }) => canonHandle(handle ?? '');

type Links = TopTeamsStatus['links'];

/** A team that is linked to an entry which is out has yet to be checked in. */
export const linksInEvent = (event: EventState, status: TopTeamsStatus | null | undefined): Links =>
  (status?.links ?? []).filter(({ entryId }) => !isOutOfEvent(event, entryId));

/** Accounts on teams that signed up online and still wait; the first team to name somebody has them. */
export function seatsOf(registered: EventTeams | null, links: Links): OnlineSeats {
  const seats = new Map<string, { teamId: string; name: string }>();
  for (const { team, checkedInAt, members } of registered?.teams ?? []) {
    if (checkedInAt || links.some((link) => link.team.id === team.id)) continue;
    for (const { account, handle } of members) {
      const key = canonHandle(handle ?? '');
      if (account && key && !seats.has(key)) seats.set(key, { teamId: team.id, name: team.name });
    }
  }
  return seats;
}

/** Players whom the desk took onto a team of its own making. Where they play now, its roster says. */
export function movedByDesk(registered: EventTeams | null): string[] {
  const teams = registered?.teams ?? [];
  const onLineups = new Set(teams.flatMap(({ checkedInAt, lineup }) => (checkedInAt ? lineup : [])).map(handleOf));
  const moved = teams.flatMap(({ conflicts }) => conflicts.filter((one) => one.moved)).map(handleOf);
  return moved.filter((handle) => handle && !onLineups.has(handle));
}

/** Entries whose team signed up online, with its name there. */
export function onlineEntries(registered: EventTeams | null, links: Links): Map<string, string> {
  const teams = registered?.teams ?? [];
  const entries = new Map(
    teams.flatMap(({ checkedInAt, entryId, team }) => (checkedInAt && entryId ? [[entryId, team.name] as const] : [])),
  );
  for (const { entryId, team } of links) {
    const found = teams.find((one) => one.team.id === team.id);
    if (found && !entries.has(entryId)) entries.set(entryId, found.team.name);
  }
  return entries;
}
