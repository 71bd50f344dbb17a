/*
 * Compares a waiting registration with the desk's handle index to find out whether its players
 * already stand on an entry. A shared entry with the same name counts as the same team, one with
 * another name is only a question for the organizer, and scattered players are listed one by one.
 */
import type { RegisteredTeam } from '../../../backend/teams/teamRegistrations';
import { canonHandle } from '../../../shared/canonHandle';
import { normalizeName } from '../../../shared/texts';
import type { teamListHandles } from '../draft/teamMembers';

type Handles = ReturnType<typeof teamListHandles>;
type Place = { entry: string; label: string };

/** The entry on which the players of a registration stand together: it was added at the desk. */
export function samePlayersEntry({ members }: RegisteredTeam, index: Handles): Place | null {
  const handles = members.flatMap(({ account, handle }) => (account && handle ? [canonHandle(handle)] : []));
  const found = handles.flatMap((handle) => index.get(handle) ?? []);
  const [first] = found;
  // Two matches are enough for a larger team, while a team with one account needs just that one.
  // Without any match the answer is null.
  if (!first || found.length < Math.min(2, handles.length)) return null;
  return found.every(({ entry }) => entry === first.entry) ? first : null;
}

export type Elsewhere = Place & { handle: string };

/** What the desk's own list says of a registration that waits and has no entry yet. */
export function deskFactsOf(registration: RegisteredTeam, tiedEntry: string | null, index: Handles) {
  const isOpen = !tiedEntry && !registration.checkedInAt;
  const same = isOpen ? samePlayersEntry(registration, index) : null;
  // Drops the entry number before comparing, so "T7 Night Owls" is matched as "Night Owls".
  const isSameName = same && normalizeName(same.label.replace(/^T\S+ /, '')) === normalizeName(registration.team.name);
  const handles = [...registration.members, ...registration.pendingInvites].map(({ handle }) =>
    canonHandle(handle ?? ''),
  );
  const elsewhere: Elsewhere[] = isSameName
    ? []
    : handles.flatMap((handle) => {
        const place = index.get(handle);
        return place && place.entry !== tiedEntry ? [{ ...place, handle }] : [];
      });
  return { sameTeam: isSameName ? same : null, otherName: isSameName ? null : same, elsewhere };
}
