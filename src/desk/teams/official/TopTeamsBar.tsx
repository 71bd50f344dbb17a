/*
 * Shows how many of the event's teams are official and lets staff make the rest official or mark
 * the event as practice. On mount it asks the store to load the server's status; the links in that
 * status, joined with the event's entries, give the counts and the candidates. Actions go through
 * run to the officialTeams store, and their outcome comes back through topTeams as a new status, a
 * note or one created result per entry. Those results are drawn by CreateResultLine until the
 * entry is linked. The note is cleared on unmount because the store outlives this bar.
 */
import { useEffect, useState } from 'react';
import type { CreatedTeam } from '../../../backend/teams/topTeams';
import type { EventState } from '../../../engine/model/event';
import { isOutOfEvent } from '../../../engine/model/findInEvent';
import { Button } from '../../../kit/controls/Button';
import { useReadOnly } from '../../../kit/controls/ReadOnly';
import { errorTextStyle, positiveTextStyle, subheadStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { cleanTeamName } from '../../../shared/teamNames';
import type { TournamentSession } from '../../store/deskStore';
import { withBlanks } from '../../store/publish/officialTeams';
import { canMakeOfficial, entryName, officialTeamItem, teamEntryIds } from './officialRoster';

/** Above the teams: how many are official, whether the event is ranked, and one press for all that can be. */
export function TopTeamsBar({ t, store }: { t: EventState; store: TournamentSession }) {
  const { cloudEnabled, orgVerified, isAdmin, topTeams, officialTeams } = store;
  const [busy, setBusy] = useState(false);
  const isReadOnly = useReadOnly();
  // An admin sees the bar even for a community that is not verified; others need the verified
  // community. Without the cloud nobody does, and the effect below then asks the server for
  // nothing.
  const isShown = cloudEnabled && (orgVerified || isAdmin);
  useEffect(() => {
    if (isShown) void officialTeams.ensure();
  }, [isShown, officialTeams]);
  // Beside the crown it would seem to speak of the champion.
  useEffect(() => officialTeams.clearNote, [officialTeams]);

  const { status, created, note, loading, offline } = topTeams;
  // Null hides the bar, but an undefined status does not: the heading then shows “…”, or “—” with
  // a Retry button when offline.
  if (!isShown || status === null) return null;

  const ids = teamEntryIds(t);
  // Without a status this map is empty, so both counts are 0 and linked teams look like
  // candidates. That does no harm below, because the buttons and hints that use these values also
  // require a status.
  const teamOf = new Map(status?.links.map(({ entryId, team }) => [entryId, team]));
  // Counting starts from the event's own entries, so a link whose entry is no longer in the event
  // does not push the number above the total.
  const countOf = (kind: string) => ids.filter((id) => teamOf.get(id)?.status === kind).length;
  const official = countOf('active');
  const playerLinked = countOf('unofficial');
  // A candidate is still in the event, has no link of either kind, and has a usable name that the
  // server has not turned down as taken. With 8 teams, of which 3 are linked, 1 is out and 1 has a
  // taken name, the button offers 3.
  const candidates = ids.filter((id) => !isOutOfEvent(t, id) && !teamOf.has(id) && canMakeOfficial(t, id, created));

  // One busy flag serves all actions here, so a second cannot start from these controls while the
  // first is on its way. It is released on failure too.
  async function run(action: () => Promise<unknown>) {
    setBusy(true);
    await action().finally(() => setBusy(false));
  }

  function makeAllOfficial() {
    // The comparison uses the trimmed name because officialTeamItem trims before sending; what
    // counts is a difference made by the cleaning itself. If it turns “Red ★” into “Red”, that
    // team adds one to the number in the question.
    const losing = candidates.filter((id) => cleanTeamName(entryName(t, id)) !== entryName(t, id).trim()).length;
    const s = (count: number) => (count === 1 ? '' : 's');
    const symbols = `\n\n${losing} name${s(losing)} will lose symbols or emoji (official names use letters, digits and . , ' & ! ? # + ( ) _ -).`;
    const question = `Make ${candidates.length} team${s(candidates.length)} official on Korvanta?\n\nEach gets a public team page and can be ranked on Vud Odiro. A name that already belongs to an official team is NOT linked — you will be asked.${losing > 0 ? symbols : ''}`;
    // All candidates go out in a single call, and the server's verdict on each comes back by entry
    // id in created.
    if (window.confirm(question)) void run(() => officialTeams.create(candidates.map((id) => officialTeamItem(t, id))));
  }

  // Unticking asks first since it takes the event out of the ranking; ticking goes straight
  // through. The checkbox is driven by status.ranked, so a cancelled question leaves it ticked.
  function setRanked(ranked: boolean) {
    const question = 'Practice event: its results will NOT count on Vud Odiro. Untick "Ranked on Vud Odiro"?';
    if (ranked || window.confirm(question)) void run(() => officialTeams.setRanked(ranked));
  }

  return (
    <section className="bx-top-teams" aria-label="Vud Odiro">
      <div className="bx-row">
        <h4 style={subheadStyle}>Vud Odiro · {status ? `${official}/${ids.length} official` : offline ? '—' : '…'}</h4>
        {playerLinked > 0 && <span className="bx-hint">{playerLinked} linked to a player team</span>}
        {!status && offline && (
          <Button size="sm" variant="secondary" disabled={loading} onClick={() => void officialTeams.load()}>
            {loading ? 'Checking…' : 'Retry'}
          </Button>
        )}
        {status && !status.verified && <span style={warningTextStyle}>Not ranked: this community is not verified</span>}
        {status?.locked && (
          <span className="bx-hint">Results locked{isAdmin && ' — as admin you can still link and unlink'}</span>
        )}
        {status && (
          <label className="bx-check" title="Untick for a practice or drill: its results never count on Vud Odiro.">
            <input
              type="checkbox"
              checked={status.ranked}
              disabled={busy || isReadOnly || !(isAdmin || (status.verified && !status.locked))}
              onChange={(event) => setRanked(event.target.checked)}
            />
            Ranked on Vud Odiro
          </label>
        )}
        {status?.canEdit && candidates.length > 0 && (
          <Button size="sm" variant="secondary" disabled={busy} onClick={makeAllOfficial}>
            {busy ? 'Saving…' : `Make all official (${candidates.length})`}
          </Button>
        )}
      </div>
      {note && (
        <div className="bx-row">
          <span style={note.startsWith('Not ') ? errorTextStyle : positiveTextStyle}>{note}</span>
          <Button size="sm" variant="ghost" aria-label="Dismiss" onClick={officialTeams.clearNote}>
            ×
          </Button>
        </div>
      )}
      {ids.map((id) => created[id] && !teamOf.has(id) && <CreateResultLine key={id} t={t} c={created[id]} />)}
      {status?.canEdit && official === 0 && candidates.length > 0 && (
        <p className="bx-hint">
          Make the teams official before round 1 (right after the paste) or within 12 hours after the crown — nothing
          here needs a click during play.
        </p>
      )}
    </section>
  );
}

/** What the server said when it was to make an entry's team official. */
function CreateResultLine({ t, c }: { t: EventState; c: CreatedTeam }) {
  // The name in front is the entry's name in this event, while the text may quote the official
  // name from the answer; after cleaning the two can differ.
  const { mark, text } = resultOf(c);
  const style = { '✓': positiveTextStyle, '⚠': warningTextStyle, '✗': errorTextStyle }[mark];
  return (
    <p>
      <span style={style}>{mark}</span> {entryName(t, c.entryId)} — {text}
    </p>
  );
}

/**
 * Chooses a mark and a text from the server's status. The mark also selects the colour in
 * CreateResultLine, so a new mark needs an entry in that style table.
 */
function resultOf({ status, name, reason, team }: CreatedTeam): { mark: '✓' | '⚠' | '✗'; text: string } {
  switch (status) {
    case 'created':
      return { mark: '✓', text: 'made official' };
    case 'already_linked':
      return { mark: '✓', text: 'already official' };
    // The taken name may belong to a player's unofficial team or to an official one, and the text
    // says which. An answer without a team falls to “an official team”.
    case 'name_taken': {
      const owner = team?.status === 'unofficial' ? "a player's saved team" : 'an official team';
      const text = `“${name}” is already ${owner} — link it or pick another name on the team's row`;
      return { mark: '⚠', text };
    }
    case 'name_taken_in_event':
      return { mark: '⚠', text: `another team in this list has the same official name (${name})` };
    case 'invalid':
      return { mark: '✗', text: reason ?? 'not saved' };
    // A status not listed here still gives a line, with the server's own word in brackets, so the
    // entry does not silently drop out of the results.
    default:
      return { mark: '⚠', text: `not saved (${withBlanks(status)})` };
  }
}
