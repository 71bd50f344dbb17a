/*
 * Draws the card around the posts, from a read that its owner holds. It tells apart a read that
 * failed, one without data yet, an empty list and a filled one, and renders rows only for the
 * last. Each row gets the board's own reload, so a deletion or an opened fold in one row refreshes
 * the whole list and the count in the title.
 */
import type { OrgDashboard } from '../backend/communities/orgDashboard';
import type { Read } from '../kit/hooks/useRead';
import { Card } from '../kit/layout/Card';
import { ReadTrouble } from '../kit/layout/ReadTrouble';
import { hintTextStyle } from '../kit/style/styleTokens';
import { PostedEventRow, type PostActions } from './PostedEventRow';

/** The organization's posts on the events board, with who is coming. */
export function PostedEventsList({ board, ...actions }: PostActions & { board: Read<OrgDashboard | null> }) {
  // Undefined as long as the board has no data, which is not the same as an empty list: then the
  // title carries no number, while an empty list shows 0 and the hint on how to post.
  const events = board.data?.eventsList;
  return (
    <Card title={events ? `Your events (${events.length})` : 'Your events'}>
      <div className="bx-stack bx-stack--tight">
        <p style={hintTextStyle}>
          Events you've posted to the community board, with who's RSVP'd. <strong>Open event</strong> sets it up here
          without going live — players can still pre-register while you check decks and check people in.{' '}
          <strong>Run</strong> puts it live. Got a detail wrong? Hit <strong>Edit</strong> — the RSVPs stay.{' '}
          <strong>Cancel</strong> removes the event <em>and</em> its RSVPs.
        </p>
        <ReadTrouble read={board} text="Couldn't read your events — check your connection." />
        {!events && !board.error && <p style={hintTextStyle}>Loading events…</p>}
        {events?.length === 0 && (
          <p style={hintTextStyle}>
            No events yet — use <strong>Post to board</strong> in the overview to announce one.
          </p>
        )}
      </div>
      {events && events.length > 0 && (
        <ul className="org-list" style={{ marginTop: 'var(--space-3)' }}>
          {events.map((post) => (
            <PostedEventRow key={post.id} post={post} reload={board.reload} {...actions} />
          ))}
        </ul>
      )}
    </Card>
  );
}
