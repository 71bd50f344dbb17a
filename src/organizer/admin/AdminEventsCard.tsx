/*
 * Lists the posts of all organizations for an admin, who can search, hide, show or delete them.
 * The card owns the read, the query and one action state that all rows share. Changes aren't
 * applied locally: each one calls the backend, then the whole list is read again and the rows
 * follow from that. The search filters the loaded list without a new read.
 */
import { useState } from 'react';
import {
  adminDeleteEvent,
  adminListEvents,
  adminSetEventPublished,
  type AdminEventRow,
} from '../../backend/communities/administration';
import { Button } from '../../kit/controls/Button';
import { TextField } from '../../kit/fields/TextField';
import { useRead } from '../../kit/hooks/useRead';
import { Badge } from '../../kit/layout/Badge';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { hintTextStyle, mutedTextStyle } from '../../kit/style/styleTokens';
import { formatDay } from '../../shared/dates';
import { ErrorLine } from '../ErrorLine';
import { statusTone } from '../statusTone';
import { useAction } from '../useAction';

/** Every post of every organization. */
export function AdminEventsCard() {
  const events = useRead(adminListEvents);
  const [query, setQuery] = useState('');
  // One action state serves the whole list. The event's id is used as the key, so the busy mark
  // can be matched to its row, while the error line stands once above the list.
  const { busy, error, run } = useAction();
  const { data: all } = events;
  // One matching field is enough. A missing field yields undefined and so doesn't match, without
  // breaking the search: the query "ber" finds a post with no orgName whose location is "Berlin".
  const found = all?.filter(({ title, orgName, location }) =>
    [title, orgName, location].some((text) => text?.toLowerCase().includes(query.toLowerCase())),
  );

  // Sends the opposite of the state in the row as it was drawn. The row keeps showing the old
  // state until the list has been read again.
  async function togglePublished({ id, published }: AdminEventRow) {
    // finally reads the list after success and failure alike, and passes a failure on to run. It
    // also waits for the reading, so the action isn't over before the fresh list has been asked
    // for and answered.
    await run(id, () => adminSetEventPublished(id, !published).finally(events.reload), 'Could not update');
  }

  // Asks first, since the post is gone for good afterwards; hiding can be undone and so asks
  // nothing. A refusal leaves before run is called, so the row never turns busy.
  async function remove({ id, title }: AdminEventRow) {
    const question = `Delete the event “${title}”? This removes it from the community board permanently.`;
    if (!window.confirm(question)) return;
    // Uses the same key as hiding, so either action disables both buttons of this row and leaves
    // the other rows usable.
    await run(id, () => adminDeleteEvent(id).finally(events.reload), 'Could not delete');
  }

  // The number in the title counts all posts, not those found, so it doesn't move while the admin
  // types. The note for an empty result depends on the query: it says that nothing matches, or
  // that there is nothing yet.
  return (
    <Card title={all ? `Admin · Events (${all.length})` : 'Admin · Events'}>
      <div className="bx-stack">
        <p style={hintTextStyle}>
          Every community event across the platform. <strong>Hide</strong> takes one off the public board without
          deleting it; <strong>Delete</strong> removes it for good.
        </p>
        <TextField
          id="admin-search-events"
          type="search"
          label="Search"
          placeholder="title, org or place"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        <ErrorLine>{error}</ErrorLine>
        <ReadTrouble read={events} text="Failed to load events" />
        {!found && !events.error && <p style={hintTextStyle}>Loading events…</p>}
        {found?.length === 0 && <p style={hintTextStyle}>No events {query ? 'match' : 'yet'}.</p>}
        {found && found.length > 0 && (
          <ul className="org-list">
            {found.map((event) => (
              <li key={event.id} className={event.published ? undefined : 'org-list__hidden'}>
                <div className="org-list__text">
                  <div className="org-title">
                    <strong>{event.title}</strong>
                    {event.orgName && <span style={mutedTextStyle}>{event.orgName}</span>}
                    <Badge tone={statusTone(event.status)}>{event.status}</Badge>
                    {!event.published && <Badge>Hidden</Badge>}
                  </div>
                  <p style={mutedTextStyle}>
                    {[formatDay(event.eventDate), event.location].filter(Boolean).join(' · ')}
                  </p>
                </div>
                <fieldset className="bx-row" aria-label={event.title}>
                  <Button
                    size="sm"
                    variant="secondary"
                    disabled={busy === event.id}
                    onClick={() => void togglePublished(event)}
                  >
                    {busy === event.id ? '…' : event.published ? 'Hide' : 'Show'}
                  </Button>
                  <Button
                    size="sm"
                    variant="ghost"
                    className="org-delete"
                    disabled={busy === event.id}
                    onClick={() => void remove(event)}
                  >
                    Delete
                  </Button>
                </fieldset>
              </li>
            ))}
          </ul>
        )}
      </div>
    </Card>
  );
}
