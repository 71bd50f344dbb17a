/*
 * Turns the reply of one procedure into the numbers and posts of a community's dashboard. The
 * reply's single row holds the counts and, nested in it, the list of posts, so one request fills
 * the whole screen. Missing counts become 0, while a missing row gives null.
 */
import { firstRow, numberOf, readRpc, rowsOf, textOf, type Row } from '../client/request';

export type PostedEvent = {
  id: string;
  title: string;
  eventDate: string | null;
  location: string | null;
  status: string;
  published: boolean;
  tournamentId: string | null;
  goingCount: number;
  /** Only posts of team events have these. */
  teamSize?: number | null;
  teamsCount?: number;
  teamsReady?: number;
};

export type OrgDashboard = {
  events: number;
  players: number;
  upcoming: number;
  rsvps: number;
  eventsList: PostedEvent[];
};

/**
 * Makes a count that is absent or no number 0, so the fields can be plain numbers.
 */
const countOf = (value: unknown) => numberOf(value) ?? 0;

function postFromRow(row: Row): PostedEvent {
  // The team fields are added when teams_count is there, even if it is 0: a team event without
  // teams still has them, and for other posts the keys are absent. An unknown team size stays
  // null, since 0 would read as a size.
  return {
    id: String(row.id),
    title: textOf(row.title) ?? '',
    eventDate: textOf(row.event_date),
    location: textOf(row.location),
    status: textOf(row.status) ?? '',
    published: Boolean(row.published),
    tournamentId: textOf(row.tournament_id),
    goingCount: countOf(row.going_count),
    ...(row.teams_count != null && {
      teamSize: numberOf(row.team_size),
      teamsCount: countOf(row.teams_count),
      teamsReady: countOf(row.teams_ready),
    }),
  };
}

/** A community's counts and its posts on the events board. */
export async function fetchOrgDashboard(orgId: string): Promise<OrgDashboard | null> {
  const reply = firstRow(await readRpc('org_dashboard', { p_org: orgId }));
  if (!reply) return null;
  return {
    events: countOf(reply.events),
    players: countOf(reply.players),
    upcoming: countOf(reply.upcoming),
    rsvps: countOf(reply.rsvps),
    eventsList: rowsOf(reply.events_list).map(postFromRow),
  };
}
