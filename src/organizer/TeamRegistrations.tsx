/*
 * Reads the teams registered for one post and lists each with its state and its open invitations.
 * It only displays: checking in happens elsewhere, as the closing note says. Trouble, loading, an
 * empty answer and the list are separate conditions, so teams already read stay visible beside a
 * later error.
 */
import { useCallback } from 'react';
import { listEventTeams, registrationStatusText } from '../backend/teams/teamRegistrations';
import { COMMUNITY_HUB_URL } from '../config';
import { useRead } from '../kit/hooks/useRead';
import { ReadTrouble } from '../kit/layout/ReadTrouble';
import { hintTextStyle, WIN_COLOR } from '../kit/style/styleTokens';

/** The teams that signed up for a post, and how ready each is. */
export function TeamRegistrations({ postId }: { postId: string }) {
  // An answer without teams becomes an empty list, so undefined is left to mean that nothing has
  // been read yet. The callback depends on postId alone, which keeps the reader the same between
  // renders.
  const read = useRead(useCallback(async () => (await listEventTeams(postId))?.teams ?? [], [postId]));
  const { data: teams } = read;
  return (
    <div className="bx-stack bx-stack--tight">
      <ReadTrouble read={read} text="Couldn't read the teams — check your connection." />
      {!teams && !read.error && <p style={hintTextStyle}>Loading…</p>}
      {teams?.length === 0 && <p style={hintTextStyle}>No teams pre-registered yet.</p>}
      {teams && teams.length > 0 && (
        <ul className="org-chips">
          {teams.map((registration) => {
            // Check-in outranks the registration's own status: a team with checkedInAt shows the
            // tick even if it isn't complete. A complete team not yet checked in has the same
            // colour but keeps its status text.
            const { team, checkedInAt, complete, pendingInvites } = registration;
            return (
              <li key={team.id}>
                <strong>{team.name}</strong>
                <span style={{ color: checkedInAt || complete ? WIN_COLOR : undefined }}>
                  {checkedInAt ? '✓ in' : registrationStatusText(registration)}
                </span>
                {pendingInvites.length > 0 && <span title="Invitations still pending">⏳{pendingInvites.length}</span>}
              </li>
            );
          })}
        </ul>
      )}
      <p style={hintTextStyle}>
        Check teams in from the event's Teams tab (Open → Teams).
        {COMMUNITY_HUB_URL && ' Moderator → Events on the hub has the same list.'}
      </p>
    </div>
  );
}
