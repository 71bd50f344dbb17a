/*
 * Shows the platform's totals and a feed of recent activity. The two come from separate reads,
 * each with its own trouble line, so one can fail or lag while the other is shown. The totals are
 * drawn at once and filled in when they arrive, and a strip above them appears only if
 * organizations wait for verification.
 */
import { adminRecentActivity, adminStats, type AdminActivityItem } from '../../backend/communities/administration';
import { useRead } from '../../kit/hooks/useRead';
import { Badge, type BadgeProps } from '../../kit/layout/Badge';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import {
  ACCENT_COLOR,
  hintTextStyle,
  monoDigitsStyle,
  smallNoteStyle,
  subheadStyle,
} from '../../kit/style/styleTokens';
import { formatTimeAgo } from '../../shared/dates';
import { DashboardStatTile } from '../DashboardStatTile';

/**
 * Looked up by the type of an activity item. A type not listed here is shown as an event, so a new
 * kind needs an entry to get its own label and colour.
 */
const ACTIVITY_KINDS: Record<string, { label: string; tone: BadgeProps['tone'] }> = {
  player: { label: 'Player', tone: 'blade' },
  org: { label: 'Org', tone: 'accent' },
};
/**
 * The const assertion keeps the tone as the literal "neutral"; widened to string, it would no
 * longer fit the badge's tone.
 */
const EVENT_KIND = { label: 'Event', tone: 'neutral' } as const;

/** The platform in numbers, and what happened on it lately. */
export function AdminConsoleCard() {
  // Both readers are passed as module functions, so their identity is the same on every render and
  // no useCallback is needed.
  const stats = useRead(adminStats);
  const activity = useRead(adminRecentActivity);
  // Before the first data all the totals are undefined and the tiles get them as such. Only
  // pendingOrgs has a default, because it is compared with 0 to decide on the strip.
  const { verifiedOrgs, orgs, players, events, tournaments, results, pendingOrgs = 0 } = stats.data ?? {};
  // The total of organizations is tested against undefined, so 0 still gives "/ 0". The activity
  // lines are keyed by position, which is enough because they hold no state of their own.
  return (
    <Card title="Admin Console">
      <div className="bx-stack">
        <p style={hintTextStyle}>Platform management — organizers, players, verification, and global settings.</p>
        <ReadTrouble read={stats} text="Failed to load stats" />
        {pendingOrgs > 0 && (
          <p className="org-strip">
            ⏳ <strong>{pendingOrgs}</strong> {pendingOrgs === 1 ? 'organization' : 'organizations'} awaiting
            verification — review in <strong>Accounts</strong> below.
          </p>
        )}
        <dl className="org-tiles">
          <DashboardStatTile
            label="Verified orgs"
            value={verifiedOrgs}
            sub={orgs !== undefined && `/ ${orgs}`}
            color={ACCENT_COLOR}
          />
          <DashboardStatTile label="Players" value={players} />
          <DashboardStatTile label="Community events" value={events} />
          <DashboardStatTile label="Tournaments" value={tournaments} />
          <DashboardStatTile label="Results logged" value={results} />
        </dl>
        <section className="bx-stack bx-stack--tight">
          <h4 style={subheadStyle}>Recent activity</h4>
          <ReadTrouble read={activity} text="Couldn't read the activity — check your connection." />
          {!activity.data && !activity.error && <p style={hintTextStyle}>Loading…</p>}
          {activity.data?.length === 0 && <p style={hintTextStyle}>No activity yet.</p>}
          <ul className="bx-scroll-list org-activity">
            {activity.data?.map((item, index) => (
              <ActivityLine key={index} {...item} />
            ))}
          </ul>
        </section>
      </div>
    </Card>
  );
}

/**
 * For players the second text is set in the digits style; for other types it keeps the normal
 * font.
 */
function ActivityLine({ type, label, sub, at }: AdminActivityItem) {
  // The record's type promises an entry for every string, but at run time an unknown type yields
  // undefined, and the fallback catches it: "org" gives the Org badge, an unlisted type the Event
  // badge.
  const kind = ACTIVITY_KINDS[type] ?? EVENT_KIND;
  return (
    <li>
      <Badge tone={kind.tone}>{kind.label}</Badge>
      <span className="org-activity__text">
        <strong>{label}</strong>
        {sub && <span style={type === 'player' ? monoDigitsStyle : undefined}> · {sub}</span>}
      </span>
      <span style={smallNoteStyle}>{formatTimeAgo(at)}</span>
    </li>
  );
}
