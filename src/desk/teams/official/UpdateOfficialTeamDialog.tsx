/*
 * Replaces an official team's roster with the one that plays in this event, and if wanted its logo
 * and name. The first press calls update without moving anyone. When the server reports players
 * who are on another team, the answer is kept in saved and the dialog turns into a question; “Move
 * them here” sends the same roster again with those players marked. An answer with nothing to tell
 * closes the dialog, and a refusal keeps it open with a text.
 */
import { useState } from 'react';
import type { ServerTeam, UpdateAnswer } from '../../../backend/teams/topTeams';
import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { subheadStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { canonHandle } from '../../../shared/canonHandle';
import { cleanTeamName, isTeamName } from '../../../shared/teamNames';
import type { TournamentSession } from '../../store/deskStore';
import { withBlanks } from '../../store/publish/officialTeams';
import { Refusal } from '../../views/Refusal';
import { isHostedImageUrl } from './hostedImage';
import { entryName, officialRosterOf, warningTexts } from './officialRoster';
import { rosterText } from './serverTeamTexts';

type UpdateOfficialTeamDialogProps = {
  t: EventState;
  store: TournamentSession;
  id: string;
  team: ServerTeam;
  onClose: () => void;
};

/**
 * Last resort, used when the server gave no answer and the store has no note either.
 */
const NO_ANSWER = 'Not saved — check the connection and try again.';
/**
 * Warnings that keep the dialog open just to be read. Players on another team are handled apart
 * since they come with a question, and other codes do not hold the dialog open.
 */
const TOLD_CODES = ['invited', 'captain_after_accept', 'two_teams'];

/** Gives an official team the roster that plays here. */
export function UpdateOfficialTeamDialog({ t, store, id, team, onClose }: UpdateOfficialTeamDialogProps) {
  // Off at first, so an official team keeps its name unless someone ticks the box.
  const [renames, setRenames] = useState(false);
  const [busy, setBusy] = useState(false);
  /** Empty when the server gave no answer: then its note may say why. */
  const [refusal, setRefusal] = useState<{ text?: string } | null>(null);
  // Set once an update went through with something to tell. It switches the buttons and texts, but
  // the team has by then been changed, so closing the dialog undoes nothing.
  const [saved, setSaved] = useState<UpdateAnswer | null>(null);

  const roster = officialRosterOf(t, id);
  const eventLogo = findTeam(t, id)?.logoUrl;
  const isHosted = eventLogo !== undefined && isHostedImageUrl(eventLogo);
  // Null when there is nothing to send: no logo here, one that is not hosted, or the same address
  // as the official one.
  const newLogo = isHosted && eventLogo !== team.logoUrl ? eventLogo : null;
  const name = cleanTeamName(entryName(t, id));
  // The cleaned name is compared, so a name that differs from the official one just by symbols
  // that cleaning removes offers no rename.
  const canRename = isTeamName(name) && name !== team.name;
  // A warning without a handle is left out because update finds the players to move by handle; the
  // button could do nothing for them.
  const elsewhere = saved?.warnings.filter((one) => one.code === 'on_other_team' && one.handle) ?? [];
  const told = warningTexts(saved?.warnings.filter(({ code }) => TOLD_CODES.includes(code)) ?? []);

  // Each call sends the full roster, also the second one for moving. If Ana's handle was reported
  // as on another team, that call repeats everyone and adds move to Ana alone.
  async function update(move: boolean) {
    setBusy(true);
    setRefusal(null);
    // Handles are compared in their canonical form, as the server may write one differently from
    // how it was typed in the event.
    const moving = new Set(move ? elsewhere.map((one) => canonHandle(one.handle!)) : []);
    const members = roster.map((member) =>
      moving.has(canonHandle(member.handle ?? '')) ? { ...member, move: true as const } : member,
    );
    // Keys are added only when there is something to change, so an absent logo or name is not sent
    // as an empty value.
    const change = { ...(newLogo && { logoUrl: newLogo }), ...(renames && canRename && { name }) };
    const answers = await store.officialTeams
      .update([{ teamId: team.id, members, entryId: id, ...change }])
      .finally(() => setBusy(false));
    // One team was sent, so its answer is the first and only one looked at.
    const answer = answers?.[0];
    // An empty object rather than null: it makes the Refusal appear, with the store's note or
    // NO_ANSWER as its text.
    if (!answer) return setRefusal({});
    if (answer.status !== 'updated' && answer.status !== 'unchanged') {
      return setRefusal({ text: refusalText(answer, name) });
    }
    // Has to match the filters for elsewhere and told above. A code counted here but not shown
    // there would leave the dialog open without a word of explanation.
    const isSaid = answer.warnings.some(
      ({ code, handle }) => TOLD_CODES.includes(code) || (code === 'on_other_team' && handle),
    );
    if (!isSaid) return onClose();
    setSaved(answer);
  }

  return (
    <ModalDialog title={`Update “${team.name}” from this event`} width={620} onClose={onClose}>
      <div className="bx-stack">
        <div>
          <h4 style={subheadStyle}>Official roster now</h4>
          <p>{rosterText(team.members, '—')}</p>
        </div>
        <div>
          <h4 style={subheadStyle}>Becomes (this event's roster)</h4>
          <p>{rosterText(roster, '—')}</p>
        </div>
        {newLogo && <p className="bx-hint">The logo is replaced by this event's logo.</p>}
        {eventLogo && !isHosted && (
          <p style={warningTextStyle}>This event's logo is not uploaded to Korvanta, so the official logo stays.</p>
        )}
        {canRename && (
          <label className="bx-check">
            <input type="checkbox" checked={renames} onChange={(event) => setRenames(event.target.checked)} />
            Also rename the official team to “{name}” (its page link stays the same)
          </label>
        )}
        <p className="bx-hint">Points stay with the team. Past events keep the roster that played them.</p>
        {elsewhere.length > 0 && (
          <p style={warningTextStyle}>
            Saved. {elsewhere.map((one) => `${one.name} is on ${one.team}`).join(' · ')} — saved by name only (a player
            is on one team at a time). Move them here?
          </p>
        )}
        {told.length > 0 && (
          <p style={warningTextStyle}>
            {elsewhere.length === 0 && 'Saved. '}
            {told.join(' · ')}.
          </p>
        )}
        <Refusal text={refusal && (refusal.text ?? store.topTeams.note ?? NO_ANSWER)} />
        <div className="bx-row bx-row--end">
          <Button variant="ghost" onClick={onClose}>
            {elsewhere.length > 0 ? 'Keep by name' : saved ? 'Done' : 'Cancel'}
          </Button>
          {elsewhere.length > 0 ? (
            <Button disabled={busy} onClick={() => void update(true)}>
              Move them here
            </Button>
          ) : (
            <Button disabled={busy || roster.length === 0} onClick={() => void update(false)}>
              Update the official team
            </Button>
          )}
        </div>
      </div>
    </ModalDialog>
  );
}

/**
 * A taken name gets its own text because it can be solved right here, by unticking the rename.
 * Otherwise the server's reason is used if there is one, and its bare status if not.
 */
function refusalText({ status, reason }: UpdateAnswer, name: string): string {
  if (status === 'name_taken') return `“${name}” already belongs to another official team — untick the rename.`;
  if (status === 'not_authorized') {
    return 'Only an admin or the staff of the community that registered this team can change it.';
  }
  return reason ?? `Not saved (${withBlanks(status)}).`;
}
