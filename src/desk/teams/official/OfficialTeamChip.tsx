/*
 * Shows how an entry stands with the server's teams and offers the actions that fit. The standing
 * is derived on each render from the store: first the linked team, then the answer to the last
 * attempt to create one. Actions ask for confirmation where they change an existing team or link,
 * then run through one helper that blocks the buttons meanwhile. Their results are not kept here
 * but show up when the store's status and answers change. Local state holds only the busy flag and
 * which dialog is open.
 */
import { useState, type ReactNode } from 'react';
import type { ServerTeam } from '../../../backend/teams/topTeams';
import type { EventState } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import { errorTextStyle, mutedTextStyle, positiveTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { teamPage } from '../../../platform/sitePages';
import { canonHandle } from '../../../shared/canonHandle';
import { foldTeamName, isTeamName } from '../../../shared/teamNames';
import type { TournamentSession } from '../../store/deskStore';
import { LinkTeamDialog } from './LinkTeamDialog';
import { OfficialNameDialog } from './OfficialNameDialog';
import { entryName, officialRosterOf, officialTeamItem, warningTexts } from './officialRoster';
import { UpdateOfficialTeamDialog } from './UpdateOfficialTeamDialog';

type OfficialTeamChipProps = { t: EventState; store: TournamentSession; id: string };

/** Which team on the server an entry is, and what can be done about it. */
export function OfficialTeamChip({ t, store, id }: OfficialTeamChipProps) {
  const { topTeams, officialTeams } = store;
  const { status, created, offline } = topTeams;
  const [busy, setBusy] = useState(false);
  // 'link' and 'link taken' open the same dialog; the second starts it with the team that already
  // has the name.
  const [dialog, setDialog] = useState<'name' | 'link' | 'link taken' | 'update' | null>(null);
  // An undefined status while offline shows a dash. Otherwise a missing status shows nothing, so
  // the chip does not claim that the entry has no team.
  if (!status) return status === undefined && offline ? <span style={mutedTextStyle}>Vud Odiro: —</span> : null;

  const name = entryName(t, id);
  const team = status.links.find((link) => link.entryId === id)?.team;
  // The answer to creating a team for this entry, if there is one. It drives the name conflicts,
  // the warnings and the list of players found.
  const answer = created[id];
  const { canEdit } = status;

  // The flag is lowered in finally, so a failed action does not leave the buttons disabled.
  async function run(action: () => Promise<unknown>) {
    setBusy(true);
    await action().finally(() => setBusy(false));
  }
  // All buttons in the chip's row are made here, so none of them can start a second action while
  // one is running.
  const button = (text: string, onClick: () => void) => (
    <Button size="sm" variant="ghost" disabled={busy} onClick={onClick}>
      {text}
    </Button>
  );

  // A null teamId in the link call takes the link away.
  function unlink({ name: official }: ServerTeam) {
    const question = `Unlink ${name} from the official team “${official}”?\n\nThis event's result then no longer counts for that team.`;
    if (window.confirm(question)) void run(() => officialTeams.link([{ entryId: id, teamId: null }]));
  }

  function makeOfficial(playerTeam: ServerTeam) {
    const question = `Make “${playerTeam.name}” an OFFICIAL team, registered by your community?\n\nIt keeps its page, players and this event's result, and can rank on Vud Odiro. Its captain must have asked your community first (on the team's page).`;
    if (window.confirm(question)) void run(() => officialTeams.makeOfficial(playerTeam));
  }

  // Warnings without a handle are left out because moveHere finds its members by handle; it relies
  // on this filter when it reads them.
  const elsewhere =
    answer?.status === 'created' ? answer.warnings.filter((one) => one.code === 'on_other_team' && one.handle) : [];

  // Offered only for a linked official team, and only while such warnings remain.
  function moveHere({ id: teamId, name: official }: ServerTeam) {
    const who = elsewhere.map((one) => `${one.name} (${one.team})`).join(', ');
    const question = `Move ${who} to “${official}”?\n\nThey leave their current team (its captaincy passes on; a player team left with no one is disbanded).`;
    if (!window.confirm(question)) return;
    // Both sides are brought to the same form of handle, so a difference in spelling does not hide
    // a match.
    const handles = new Set(elsewhere.map((one) => canonHandle(one.handle!)));
    // The entry's whole roster is sent, not just the players who move. Only those named in the
    // question get the move flag; the others go as they are.
    const members = officialRosterOf(t, id).map((member) =>
      handles.has(canonHandle(member.handle ?? '')) ? { ...member, move: true as const } : member,
    );
    void run(async () => {
      const answers = await officialTeams.update([{ teamId, members, entryId: id }]);
      // The warnings go away only after a success. With no answer or another status they stay, and
      // with them the button to try again. Other kinds of warnings are kept either way.
      if (/^(updated|unchanged)$/.test(answers?.[0]?.status ?? ''))
        officialTeams.dismissWarnings(id, ['on_other_team']);
    });
  }

  const create = () => void run(() => officialTeams.create([officialTeamItem(t, id)]));

  // The order of the cases matters: a link outranks any older answer to a create call, so a name
  // conflict is no longer shown once the entry is linked.
  function standing(): ReactNode {
    if (team?.status === 'unofficial') {
      return (
        <>
          <TeamLink team={team} title={`A player's saved team (not official): ${team.name}`}>
            Player team · {team.name}
          </TeamLink>
          {canEdit && button('Make official', () => makeOfficial(team))}
          {canEdit && button('Unlink', () => unlink(team))}
        </>
      );
    }
    if (team) {
      return (
        <>
          <TeamLink team={team} title={`Official team page: ${team.name}`}>
            ✓ Official
          </TeamLink>
          {foldTeamName(team.name) !== foldTeamName(name) && <span style={mutedTextStyle}>· {team.name}</span>}
          {canEdit && button('Update official team…', () => setDialog('update'))}
          {canEdit && button('Unlink', () => unlink(team))}
          {canEdit && elsewhere.length > 0 && button('Move them here', () => moveHere(team))}
        </>
      );
    }
    // From here on the cases offer changes without asking canEdit again, so this return must stay
    // ahead of them.
    if (!canEdit) return <span style={mutedTextStyle}>Not an official team</span>;
    // Needs the team that holds the name, for the text and to open the link dialog with it.
    // Without one, the general case below applies.
    if (answer?.status === 'name_taken' && answer.team) {
      const what = answer.team.status === 'unofficial' ? "already a player's saved team" : 'already official';
      return (
        <>
          <span style={warningTextStyle}>
            “{answer.team.name}” is {what}
          </span>
          {button('Link to it…', () => setDialog('link taken'))}
          {button('Use another name', () => setDialog('name'))}
        </>
      );
    }
    const isInvalid = answer?.status === 'invalid';
    // True when the name fails the local check or when the server refused it for that reason. The
    // plain “Make official” is then replaced by “Make official as…”, since sending the same name
    // again would fail.
    const noName = !isTeamName(name) || (isInvalid && /name needs/i.test(answer.reason ?? ''));
    // Two entries of this event share the name, so there is no team to link to; another name is
    // offered beside the plain button.
    const isTwice = answer?.status === 'name_taken_in_event';
    return (
      <>
        {isInvalid ? (
          <span style={errorTextStyle}>{answer.reason}</span>
        ) : (
          noName && <span style={warningTextStyle}>“{name}” has no letters or digits — give it an official name</span>
        )}
        {isTwice && <span style={warningTextStyle}>same name as another team here</span>}
        {!noName && button('Make official', create)}
        {button('Link existing…', () => setDialog('link'))}
        {(noName || isTwice) && button(noName ? 'Make official as…' : 'Use another name', () => setDialog('name'))}
      </>
    );
  }

  // Players whose handle came back with the new team, listed so that the user can check that each
  // handle belongs to the right person.
  const found = answer?.status === 'created' ? answer.members.filter(({ handle }) => handle) : [];
  const warnings = answer?.status === 'created' ? warningTexts(answer.warnings) : [];
  return (
    <>
      <div className="bx-row bx-official">{standing()}</div>
      {warnings.length > 0 && <span style={warningTextStyle}>⚠ {warnings.join(' · ')}</span>}
      {found.length > 0 && (
        <span style={positiveTextStyle}>
          {found.map((one) => `@${one.handle} → ${one.displayName || one.name} ✓`).join(' · ')}
        </span>
      )}
      {dialog === 'name' && (
        <OfficialNameDialog
          name={name}
          onClose={() => setDialog(null)}
          onSave={(official) => void run(() => officialTeams.create([officialTeamItem(t, id, official)]))}
        />
      )}
      {(dialog === 'link' || dialog === 'link taken') && (
        <LinkTeamDialog
          t={t}
          store={store}
          id={id}
          initial={dialog === 'link taken' ? (answer?.team ?? null) : null}
          onClose={() => setDialog(null)}
        />
      )}
      {dialog === 'update' && team && (
        <UpdateOfficialTeamDialog t={t} store={store} id={id} team={team} onClose={() => setDialog(null)} />
      )}
    </>
  );
}

/** Where no community site is set there is no page to lead to. */
function TeamLink({ team, title, children }: { team: ServerTeam; title: string; children: ReactNode }) {
  // Without a page the name is still shown, with the same tooltip, as plain text.
  const page = teamPage(team.slug);
  if (!page) return <span title={title}>{children}</span>;
  return (
    <a href={page} target="_blank" rel="noreferrer" title={title}>
      {children}
    </a>
  );
}
