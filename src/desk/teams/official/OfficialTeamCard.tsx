/*
 * Shows a server team beside an event entry so that a person can judge whether both are the same
 * team. It only displays: the roster comparison comes from rosterMatch, and linking is left to the
 * dialog around it.
 */
import { SavedTeamLogo } from '../../../kit/people/SavedTeamLogo';
import type { ServerTeam } from '../../../backend/teams/topTeams';
import type { EventState } from '../../../engine/model/event';
import { mutedTextStyle, noticeBoxStyle, positiveTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { ordinal } from '../../../shared/ordinal';
import { rosterMatch } from './officialRoster';
import { communityText, rosterText } from './serverTeamTexts';

/** A team on the server, held against an entry: is it the same one? */
export function OfficialTeamCard({ t, id, team }: { t: EventState; id: string; team: ServerTeam }) {
  // Gives the closing line its numbers and its colour. With 2 of 3 it reads “2 of 3 players at
  // this event match”, with 1 of 3 “matches”; 0 turns it into a warning to look again.
  const { match, of } = rosterMatch(t, id, team);
  // May be missing, and so may its date, placement and team count; “of 16” appears only after a
  // placement.
  const last = team.lastEvent;
  return (
    <section className="bx-stack bx-stack--tight" style={noticeBoxStyle}>
      <div className="bx-row">
        <SavedTeamLogo url={team.logoUrl} name={team.name} size={36} />
        <strong>{team.name}</strong>
        {team.status === 'unofficial' && ' · player team (not official)'}
      </div>
      <span style={mutedTextStyle}>{communityText(team)}</span>
      <span>{rosterText(team.members, 'No players on file')}</span>
      {last && (
        <span style={mutedTextStyle}>
          Last event: {last.name}
          {last.date && ` · ${last.date}`}
          {last.placement && ` · ${ordinal(last.placement)}`}
          {last.placement && last.teams && ` of ${last.teams}`}
        </span>
      )}
      <span style={match > 0 ? positiveTextStyle : warningTextStyle}>
        {match} of {of} player{of === 1 ? '' : 's'} at this event match{match === 1 && 'es'} the official roster
        {match === 0 && ' — make sure it is really the same team'}
      </span>
    </section>
  );
}
