/**
 * Turns the server's status codes for a team change into words for staff. The phrases are
 * fragments, since callers such as useTeamChanges mostly put a name in front, as in "Ana: already
 * invited". The lookup goes through Object.hasOwn, so a status like "constructor" can't pick up
 * something inherited, and a code without an entry is shown as it came.
 */
const TEXTS: Record<string, string> = {
  invited: 'invited ✓ — they join when they accept',
  added: 'added ✓',
  already_invited: 'already invited',
  already_member: 'already on the team',
  declined_recently: 'declined an invitation this week — try again later',
  team_full: 'the team is full',
  reserve_taken: 'the team already has a reserve',
  invite_limit: '30 invitations today — try tomorrow',
  not_found: 'no player with that handle',
  on_other_team: 'is on another team — they must leave it first (or invite them)',
  stale: 'the team changed — refreshed',
  unchanged: 'no change',
  transfer_first: 'give the ★ to someone else first',
  captain_needs_account: 'the ★ must be a player with a Didovo ZE',
  not_on_lineup: 'is not on its lineup here',
  deck_not_theirs: 'that deck is not theirs — refresh',
  no_invite: 'that invitation is no longer open',
  cancelled: 'invitation taken back',
  team_retired: 'the team was disbanded',
};

/** What a staff change of a team came to, from the server's word for it. */
export const teamActionText = (status: string) => (Object.hasOwn(TEXTS, status) ? TEXTS[status]! : status);
