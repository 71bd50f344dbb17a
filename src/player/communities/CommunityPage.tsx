/*
 * Shows the public page of one community: its head with the join and follow buttons, then its
 * tabs. Two reads feed it: `page`, fetched here for the slug, and `community`, the player's own
 * membership, which the parent owns. Joining reloads the page, and while the player's request for
 * this community is open, a timer reloads both. Without page data the player gets a loading line,
 * an error or a word about a missing verification, with a way back to the list.
 */
import { useCallback, useEffect, type ReactNode } from 'react';
import { currentUserId } from '../../backend/client/backendClient';
import type { MyCommunity } from '../../backend/communities/communities';
import { Button } from '../../kit/controls/Button';
import { useRead, type Read } from '../../kit/hooks/useRead';
import { Badge } from '../../kit/layout/Badge';
import { Picture } from '../../kit/layout/Picture';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { injectSpectrumRingStyle } from '../../kit/people/spectrumRing';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { communityPage } from '../../platform/sitePages';
import { plural } from '../../shared/texts';
import { webAddress } from '../../shared/webAddress';
import { FollowButton } from '../profile/FollowButton';
import { CommunityAvatar } from './CommunityAvatar';
import { fetchCommunityPage } from './communityPageData';
import { CommunityTabs } from './CommunityTabs';
import { JoinCommunityButton } from './JoinCommunityButton';

const SHEET = `
.kvt-club { overflow: hidden; border: 1px solid var(--line); border-radius: var(--radius-lg); background: var(--surface-card); }
.kvt-club__banner { display: block; width: 100%; aspect-ratio: 3; object-fit: cover; }
.kvt-club__body { display: flex; flex-direction: column; gap: var(--space-3); padding: var(--space-4); }
.kvt-club__body p { margin: 0; line-height: 1.5; overflow-wrap: anywhere; }
.kvt-club__head { display: flex; align-items: center; gap: var(--space-4); }
.kvt-club__head h2 { margin: 0; font-family: var(--font-display); font-size: var(--text-xl); font-weight: 700; line-height: 1.25; overflow-wrap: anywhere; }
.kvt-club__facts { color: var(--text-2); font-size: var(--text-sm); line-height: 1.45; }
.kvt-club__links { display: flex; flex-wrap: wrap; gap: var(--space-4); }
.kvt-club__links a, .kvt-weblink { color: var(--accent-text); font-size: var(--text-sm); font-weight: 600; text-decoration: none; }
.kvt-ask { display: flex; flex-direction: column; gap: var(--space-3); width: 100%; padding: var(--space-3); border-radius: var(--radius-md); background: var(--surface-raised); }
.kvt-posters img { display: block; width: 100%; aspect-ratio: 3; object-fit: cover; }
.kvt-posters .kvt-line { flex-wrap: wrap; }
.kvt-posters .kvt-line__text { flex-basis: 100%; }
/* On a laptop they stand side by side, with their names in sight. */
@media (min-width: 640px) {
  .kvt-posters { display: grid; grid-template-columns: repeat(3, minmax(0, 1fr)); }
  .kvt-posters > li + li { border-top: 0; border-left: 1px solid var(--line); }
  .kvt-posters img { aspect-ratio: 1; }
}
`;

/**
 * The pause between two looks for the organizer's answer, 20 seconds.
 */
const ANSWER_PACE_MS = 20_000;

type CommunityPageProps = {
  slug: string;
  /** The player's own one. */
  community: Read<MyCommunity | null>;
  onOpenPlayer: (handle: string) => void;
  onBrowse: () => void;
};

export function CommunityPage({ slug, community, onOpenPlayer, onBrowse }: CommunityPageProps) {
  injectStyleOnce('kvt-club-style', SHEET);
  injectSpectrumRingStyle();
  // `useCallback` keeps the function the same until the slug changes; written inline, it would be
  // a new one for `useRead` at every render.
  const page = useRead(useCallback(() => fetchCommunityPage(slug), [slug]));
  // Taken out by name so that the effect below can depend on the functions and not on the whole
  // reads.
  const { reload } = page;
  const { data: mine, reload: reloadMine } = community;
  // True for a membership of this very community that has any status but approved. A player
  // without a community, or with another one, is not waiting, so no timer runs for them.
  const isWaiting = mine?.slug === slug && mine.status !== 'approved';

  // Nobody tells the player that the organizer has answered.
  useEffect(() => {
    if (!isWaiting) return;
    // Asks once right away, since the status at hand may be old and the first tick is 20 seconds
    // off.
    void reloadMine();
    // A hidden tab skips its turn but keeps the timer, so it asks again at the first tick after it
    // is back in view. The page is read along with the membership, as an approval can change what
    // it shows, such as the count of members.
    const look = () => document.visibilityState === 'visible' && void Promise.all([reloadMine(), reload()]);
    const timer = setInterval(look, ANSWER_PACE_MS);
    // Runs when the status turns to approved, when the slug changes and when the page is left;
    // without it, each of these would leave a timer asking on.
    return () => clearInterval(timer);
  }, [isWaiting, reloadMine, reload]);

  // Made once for both ends: the screen without data and the full page.
  const browse = (
    <Button size="sm" variant="ghost" onClick={onBrowse}>
      Browse communities
    </Button>
  );

  // `undefined` means that no answer has come yet, while `null` is an answer without a page. The
  // two must stay apart, or a community without a public page would load for ever.
  if (page.data === undefined && !page.error) return <p className="kvt-empty">Loading…</p>;
  if (!page.data) {
    // An answer of null for the player's own community is explained as not yet verified. After a
    // failed read `data` is not null but undefined, so the error is shown instead.
    const isUnverified = page.data === null && mine?.slug === slug;
    // The link to the full page is left out for the player's own community, whose public page may
    // not be live; for others it is a second way to get there.
    return (
      <div className="kvt-empty">
        {page.error ? (
          <ReadTrouble read={page} text="Couldn't load that community right now." />
        ) : isUnverified ? (
          <>
            <strong style={{ color: 'var(--text-1)' }}>{mine.name}</strong>
            <p>
              This community isn't verified yet, so its public page isn't live. You're still a member — its leaderboard
              and events appear here once an admin verifies it.
            </p>
          </>
        ) : (
          <p>Couldn't load that community right now.</p>
        )}
        {browse}
        {mine?.slug !== slug && <ExternalLink href={communityPage(slug)}>Open the full page ↗</ExternalLink>}
      </div>
    );
  }

  const { org, events, followers } = page.data;
  // Falls back for an empty string as well as for null, because the ring and the tabs need a real
  // colour.
  const accent = org.accent_color || 'var(--accent)';
  // Entries that are null or empty are filtered out before the joining. With 12 members, 3 events,
  // 0 followers and no location two parts are left, with one dot between them; 0 events would
  // still be named.
  const facts = [
    plural(org.member_count, 'member'),
    plural(events.length, 'event'),
    followers ? plural(followers, 'follower') : null,
    org.location,
  ];
  return (
    <>
      <ReadTrouble read={page} />
      <section className="kvt-club">
        <Picture className="kvt-club__banner" src={org.banner_url} />
        <div className="kvt-club__body">
          <div className="kvt-club__head">
            <CommunityAvatar src={org.logo_url} name={org.name} size={56} ring={accent} />
            <div style={{ minWidth: 0 }}>
              <h2>
                {org.name}{' '}
                {org.verified && (
                  <Badge tone="accent" title="Verified">
                    ✓
                  </Badge>
                )}
              </h2>
              <span className="kvt-club__facts">{facts.filter(Boolean).join(' · ')}</span>
            </div>
          </div>
          {org.bio && <p>{org.bio}</p>}
          <div className="kvt-club__links">
            <ExternalLink href={org.facebook_url}>Facebook ↗</ExternalLink>
            <ExternalLink href={org.discord_url}>Discord ↗</ExternalLink>
          </div>
          {org.sponsor?.name && (
            <span className="kvt-club__facts">
              Sponsor:{' '}
              <Picture
                src={org.sponsor.logo}
                alt={org.sponsor.name}
                height={18}
                style={{ verticalAlign: 'middle' }}
                fallback={<strong>{org.sponsor.name}</strong>}
              />
            </span>
          )}
          {/* In a row of its own: a second press must not land on what has moved up. */}
          <div className="bx-row">
            <JoinCommunityButton org={org} community={community} onChanged={reload} />
          </div>
          <div className="bx-row">
            {currentUserId() && <FollowButton type="community" of={org.slug} initialCount={followers} />}
            {browse}
          </div>
        </div>
      </section>
      <CommunityTabs data={page.data} accent={accent} onOpenPlayer={onOpenPlayer} />
      <ExternalLink href={communityPage(org.slug)}>View full community page ↗</ExternalLink>
    </>
  );
}

/** An address that others typed: a link only when it leads to a web page. */
function ExternalLink({ href, children }: { href: string | null | undefined; children: ReactNode }) {
  // With no address, or one that `webAddress` turns down, nothing is drawn at all. That is why the
  // callers can pass the Facebook and Discord fields without checking them first.
  const address = webAddress(href);
  return address ? (
    <a className="kvt-weblink" href={address} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  ) : null;
}
