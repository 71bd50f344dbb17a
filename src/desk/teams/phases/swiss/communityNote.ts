/*
 * Turns what is known of the teams' communities into one sentence for the setup screen, with a
 * flag for warning style and, where loading failed, a text for the start to ask with. The cases
 * are tested in order, from no cloud through loading and failures to the actual counts.
 */
import { plural } from '../../../../shared/texts';
import type { Communities } from '../../official/playsFor';

/** What the organizer should know of the communities before round 1. `ask`: the start asks with it, too. */
export type CommunityNote = { text: string; warn: boolean; ask?: string };

const note = (text: string): CommunityNote => ({ text, warn: false });
/**
 * The same sentence serves as warning and as question; having ask set is also what brings up the
 * Retry button.
 */
const doubt = (text: string): CommunityNote => ({ text, warn: true, ask: text });

export function communityNoteText(
  { map, loading, missing }: Communities,
  cloudEnabled: boolean,
  activeIds: readonly string[],
): CommunityNote {
  if (!cloudEnabled) {
    const text = 'Community info needs the cloud (this event is local only) — round 1 is drawn plain random.';
    // Warns without ask: a local event has nothing to load again, so the start isn't held up by a
    // question.
    return { text, warn: true };
  }
  // Tested before the map, so that a map still on its way isn't reported as a failure.
  if (loading) return note('Checking which community each team plays for…');
  if (!map) {
    return doubt(
      "Couldn't load which community each team plays for (offline?) — round 1 would be drawn plain random, so two teams of the same community may meet.",
    );
  }
  // Teams without a known community drop out here, while duplicates stay, as the count of shared
  // ones below needs them.
  const communities = activeIds.flatMap((id) => map.get(id) ?? []);
  const ofTeams = `${communities.length} of ${plural(activeIds.length, 'team')}`;
  if (missing) {
    const source = missing === 'prereg' ? 'the pre-registrations' : 'the Vud Odiro links';
    return doubt(
      `Couldn't load ${source} — only ${ofTeams}' communities are known, so round 1 may still pair two teams of the same community.`,
    );
  }
  if (communities.length === 0) {
    return note('No team here is known to play for a community — round 1 is plain random.');
  }
  // Counts teams, not communities: A, A, B gives 2 and A, A, B, B gives 4. Comparing positions
  // keeps a team from matching itself.
  const shared = communities.filter((one, at) => communities.some((other, index) => index !== at && other === one));
  if (shared.length === 0) return note('No two teams play for the same community — round 1 is plain random.');
  return note(
    `Round 1 keeps teams of the same community apart wherever it can (${shared.length} of ${plural(activeIds.length, 'team')} share a community). From round 2 on, only the record counts.`,
  );
}
