/*
 * Lists the tournaments of an organization and lets the organizer open, copy or delete each. The
 * list is read again every minute. Deleting first looks up the posts tied to the event, then asks
 * with those posts named, and calls the server only after a yes. Once the server has deleted it,
 * the event leaves the list in memory and onDeleteLocal tells the parent; after a failure or a no,
 * both are left alone.
 */
import { useCallback } from 'react';
import { fetchOrgDashboard, type PostedEvent } from '../backend/communities/orgDashboard';
import { deleteOrgTournament, listOrgTournaments, type TournamentListItem } from '../backend/events/tournaments';
import { LIVE_SITE_URL } from '../config';
import { AsyncButton } from '../kit/controls/AsyncButton';
import { Button } from '../kit/controls/Button';
import { useRead } from '../kit/hooks/useRead';
import { useReadEveryMinute } from '../kit/hooks/useReadEveryMinute';
import { Card } from '../kit/layout/Card';
import { ReadTrouble } from '../kit/layout/ReadTrouble';
import { injectStyleOnce } from '../kit/style/injectStyleOnce';
import { hintTextStyle, mutedTextStyle } from '../kit/style/styleTokens';
import { livePage } from '../platform/sitePages';
import { formatMonthDayYear } from '../shared/dates';
import { shortId } from '../shared/texts';
import { ORGANIZER_SHEET } from './organizerSheet';

type EventHistoryCardProps = {
  orgId: string;
  onOpenEvent: (id: string) => Promise<void>;
  /** Forgets this device's copy of an event that was deleted. */
  onDeleteLocal?: (id: string) => void;
  /**
   * Without it the rows have no button for copying the roster.
   */
  onCopyRoster?: (id: string, name: string) => void;
};

/** Every tournament that the organization ran, newest first, and the ways back into each. */
export function EventHistoryCard({ orgId, onOpenEvent, onDeleteLocal, onCopyRoster }: EventHistoryCardProps) {
  // The dashboard screen injects the same sheet under the same id; the card does so itself because
  // it can also be rendered without that screen.
  injectStyleOnce('organizer-style', ORGANIZER_SHEET);
  // The callback keeps its identity between renders, so useRead is handed a new function only when
  // orgId changes.
  const history = useRead(useCallback(() => listOrgTournaments(orgId), [orgId]));
  const { data: events } = history;

  // Another laptop may have begun an event meanwhile.
  useReadEveryMinute(history.reload);

  // A failed lookup or deletion ends in an alert here and not in a rejection for the button that
  // called it.
  async function remove({ id, name }: TournamentListItem) {
    const question = `Delete “${name}”?\n\nThis permanently removes the event AND every stat it gave players — community leaderboard points and career results. This cannot be undone.`;
    try {
      // Read at the click, so that the sign-up counts in the question are current. A dashboard of
      // null counts as no posts, but a read that fails throws and stops the deletion: the
      // organizer would otherwise agree without hearing about the posts.
      const posts = (await fetchOrgDashboard(orgId))?.eventsList.filter((post) => post.tournamentId === id) ?? [];
      // One blank line stands between the question and each post. With no posts the question
      // stands alone; with two, two warnings follow it. A no returns before the server is called.
      if (!window.confirm([question, ...posts.map(postGoesToo)].join('\n\n'))) return;
      await deleteOrgTournament(id);
    } catch {
      // Covers the lookup of the posts as well as the deletion, for both stand in the same try.
      window.alert('Could not delete the event — please try again.');
      return;
    }
    // Takes the row away at once, without waiting for the next read. This comes after the awaited
    // deletion, so an event that the server kept stays listed.
    history.setData((list) => list?.filter((event) => event.id !== id));
    onDeleteLocal?.(id);
  }

  return (
    <Card title={events ? `Event history (${events.length})` : 'Event history'}>
      <div className="bx-stack bx-stack--tight">
        <p style={hintTextStyle}>
          Every tournament you've run. <strong>Open</strong> reopens it in the console (keep scoring / edit)
          {LIVE_SITE_URL && (
            <>
              ; <strong>Feed</strong> is the public results page
            </>
          )}
          . <strong>Delete</strong> removes a test event + all the points/stats it handed out.
        </p>
        <ReadTrouble read={history} text="Couldn't read your events — check your connection." />
        {!events && !history.error && <p style={hintTextStyle}>Loading…</p>}
        {events?.length === 0 && <p style={hintTextStyle}>No events run yet.</p>}
      </div>
      <ul className="org-list" style={{ marginTop: 'var(--space-3)' }}>
        {events?.map((event) => (
          <li key={event.id}>
            <div className="org-list__text">
              <strong>{event.name}</strong>
              <p style={mutedTextStyle}>
                {[formatMonthDayYear(event.createdAt), event.status !== 'live' && event.status, shortId(event.id)]
                  .filter(Boolean)
                  .join(' · ')}
              </p>
            </div>
            <fieldset className="bx-row" aria-label={event.name}>
              <AsyncButton
                variant="secondary"
                size="sm"
                title="Reopen in the console"
                busyText="Opening…"
                onClick={() => onOpenEvent(event.id)}
              >
                Open →
              </AsyncButton>
              {onCopyRoster && (
                <Button
                  variant="ghost"
                  size="sm"
                  title="Copy this event's roster into a fresh event — same desk numbers, nothing deleted"
                  onClick={() => onCopyRoster(event.id, event.name)}
                >
                  Copy roster →
                </Button>
              )}
              {event.published && LIVE_SITE_URL && (
                <a
                  className="bx-btn bx-btn--ghost bx-btn--sm"
                  href={livePage(event.id)}
                  target="_blank"
                  rel="noopener noreferrer"
                >
                  Feed ↗
                </a>
              )}
              <AsyncButton
                variant="ghost"
                size="sm"
                title="Delete this event + all its stats"
                busyText="…"
                onClick={() => remove(event)}
              >
                Delete
              </AsyncButton>
            </fieldset>
          </li>
        ))}
      </ul>
    </Card>
  );
}

/** A copied event may hold the post of the one it was copied from, and everybody who signed up there. */
function postGoesToo({ title, goingCount, teamsCount }: PostedEvent): string {
  // Teams count before players: 4 teams with 12 players give "4 sign-ups", and a single team gives
  // "1 sign-up". A teamsCount of 0 is kept, since ?? passes over null and undefined only.
  const count = teamsCount ?? goingCount;
  return `⚠ Its post “${title}” goes from the events board, too, with ${count} sign-up${count === 1 ? '' : 's'}.`;
}
