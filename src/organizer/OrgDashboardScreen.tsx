/*
 * Puts the organizer's dashboard together from the branding, the figures, the posted events and
 * the history, and opens an editor for posts on demand. It reads the organization, the board and
 * the number of members itself, while the history card reads its own list. The board is shared by
 * the figures and the list of posts, so it is read again every minute and after steps that may
 * have changed it. The actions come from the parent; this screen adds the reloads around them.
 */
import { useCallback, useState, type ReactNode } from 'react';
import { listCommunityMembers } from '../backend/communities/communities';
import { fetchOrganization, type Organization, type OrgPatch } from '../backend/communities/organizations';
import { fetchOrgDashboard, type PostedEvent } from '../backend/communities/orgDashboard';
import { Button } from '../kit/controls/Button';
import { useRead } from '../kit/hooks/useRead';
import { useReadEveryMinute } from '../kit/hooks/useReadEveryMinute';
import { Card } from '../kit/layout/Card';
import { ReadTrouble } from '../kit/layout/ReadTrouble';
import { injectStyleOnce } from '../kit/style/injectStyleOnce';
import { ACCENT_COLOR } from '../kit/style/styleTokens';
import { MODERATOR_PAGE } from '../platform/sitePages';
import { BoardEventsEditor } from './BoardEventsEditor';
import { DashboardStatTile } from './DashboardStatTile';
import { EventHistoryCard } from './EventHistory';
import { ORGANIZER_SHEET } from './organizerSheet';
import { OrgBrandingCard } from './OrgBrandingCard';
import type { PostActions } from './PostedEventRow';
import { PostedEventsList } from './PostedEventsList';

/**
 * The types come from PostActions because these three are passed on to the list of posts;
 * onOpenEvent serves the history as well.
 */
type OrgDashboardScreenProps = Pick<PostActions, 'onRunEvent' | 'onPrepareEvent' | 'onOpenEvent'> & {
  orgId: string;
  orgName: string | null;
  verified: boolean;
  /**
   * Gets the organization as this screen last read it along with the patch. The form that leads
   * here exists only once that read gave an organization, so read is not null.
   */
  onSaveBranding: (patch: OrgPatch, read: Organization) => Promise<void>;
  onCreateEvent: () => void;
  onDeleteLocal: (tournamentId: string) => void;
  onCopyRoster: (tournamentId: string, name: string) => void;
  /** What this laptop holds itself. Stands above the history. */
  deviceEvents: ReactNode;
  /** How the organizer signs in. Stands below the history. */
  account: ReactNode;
};

/**
 * Entries with another status don't count: a list of three with two approved gives 2. A list that
 * can't be read rejects, so it shows up as the error of members and not as 0.
 */
const countApproved = async (orgId: string) =>
  (await listCommunityMembers(orgId)).filter(({ status }) => status === 'approved').length;

/** What a verified organization sees between its events. Needs the organization as key. */
export function OrgDashboardScreen(props: OrgDashboardScreenProps) {
  // The key matters for the state below: without it an open editId would outlive a switch to
  // another organization and point to a post of the former one.
  const { orgId, orgName, verified, onSaveBranding, onCreateEvent, onDeleteLocal, onCopyRoster } = props;
  const { onRunEvent, onPrepareEvent, onOpenEvent, deviceEvents, account } = props;
  injectStyleOnce('organizer-style', ORGANIZER_SHEET);
  // Three separate reads, so that one failure leaves the data of the other two on the screen.
  const org = useRead(useCallback(() => fetchOrganization(orgId), [orgId]));
  const board = useRead(useCallback(() => fetchOrgDashboard(orgId), [orgId]));
  // Players sign up, and another laptop may have posted an event.
  useReadEveryMinute(board.reload);
  // The reload every minute covers the board alone; this number is not part of it.
  const members = useRead(useCallback(() => countApproved(orgId), [orgId]));
  /** The post in the editor; empty for a new one, null while the editor is closed. */
  const [editId, setEditId] = useState<string | null>(null);

  // If both failed, the organization's trouble is shown first. The board is left out here because
  // PostedEventsList gets the whole read, its error included.
  const unread = [org, members].find(({ error }) => error !== null);
  /** Also a start that failed has changed the board. */
  const thenReload = (start: PostActions['onRunEvent']) => (post: PostedEvent) => start(post).then(board.reload);

  return (
    <>
      <div className="org-columns">
        <div className="bx-stack">
          <OrgBrandingCard
            org={org.data}
            orgName={orgName}
            verified={verified}
            // Also a refusal may mean that something else stands there now.
            onSave={(patch) => onSaveBranding(patch, org.data!).finally(org.reload)}
          />
          <Card title="Overview">
            {unread && (
              <div style={{ marginBottom: 'var(--space-4)' }}>
                <ReadTrouble read={unread} text="Couldn't read all of your community — check your connection." />
              </div>
            )}
            <dl className="org-tiles">
              <DashboardStatTile label="Events run" value={board.data?.events} />
              <DashboardStatTile label="Members" value={members.data} />
              <DashboardStatTile label="Upcoming" value={board.data?.upcoming} color={ACCENT_COLOR} />
              <DashboardStatTile label="Total RSVPs" value={board.data?.rsvps} />
            </dl>
            <div className="bx-row" style={{ marginTop: 'var(--space-4)' }}>
              <Button onClick={onCreateEvent}>Create / run event →</Button>
              <Button variant="secondary" onClick={() => setEditId('')}>
                Post to board
              </Button>
              {MODERATOR_PAGE && (
                <a className="bx-btn bx-btn--secondary" href={MODERATOR_PAGE}>
                  Manage community ↗
                </a>
              )}
            </div>
          </Card>
          <PostedEventsList
            board={board}
            onRunEvent={thenReload(onRunEvent)}
            onPrepareEvent={thenReload(onPrepareEvent)}
            onOpenEvent={onOpenEvent}
            onEdit={({ id }) => setEditId(id)}
          />
        </div>
        <div className="bx-stack">
          {deviceEvents}
          <EventHistoryCard
            orgId={orgId}
            onOpenEvent={onOpenEvent}
            onDeleteLocal={(id) => {
              // The history card calls this after the server has deleted the event, so the copy on
              // this device outlasts a failed or declined deletion.
              onDeleteLocal(id);
              // The post of the event went with it.
              void board.reload();
            }}
            onCopyRoster={onCopyRoster}
          />
          {account}
        </div>
      </div>
      {editId !== null && (
        <BoardEventsEditor
          orgId={orgId}
          initialEditId={editId}
          onClose={() => {
            // Has to be null: an empty string would keep the editor open for a new post.
            setEditId(null);
            // Read at each closing, since onClose doesn't tell whether anything was saved.
            void board.reload();
          }}
        />
      )}
    </>
  );
}
