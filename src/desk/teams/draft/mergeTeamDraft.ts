import { jsonEqual } from '../../../shared/jsonEqual';
import { emptyTeamMember, type TeamDraft } from './teamDraft';

/**
 * Another laptop changed the team while its form is open here: rows that were touched here stay, the others follow. Rows
 * are told apart by their player, since a removed one lets those below move up.
 */
export function mergeTeamDraft(draft: TeamDraft, before: TeamDraft, now: TeamDraft): TeamDraft {
  const isOwn = (row: number) => !jsonEqual(draft.members[row], before.members[row]);
  const members = draft.members.map((member, row) => {
    if (isOwn(row) || !member.mid) return member;
    return now.members.find(({ mid }) => mid === member.mid) ?? emptyTeamMember();
  });
  const known = new Set([...before.members, ...draft.members].map(({ mid }) => mid));
  now.members.forEach((member, row) => {
    if (!member.mid || known.has(member.mid)) return;
    const isFree = (at: number) => members[at] !== undefined && !members[at].name && !isOwn(at);
    const free = isFree(row) ? row : members.findIndex((_, at) => isFree(at));
    if (free >= 0) members[free] = member;
  });
  const captainMid = now.members[now.captain]?.mid;
  const captain = members.findIndex(({ mid }) => mid !== undefined && mid === captainMid);
  return {
    ...draft,
    name: draft.name === before.name ? now.name : draft.name,
    logoUrl: draft.logoUrl === before.logoUrl ? now.logoUrl : draft.logoUrl,
    members,
    captain: draft.captain === before.captain && captain >= 0 ? captain : draft.captain,
  };
}
