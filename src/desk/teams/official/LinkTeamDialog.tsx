/*
 * Lets the user search for a server team, compare its roster with the entry's and link the two.
 * Picking a team replaces the list with its card; typing again or going back drops the pick. Two
 * things can hold up a link: no player in common, which is checked here before anything is sent,
 * and a link to another entry, which the answer reports. Either one shows a warning and turns the
 * same button into the confirming second press. The dialog closes itself only once the link
 * stands.
 */
import { useState } from 'react';
import type { ServerTeam } from '../../../backend/teams/topTeams';
import type { EventState } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { TextField } from '../../../kit/fields/TextField';
import { Badge } from '../../../kit/layout/Badge';
import { SavedTeamLogo } from '../../../kit/people/SavedTeamLogo';
import { errorTextStyle, mutedTextStyle, pickRowStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import type { TournamentSession } from '../../store/deskStore';
import { NO_RANKING_TEXT, withBlanks } from '../../store/publish/officialTeams';
import { entryName, rosterMatch } from './officialRoster';
import { OfficialTeamCard } from './OfficialTeamCard';
import { useTeamSearch } from './useTeamSearch';

type LinkTeamDialogProps = {
  t: EventState;
  store: TournamentSession;
  id: string;
  /** The team to begin with. */
  initial: ServerTeam | null;
  onClose: () => void;
};

/** Says that an entry is a team which the server knows already. */
export function LinkTeamDialog({ t, store, id, initial, onClose }: LinkTeamDialogProps) {
  const name = entryName(t, id);
  // Starts with the given team's name, or else the entry's own name, so that likely teams are
  // looked up before anything is typed.
  const [query, setQuery] = useState(initial?.name ?? name);
  const [picked, setPicked] = useState(initial);
  // Set after the warning that no player matches has been shown; it belongs to the picked team and
  // is cleared with it.
  const [isSure, setIsSure] = useState(false);
  // The entry that holds the picked team's link. Null means no conflict; a conflict whose entry is
  // not known must stay different from null, or the question about moving the link would not
  // appear.
  const [otherEntry, setOtherEntry] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  // While the text is still the given team's name, that team alone is listed and no search results
  // are used. The first edit switches to the search.
  const isInitial = initial !== null && query === initial.name;
  const search = useTeamSearch(isInitial ? '' : query, NO_RANKING_TEXT);
  const teams = isInitial ? [initial] : search.teams;

  // Every change of pick goes through here, also the one to null. Without the resets, a
  // confirmation given for one team would count for the next.
  function pick(team: ServerTeam | null) {
    setPicked(team);
    setIsSure(false);
    setOtherEntry(null);
    setError(null);
  }

  // Called with move only after an answer has named a conflict, since otherEntry is set nowhere
  // else but from an answer.
  async function link(team: ServerTeam, move = false) {
    // With 0 matching players the first press sends nothing and only shows the warning; the second
    // finds isSure set and goes on. One matching player is enough to skip this step.
    if (!move && !isSure && rosterMatch(t, id, team).match === 0) return setIsSure(true);
    setBusy(true);
    setError(null);
    // The move key is left out altogether unless the user has agreed to move the link. One item is
    // sent, so the first answer is the one for this entry.
    const answers = await store.officialTeams
      .link([{ entryId: id, teamId: team.id, ...(move && { move: true as const }) }])
      .finally(() => setBusy(false));
    const answer = answers?.[0];
    // No answer at all is taken as a failed connection; the pick stays, so the same button can try
    // again.
    if (!answer) return setError('Not linked — check the connection and try again.');
    // 'unchanged' means the link was there already, which is as good as a new one.
    if (answer.status === 'linked' || answer.status === 'unchanged') return onClose();
    // Not an error yet: the button becomes “Move it here”, and the next press sends the same link
    // with move.
    if (answer.status === 'team_linked_elsewhere') return setOtherEntry(answer.otherEntryId ?? '');
    setError(
      answer.status === 'team_not_active'
        ? 'That team was disbanded — it can no longer be linked.'
        : `Not linked (${withBlanks(answer.status)}).`,
    );
  }

  return (
    <ModalDialog title={`Link ${name} to a team`} width={620} onClose={onClose}>
      <div className="bx-stack">
        <p className="bx-hint">
          A returning team keeps its Vud Odiro points when its players change. Link only if this IS that team.
        </p>
        <TextField
          label="Find a team (official or a player's saved team)"
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- opened to be typed into
          autoFocus
          autoComplete="off"
          value={query}
          onChange={(event) => {
            setQuery(event.target.value);
            // Brings the list back, because results are hidden while a team is picked.
            pick(null);
          }}
        />
        {!picked && search.isSearching && <p className="bx-hint">Searching…</p>}
        {!picked && search.noneFound && <p className="bx-hint">No team matches “{query.trim()}”.</p>}
        {!picked &&
          teams.map((team) => {
            // Counted for each team in the list, so the right one can be told from its namesakes
            // before it is picked.
            const { match, of } = rosterMatch(t, id, team);
            return (
              <button key={team.id} type="button" style={pickRowStyle} onClick={() => pick(team)}>
                <SavedTeamLogo url={team.logoUrl} name={team.name} size={24} />
                <strong>{team.name}</strong>
                {team.status === 'unofficial' && <Badge>Player team</Badge>}
                <span style={mutedTextStyle}>
                  {team.homeOrg ?? team.registeredOrg ?? ''} · {match}/{of} match
                </span>
              </button>
            );
          })}
        {picked && <OfficialTeamCard t={t} id={id} team={picked} />}
        {picked && isSure && otherEntry === null && (
          <p style={warningTextStyle}>
            None of this event's players are on “{picked.name}”'s roster. Link anyway? Its points will count for that
            team.
          </p>
        )}
        {picked && otherEntry !== null && (
          <p style={warningTextStyle}>
            “{picked.name}” is already linked to {entryName(t, otherEntry) || 'another team'} at this event (one team
            per event). Move the link to {name}?
          </p>
        )}
        {(error ?? search.error) && <p style={errorTextStyle}>{error ?? search.error}</p>}
        <div className="bx-row bx-row--end">
          {picked && (
            <Button variant="ghost" onClick={() => pick(null)}>
              Back to the list
            </Button>
          )}
          <Button variant="ghost" onClick={onClose}>
            Cancel
          </Button>
          <Button disabled={!picked || busy} onClick={() => picked && void link(picked, otherEntry !== null)}>
            {otherEntry !== null ? 'Move it here' : isSure ? 'Yes, link anyway' : `Link to ${picked?.name ?? '…'}`}
          </Button>
        </div>
      </div>
    </ModalDialog>
  );
}
