/*
 * Tells beside the crown how far the result has got on its way to the ranking, and offers the two
 * things that can still be done. lineOf turns the record's state into one line, and without a line
 * nothing is drawn. While the result is settling, teams without a link can be made official; once
 * it is locked, an admin can reopen it for an hour. Both actions ask first, then go through run to
 * the officialTeams store, whose changes to topTeams redraw the line.
 */
import { useEffect, useState, type CSSProperties } from 'react';
import { numberOf, textOf } from '../../../backend/client/request';
import type { EventState } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import { errorTextStyle, mutedTextStyle, positiveTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { formatLockTime } from '../../../shared/dates';
import type { TournamentSession } from '../../store/deskStore';
import type { TopTeamsState } from '../../store/publish/topTeamsStore';
import { canMakeOfficial, neverPlayed, officialTeamItem, teamEntryIds } from './officialRoster';

type TopTeamsRecordStatusProps = { t: EventState; store: TournamentSession };

/** Beside the crown: whether the result has reached the ranking of teams, and what can still be done about it. */
export function TopTeamsRecordStatus({ t, store }: TopTeamsRecordStatusProps) {
  const { cloudEnabled, topTeams, officialTeams } = store;
  const [busy, setBusy] = useState(false);
  useEffect(() => {
    if (cloudEnabled) void officialTeams.ensure();
  }, [cloudEnabled, officialTeams]);

  // With no line the whole block stays away, including the buttons and the note, so a state that
  // should offer an action must also give a line in lineOf.
  const line = cloudEnabled ? lineOf(topTeams, teamEntryIds(t).length) : null;
  if (!line) return null;

  // The note is not drawn when it begins with “Reopened”, since the locked line already tells
  // until when the results are open. The store's wording therefore matters here, as does “Not ”
  // for the error colour.
  const { status, created, record, note } = topTeams;
  const linked = new Set(status?.links.map(({ entryId }) => entryId));
  // A team that left before its first match is passed over, but one that played and then left
  // still counts. Links of either kind take a team off this list, so one tied to a player's team
  // is not counted as missing.
  const left = teamEntryIds(t).filter((id) => !linked.has(id) && !neverPlayed(t, id));
  const ready = left.filter((id) => canMakeOfficial(t, id, created));
  // These teams need a person to choose a name. With 3 left and 1 name taken, ready is 2 and
  // needName is 1: the button reads “Make 2 official” and the text beside it “1 needs a name
  // choice”.
  const needName = left.length - ready.length;
  const isSettling = record.state === 'saved' && record.reply.settling === true;
  // Two states mean locked: the server turned the save down as locked, or the save went through
  // earlier and the status has since become locked. Either way the button is for admins.
  const canReopen = status?.isAdmin && (record.state === 'locked' || (record.state === 'saved' && status.locked));

  async function run(action: () => Promise<unknown>) {
    setBusy(true);
    await action().finally(() => setBusy(false));
  }

  // Only the ready teams are sent; those that need a name are left for the Teams tab.
  function makeOfficial() {
    const teams = `${ready.length} more team${ready.length === 1 ? '' : 's'}`;
    const question = `Make ${teams} official? Names that already belong to an official team are not linked — the Teams tab asks.`;
    if (window.confirm(question)) void run(() => officialTeams.create(ready.map((id) => officialTeamItem(t, id))));
  }

  function reopen() {
    const question =
      'Reopen this event’s Vud Odiro results for 1 hour? Fixes made in that hour update the results again.';
    if (window.confirm(question)) void run(() => officialTeams.reopenResults());
  }

  return (
    <div className="bx-stack">
      <p style={line.style}>{line.text}</p>
      {isSettling && status?.canEdit && left.length > 0 && (
        <div className="bx-row">
          <span style={warningTextStyle}>
            {left.length === 1 ? "1 team isn't official" : `${left.length} teams aren't official`}
          </span>
          {ready.length > 0 && (
            <Button size="sm" variant="secondary" disabled={busy} onClick={makeOfficial}>
              {busy ? 'Saving…' : needName === 0 ? 'Make official' : `Make ${ready.length} official`}
            </Button>
          )}
          {needName > 0 && (
            <span style={mutedTextStyle}>
              {needName} need{needName === 1 ? 's' : ''} a name choice on the Teams tab
            </span>
          )}
        </div>
      )}
      {canReopen && (
        <div>
          <Button size="sm" variant="secondary" disabled={busy} onClick={reopen}>
            Reopen for 1 hour
          </Button>
        </div>
      )}
      {note && !note.startsWith('Reopened') && (
        <p style={note.startsWith('Not ') ? errorTextStyle : positiveTextStyle}>{note}</p>
      )}
    </div>
  );
}

type Line = { text: string; style: CSSProperties };

/**
 * The record says what became of this desk's save, the status what the server holds now. Where
 * both speak about the same thing, the status is preferred because it can be newer than the reply.
 */
function lineOf({ status, record }: TopTeamsState, teamCount: number): Line | null {
  const muted = (text: string) => ({ text, style: mutedTextStyle });
  switch (record.state) {
    // In these states there is nothing to tell at the crown, and null hides the component.
    case 'idle':
    case 'unavailable':
    case 'not_staff':
      return null;
    case 'saving':
      return muted('Vud Odiro: saving…');
    case 'behind':
      return muted('Vud Odiro: waiting for this laptop to catch up…');
    case 'saved': {
      const { reply } = record;
      // A reply without a readable number of rows falls back to the number of teams in the event.
      const rows = numberOf(reply.rows) ?? teamCount;
      // The status decides first, then the reply, and with neither the event counts as ranked. So
      // a status of false beats a reply of true, and the line says practice.
      if (!(status?.ranked ?? reply.ranked ?? true)) {
        return { text: `Practice: not ranked on Vud Odiro · ${rows} teams saved`, style: positiveTextStyle };
      }
      // Links to players' unofficial teams are left out of this count: 4 links with 3 active give
      // “3 official”. Before a status is there, the reply's own number stands in, or 0.
      const official = status
        ? status.links.filter(({ team }) => team.status === 'active').length
        : (numberOf(reply.linked) ?? 0);
      // Settling means that changes still reach the ranking, so the time of the lock is shown;
      // afterwards the bare word is enough.
      const lock = reply.settling ? `locks ${formatLockTime(textOf(reply.locked_from))}` : 'locked';
      return { text: `Vud Odiro: saved · ${rows} teams · ${official} official · ${lock}`, style: positiveTextStyle };
    }
    case 'locked': {
      // The record stays locked from the earlier refusal even after a reopening, so the status has
      // to be checked first. Without this branch the line would call results final while they can
      // still be changed.
      if (status && !status.locked && status.recorded?.settling) {
        const until = formatLockTime(status.recorded.lockedFrom);
        return muted(`Vud Odiro: reopened until ${until} — fixes update the results again`);
      }
      // The time is left out when the refusal did not bring one, giving “locked — results are
      // final”.
      const since = record.lockedFrom ? ` since ${formatLockTime(record.lockedFrom)}` : '';
      return muted(`Vud Odiro: locked${since} — results are final`);
    }
    case 'unverified':
      return { text: 'Not ranked on Vud Odiro: this community is not verified', style: warningTextStyle };
    case 'mismatch':
      return {
        text: "Can't save to Vud Odiro: the crowned team isn't 1st — check the final",
        style: errorTextStyle,
      };
    case 'failed':
      return { text: 'Vud Odiro: not saved yet — retrying (see the banner)', style: errorTextStyle };
  }
}
