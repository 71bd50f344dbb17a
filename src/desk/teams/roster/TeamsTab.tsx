/*
 * Shows the roster of a team event and runs its entry and exit: adding, pasting, checking in
 * registered teams, withdrawing, removing and bringing back. The lists are derived from the event
 * on each render, while local state holds which dialog is open, the search text and the last
 * status message. Adding and editing a single team share one draft: setting it opens the editor,
 * clearing it closes it. Changes to the event go through the store's team actions or the dialogs.
 * What the server knows is loaded beside it and fetched again when tick or the linked teams
 * change.
 */
import { useState } from 'react';
import type { RegisteredTeam } from '../../../backend/teams/teamRegistrations';
import type { ServerTeam } from '../../../backend/teams/topTeams';
import { GHOST_ID, type EventState } from '../../../engine/model/event';
import { findEntry, findTeam, isOutOfEvent } from '../../../engine/model/findInEvent';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { needsWalkover } from '../../../engine/team/openRoundRobinMatches';
import { isTeamSwiss } from '../../../engine/team/teamGroups';
import { usePartsIndex } from '../../../gear/usePartsIndex';
import { Button } from '../../../kit/controls/Button';
import { TextField } from '../../../kit/fields/TextField';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { mutedTextStyle, positiveTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { canonHandle } from '../../../shared/canonHandle';
import type { TournamentSession } from '../../store/deskStore';
import { preregTeamDraft, savedTeamDraft } from '../draft/serverTeamDraft';
import { emptyTeamMember, rosterSize, teamDraftOf, TOO_LATE_TEXT, type TeamDraft } from '../draft/teamDraft';
import { playersOnTwoTeams, teamLabel, teamListHandles } from '../draft/teamMembers';
import { teamEntryIds } from '../official/officialRoster';
import { OfficialTeamChip } from '../official/OfficialTeamChip';
import { knownTeams, type KnownTeam } from '../official/playsFor';
import { PlaysForDialog } from '../official/PlaysForDialog';
import { TopTeamsBar } from '../official/TopTeamsBar';
import { PHASES_SHEET } from '../phases/phasesSheet';
import { PresentCount } from '../phases/PresentCount';
import { createServerFollowUp, type ServerStatus } from '../prereg/createServerFollowUp';
import { linksInEvent, onlineEntries, seatsOf } from '../prereg/onlineSeats';
import { PreregisteredPanel } from '../prereg/PreregisteredPanel';
import { useRegisteredTeams } from '../prereg/useRegisteredTeams';
import { AddSavedTeamDialog } from '../search/AddSavedTeamDialog';
import { PasteTeamsDialog } from './PasteTeamsDialog';
import { TeamEditorDialog } from './TeamEditorDialog';
import { TeamRow } from './TeamRow';
import { TEAMS_SHEET } from './teamsSheet';
import { exampleLine, matchesSearch, reinstateQuestion, walkoverQuestion } from './teamsTabTexts';
import { WithdrawTeamDialog } from './WithdrawTeamDialog';

type TeamsTabProps = {
  t: EventState;
  store: TournamentSession;
  /** The tab of the phase that comes next. */
  onNext: { label: string; go: () => void };
};

/** The roster of a team event: who is in, who is there, and every way in and out. */
export function TeamsTab({ t, store, onNext }: TeamsTabProps) {
  injectStyleOnce('bx-teams-style', TEAMS_SHEET);
  injectStyleOnce('bx-phases-style', PHASES_SHEET);
  const { team: actions, topTeams } = store;
  // Null means that the editor is closed. New teams, edits, saved teams and online registrations
  // all arrive here as a draft, so there is one form and one way to save.
  const [draft, setDraft] = useState<TeamDraft | null>(null);
  const [isPasting, setIsPasting] = useState(false);
  const [isFinding, setIsFinding] = useState(false);
  // Holds the team itself, while leaving holds an id: this dialog needs what is known of the saved
  // team, the other looks its team up in the event.
  const [playsFor, setPlaysFor] = useState<KnownTeam | null>(null);
  const [leaving, setLeaving] = useState<string | null>(null);
  const [search, setSearch] = useState('');
  const [status, setStatus] = useState<ServerStatus | null>(null);
  // The number means nothing by itself; raising it makes the list of registered teams load again.
  const [tick, setTick] = useState(0);
  const index = usePartsIndex();
  // Without a status from the server there are no links, and the tab works with the event alone.
  const links = topTeams.status?.links ?? [];
  const linksIn = linksInEvent(t, topTeams.status);
  // A link checks its team in on the server.
  const linkedTeams = links.map(({ entryId, team }) => `${team.id} ${entryId}`).toSorted();
  // The ids are sorted and joined into one string, so the same links in another order give an
  // equal value and cause no new request.
  const online = useRegisteredTeams(store, tick, linkedTeams.join());
  const registered = online.list;

  const regNo = registrationNumbers(t.players);
  // An entry without a number counts as 0 and sorts to the front.
  const byNumber = (a: string, b: string) => (regNo.get(a) ?? 0) - (regNo.get(b) ?? 0);
  const size = rosterSize(t);
  // The first round is the turning point for the whole tab: from here on no team is added, and
  // leaving means a withdrawal.
  const started = t.rounds.length > 0;
  const ids = teamEntryIds(t).toSorted(byNumber);
  const active = ids.filter((id) => !isOutOfEvent(t, id));
  // A draw needs two teams, so the button to the next phase stands below the roster from the
  // second active team on. In the other cases onNext is handed to PreregisteredPanel.
  const leadsOn = !started && active.length > 1;
  const out = ids.filter((id) => isOutOfEvent(t, id));
  // Entries that play but have no team, with the ghost left out. The loose comparison treats
  // undefined and null alike as "not dropped", while 0, set by a removal before the start, counts
  // as dropped.
  const rosterless = t.players.filter(
    ({ id, droppedRound }) => id !== GHOST_ID && !findTeam(t, id) && droppedRound == null,
  );
  // Counted among the active teams, so a team that was checked in and then withdrew does not push
  // the number above the total.
  const present = active.filter((id) => findTeam(t, id)?.checkedIn).length;
  const saved = knownTeams(links, registered);

  // Built anew on each render, so it works with the current event and registrations. The editor
  // gets it for the steps on the server that follow a save.
  const followUp = createServerFollowUp({
    t,
    store,
    index,
    registered,
    report(next, asked) {
      setStatus(next);
      // The list is loaded again just when the server was really asked; a plain message does not
      // cost a request.
      if (asked) setTick((now) => now + 1);
    },
  });

  const edit = (id: string) => setDraft(teamDraftOf(t, id));

  // Opens a registration as a draft; nothing is checked in until the form is saved. The entries of
  // without must be in the form that canonHandle gives. Those members become empty rows and are
  // not cut out, so the others keep their places: with "ben" in second place left out, the third
  // player stays third.
  function startCheckIn(registration: RegisteredTeam, without: string[] = []) {
    const labels = teamListHandles(t);
    // False until the status has arrived, so a form opened early does not offer a link.
    const canLink = topTeams.status?.canEdit === true;
    const form = preregTeamDraft(registration, size, canLink, (handle) => labels.get(handle)?.label ?? null);
    const members = form.members.map((member) =>
      without.includes(canonHandle(member.handle)) ? emptyTeamMember() : member,
    );
    // A message about an earlier team would otherwise stand there as if it belonged to this one.
    setStatus(null);
    setDraft({ ...form, members });
  }

  function pickSaved(team: ServerTeam, canLink: boolean) {
    setIsFinding(false);
    // A saved team that is also registered and not yet checked in takes the route of the
    // registration, so the check-in is not bypassed. While the registrations are not loaded, the
    // saved draft is used.
    const waiting = registered?.teams.find((one) => one.team.id === team.id && !one.checkedInAt);
    if (waiting) startCheckIn(waiting);
    else setDraft(savedTeamDraft(team, size, canLink));
  }

  function remove(id: string) {
    const question = `Take ${teamLabel(t, id)} off the roster (no-show)?\n\nYou can put them back until round 1 starts.`;
    if (window.confirm(question)) actions.removeBeforeStart(id);
  }

  // Chooses between three ways back. Before round 1 a no-show is restored and a withdrawal
  // reinstated. Afterwards a team that missed the draw is refused with a message, and the rest are
  // reinstated, after a question where there is one. Example: Gold removed before a draw of Red
  // and Blue has droppedRound 0 and stands in no group, so it is refused; Blue, withdrawn in round
  // 1, has droppedRound 1 and passes.
  function restore(id: string) {
    // Withdrawn in a round 1 that was taken back since, it is more than a no-show.
    if (!started) return findTeam(t, id)?.withdrawal ? actions.reinstate(id) : actions.restoreBeforeStart(id);
    // A removal before the start is told from a withdrawal by two signs together: round 0, and no
    // withdrawal recorded on the team.
    const isRemoved = findEntry(t, id)?.droppedRound === 0 && !findTeam(t, id)?.withdrawal;
    // Another laptop may have paired them in the moment in which they were removed here.
    const isDrawn = t.rounds.some(
      ({ groups = [], matches }) =>
        groups.flat().includes(id) || matches.some((match) => match.playerAId === id || match.playerBId === id),
    );
    // The brackets were drawn without them: they would stand in the event and never play.
    if (isRemoved && !isDrawn && !isTeamSwiss(t)) {
      return setStatus({ ok: false, text: TOO_LATE_TEXT });
    }
    // An empty answer means that there is nothing to warn about, and the team comes back without a
    // question. Whether a champion is already known goes into the wording.
    const question = reinstateQuestion(t, id, store.championId !== null);
    if (!question || window.confirm(question)) actions.reinstate(id);
  }

  function giveWalkovers(id: string) {
    // Reached through a button that exists only while needsWalkover holds for the team.
    if (window.confirm(walkoverQuestion(t, id))) actions.giveWalkovers(id);
  }

  // Teams that are out follow the active ones, both in order of their numbers. The search narrows
  // this list alone; the counts in the title and badges keep covering the whole roster.
  const shown = [...active, ...out].filter((id) => matchesSearch(t, id, regNo, search));
  // Replaces the add buttons by the reason once round 1 exists. The button for saved teams needs
  // the cloud and is left out without it.
  const joining = started ? (
    <span style={mutedTextStyle}>{TOO_LATE_TEXT}</span>
  ) : (
    <div className="bx-row bx-teams__ways">
      <Button size="sm" onClick={() => setDraft(teamDraftOf(t))}>
        + Add team
      </Button>
      <Button size="sm" variant="secondary" onClick={() => setIsPasting(true)}>
        Paste a list
      </Button>
      {store.cloudEnabled && (
        <Button size="sm" variant="secondary" onClick={() => setIsFinding(true)}>
          Add a saved team
        </Button>
      )}
    </div>
  );

  return (
    <div className="bx-stack">
      {status && (
        <output className={status.ok ? 'bx-row' : 'bx-row bx-teams__trouble'}>
          <span style={status.ok ? positiveTextStyle : warningTextStyle}>{status.text}</span>
          {status.retry && (
            <Button size="sm" variant="secondary" onClick={status.retry.run}>
              {status.retry.label}
            </Button>
          )}
          {!status.ok && (
            <Button size="sm" variant="ghost" aria-label="Dismiss" onClick={() => setStatus(null)}>
              ×
            </Button>
          )}
        </output>
      )}
      <PreregisteredPanel
        t={t}
        store={store}
        index={index}
        registered={online}
        onCheckIn={startCheckIn}
        onEditEntry={edit}
        onNext={leadsOn ? undefined : onNext}
      />
      <Card title={`Teams · ${active.length}`} action={joining}>
        <div className="bx-stack">
          <div className="bx-row">
            <Badge>
              {present} of {active.length} present
            </Badge>
            {out.length > 0 && <Badge tone="loss">{out.length} withdrawn / removed</Badge>}
            <div className="bx-teams__find">
              <TextField
                type="search"
                aria-label="Find a team or player"
                placeholder="Find a team or player…"
                value={search}
                onChange={(event) => setSearch(event.target.value)}
              />
            </div>
          </div>
          <TopTeamsBar t={t} store={store} />
          {playersOnTwoTeams(t).map(({ label, entries }) => (
            <div key={label} className="bx-row">
              <span style={warningTextStyle}>⚠ {label} is on two teams:</span>
              {entries.map((id) => (
                <Button key={id} size="sm" variant="ghost" disabled={started} onClick={() => edit(id)}>
                  Edit {teamLabel(t, id)}
                </Button>
              ))}
            </div>
          ))}
          {ids.length === 0 && (
            <p className="bx-hint">
              No teams yet. Add them one by one, or paste a list with one line per team:{' '}
              <code>{exampleLine(size)}</code> (★ = the player marked with *, the {size + 1}th name is the reserve).
            </p>
          )}
          <ul className="bx-teams">
            {shown.map((id) => (
              <TeamRow
                key={id}
                t={t}
                id={id}
                regNo={regNo}
                started={started}
                saved={saved.get(id)}
                onEdit={() => edit(id)}
                onPresent={(isPresent) => actions.setPresent(id, isPresent)}
                onWithdraw={() => setLeaving(id)}
                onRemove={() => remove(id)}
                onRestore={() => restore(id)}
                onGiveWalkovers={needsWalkover(t, id) ? () => giveWalkovers(id) : undefined}
                onPlaysFor={store.isAdmin && saved.has(id) ? () => setPlaysFor(saved.get(id)!) : undefined}
              >
                {store.cloudEnabled && <OfficialTeamChip t={t} store={store} id={id} />}
              </TeamRow>
            ))}
          </ul>
        </div>
      </Card>
      {rosterless.length > 0 && (
        <Card title={`Not a team · ${rosterless.length}`}>
          <div className="bx-stack">
            <p className="bx-hint">
              These entries were added without a team roster (for example from another device on the solo screen). They
              are left out of the draw until they get a roster.
            </p>
            {rosterless.map(({ id, displayName }) => (
              <div key={id} className="bx-row">
                <strong>
                  #{regNo.get(id)} {displayName}
                </strong>
                <Button size="sm" variant="secondary" onClick={() => edit(id)}>
                  Give it a roster
                </Button>
                {!started && (
                  <Button size="sm" variant="ghost" onClick={() => actions.removeBeforeStart(id)}>
                    Remove
                  </Button>
                )}
              </div>
            ))}
          </div>
        </Card>
      )}
      {leadsOn && (
        <div className="bx-phase__next">
          <p className="bx-hint">
            <PresentCount t={t} />
          </p>
          <Button onClick={onNext.go}>Next: {onNext.label} →</Button>
        </div>
      )}
      {draft && (
        <TeamEditorDialog
          t={t}
          store={store}
          draft={draft}
          onClose={() => setDraft(null)}
          regSeats={seatsOf(registered, linksIn)}
          regEntries={onlineEntries(registered, linksIn)}
          followUp={followUp}
        />
      )}
      {isFinding && (
        <AddSavedTeamDialog
          status={topTeams.status}
          regNo={regNo}
          onPick={pickSaved}
          onClose={() => setIsFinding(false)}
        />
      )}
      {playsFor && (
        <PlaysForDialog
          team={playsFor}
          onClose={() => setPlaysFor(null)}
          onSaved={(text) => {
            // The dialog closes before the new data is there; the message confirms the change in
            // the meantime.
            setPlaysFor(null);
            setStatus({ ok: true, text });
            // The registrations are read again because the names and badges in the rows are built
            // from them and the links.
            setTick((now) => now + 1);
            // The status of the linked teams is refreshed only if one was loaded before. Nothing
            // here waits for it; the tab renders again when the store changes.
            if (topTeams.status) void store.officialTeams.refresh();
          }}
        />
      )}
      {isPasting && <PasteTeamsDialog t={t} store={store} size={size} onClose={() => setIsPasting(false)} />}
      {leaving && (
        <WithdrawTeamDialog t={t} store={store} id={leaving} regNo={regNo} onClose={() => setLeaving(null)} />
      )}
    </div>
  );
}
