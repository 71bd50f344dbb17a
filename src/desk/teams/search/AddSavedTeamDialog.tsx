/*
 * Shows a search box for saved teams and hands the one that is clicked to the caller. The query
 * goes to `useTeamSearch`, and its results are listed without retired teams. `status` decides two
 * further things: whether the pick may be linked, and which teams already have an entry in this
 * event and so can't be picked again. The dialog writes nothing itself; filling the form, and
 * closing after a pick, are left to the caller.
 */
import { useState } from 'react';
import type { ServerTeam } from '../../../backend/teams/topTeams';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { TextField } from '../../../kit/fields/TextField';
import { Badge } from '../../../kit/layout/Badge';
import { SavedTeamLogo } from '../../../kit/people/SavedTeamLogo';
import { errorTextStyle, mutedTextStyle, pickRowStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import type { TopTeamsState } from '../../store/publish/topTeamsStore';
import { communityText, rosterText } from '../official/serverTeamTexts';
import { useTeamSearch } from '../official/useTeamSearch';

type AddSavedTeamDialogProps = {
  /**
   * May be absent: then no team counts as entered already, and a pick is reported without a link.
   */
  status: TopTeamsState['status'];
  /**
   * Desk numbers by entry id, used for the `already here as T…` note.
   */
  regNo: ReadonlyMap<string, number>;
  /** `link`: today's result reaches the team. */
  onPick: (team: ServerTeam, link: boolean) => void;
  onClose: () => void;
};

/** Finds a team that players saved, or an official one, to fill the form with. */
export function AddSavedTeamDialog({ status, regNo, onPick, onClose }: AddSavedTeamDialogProps) {
  const [query, setQuery] = useState('');
  const { teams, error, isSearching, noneFound } = useTeamSearch(query, 'Saved teams are not available yet.');
  // Strictly true: a missing status and a `canEdit` of false both give false. The warning below
  // tells the two apart, and the same value goes to `onPick` as `link`.
  const canLink = status?.canEdit === true;
  return (
    <ModalDialog title="Add a saved team" onClose={onClose}>
      <div className="bx-stack">
        <p className="bx-hint">
          Teams players made on Korvanta (and official teams). Pick one to fill the form — you can still change the
          players for today.
        </p>
        {!canLink && (
          <p style={warningTextStyle}>
            {status
              ? 'Vud Odiro results are locked for this event: the team is filled in but not linked.'
              : 'Vud Odiro is not available on this event (an unverified community, or offline): the team is filled in but NOT linked — its result will not reach the saved team.'}
          </p>
        )}
        <TextField
          label="Team name"
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- opened to be typed into
          autoFocus
          autoComplete="off"
          placeholder="Type 2+ letters"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        {isSearching && <p className="bx-hint">Searching…</p>}
        {error && <p style={errorTextStyle}>{error}</p>}
        {noneFound && <p className="bx-hint">No team matches “{query.trim()}”.</p>}
        {teams
          .filter((team) => team.status !== 'retired')
          .map((team) => {
            // Links are matched by team id, and the result is the id of the entry in this event.
            // If that entry has number 12, the row reads `already here as T12`; without a number
            // it reads `T?`.
            const entry = status?.links.find((link) => link.team.id === team.id)?.entryId;
            // The button is enabled only while `entry` is undefined, so a team that is linked to
            // an entry can't be added a second time from this list.
            return (
              <button
                key={team.id}
                type="button"
                disabled={entry !== undefined}
                style={{ ...pickRowStyle, opacity: entry === undefined ? 1 : 0.55 }}
                onClick={() => onPick(team, canLink)}
              >
                <SavedTeamLogo url={team.logoUrl} name={team.name} />
                <span className="bx-stack bx-stack--tight">
                  <span className="bx-row">
                    <strong>{team.name}</strong>
                    <Badge tone={team.status === 'active' ? 'win' : 'neutral'}>
                      {team.status === 'active' ? '✓ Official' : 'Player team'}
                    </Badge>
                    <span style={mutedTextStyle}>{communityText(team)}</span>
                    {entry !== undefined && (
                      <span style={warningTextStyle}>already here as T{regNo.get(entry) ?? '?'}</span>
                    )}
                  </span>
                  <span style={mutedTextStyle}>{rosterText(team.members, 'No players on file')}</span>
                </span>
              </button>
            );
          })}
        <div className="bx-row bx-row--end">
          <Button variant="ghost" onClick={onClose}>
            Cancel
          </Button>
        </div>
      </div>
    </ModalDialog>
  );
}
