/*
 * Builds two short display texts for a server team: one line with its members and their marks, and
 * one with the community behind it.
 */
import type { ServerTeam } from '../../../backend/teams/topTeams';

type Member = { name: string; displayName?: string | null; handle?: string | null; role: string };

/** "★ Ana @ana · Ben · (R) Cem" */
export function rosterText(members: readonly Member[], nobody: string): string {
  // A role without a mark gets no prefix; an empty display name falls back to the name.
  const marks: Record<string, string> = { captain: '★ ', reserve: '(R) ' };
  const texts = members.map(
    ({ name, displayName, handle, role }) => `${marks[role] ?? ''}${displayName || name}${handle ? ` @${handle}` : ''}`,
  );
  return texts.join(' · ') || nobody;
}

/**
 * The home community wins; with neither one known the text is empty.
 */
export const communityText = ({ homeOrg, registeredOrg }: ServerTeam) =>
  homeOrg ?? (registeredOrg ? `registered by ${registeredOrg}` : '');
