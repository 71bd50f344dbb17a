import type { EventTeams, PlaysFor } from '../../../backend/teams/teamRegistrations';
import type { TopTeamsStatus } from '../../../backend/teams/topTeams';
import type { TopTeamsState } from '../../store/publish/topTeamsStore';

/** The team that an entry is on the server. */
export type KnownTeam = { id: string; name: string; playsFor: PlaysFor | null };

/** From the links first; a checked-in registration adds entries, and the community that a link doesn't know. */
export function knownTeams(links: TopTeamsStatus['links'], registered: EventTeams | null): Map<string, KnownTeam> {
  const known = new Map(links.map(({ entryId, team }): [string, KnownTeam] => [entryId, team]));
  for (const { entryId, checkedInAt, team, playsFor } of registered?.teams ?? []) {
    if (!entryId || !checkedInAt) continue;
    const linked = known.get(entryId);
    if (!linked) known.set(entryId, { id: team.id, name: team.name, playsFor });
    else if (linked.id === team.id && !linked.playsFor) known.set(entryId, { ...linked, playsFor });
  }
  return known;
}

/** A source of communities: still read, unreadable, or there. */
export type Source<T> = { state: 'pending' } | { state: 'failed' } | { state: 'ok'; value: T };

export type Communities = {
  /** Entry id to community id; null when nothing could be learned. */
  map: ReadonlyMap<string, string> | null;
  loading: boolean;
  /** The source that could not be read. */
  missing: 'prereg' | 'topteams' | null;
};

/** `isFresh`: the answer to a reading that has just ended, so nothing more is on its way. */
export function linksOf({ status, loading, offline }: TopTeamsState, isFresh = false): Source<TopTeamsStatus['links']> {
  if (!isFresh && (loading || (status === undefined && !offline))) return { state: 'pending' };
  if (offline || status === undefined) return { state: 'failed' };
  return { state: 'ok', value: status?.links ?? [] };
}

/** Which community each entry plays for, as far as both sources tell. */
export function communitiesOf(links: Source<TopTeamsStatus['links']>, teams: Source<EventTeams | null>): Communities {
  const unknown = { map: null, loading: false, missing: null };
  if (links.state === 'pending' || teams.state === 'pending') return { ...unknown, loading: true };
  if (links.state === 'failed' && teams.state === 'failed') return unknown;
  const known = knownTeams(links.state === 'ok' ? links.value : [], teams.state === 'ok' ? teams.value : null);
  const map = new Map([...known].flatMap(([id, { playsFor }]) => (playsFor ? [[id, playsFor.id] as const] : [])));
  const missing = links.state === 'failed' ? 'topteams' : teams.state === 'failed' ? 'prereg' : null;
  return missing && map.size === 0 ? unknown : { map, loading: false, missing };
}

const REASONS: Record<string, string> = { admin: 'set by an admin', official: 'its official team' };

export const playsForLine = ({ name, why }: PlaysFor) =>
  `Plays for ${name} · ${REASONS[why] ?? 'every player is a member'}`;
