import { useCallback, useState, type ReactNode } from 'react';
import { currentUserId } from '../../backend/backendClient';
import type { MyCommunity } from '../../backend/communities';
import { COMMUNITY_HUB_URL, LIVE_SITE_URL } from '../../config';
import { Badge } from '../../kit/Badge';
import { Button } from '../../kit/Button';
import { Card } from '../../kit/Card';
import { injectStyleOnce } from '../../kit/injectStyleOnce';
import { ReadTrouble } from '../../kit/ReadTrouble';
import { injectSpectrumRingStyle } from '../../kit/spectrumRing';
import { Tabs } from '../../kit/Tabs';
import { useRead } from '../../kit/useRead';
import { formatDay } from '../../shared/dates';
import { webAddress } from '../../shared/webAddress';
import { eventStatusTone } from '../events/eventTexts';
import { FollowButton } from '../profile/FollowButton';
import { HeadToHead } from '../rankings/HeadToHead';
import { CommunityAvatar } from './CommunityAvatar';
import { fetchCommunityPage, type CommunityPageData } from './communityPageData';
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
.kvt-ask__error { margin: 0; padding: var(--space-3) var(--pad-card); color: var(--blade-300); font-size: var(--text-sm); }
`;

const counted = (count: number, word: string) => `${count} ${word}${count === 1 ? '' : 's'}`;

type CommunityPageProps = {
  slug: string;
  mine: MyCommunity | null;
  onOpenPlayer: (handle: string) => void;
  onBrowse: () => void;
  onChanged: () => Promise<void>;
};

export function CommunityPage({ slug, mine, onOpenPlayer, onBrowse, onChanged }: CommunityPageProps) {
  injectStyleOnce('kvt-club-style', SHEET);
  injectSpectrumRingStyle();
  const page = useRead(useCallback(() => fetchCommunityPage(slug), [slug]));
  const browse = (
    <Button size="sm" variant="ghost" onClick={onBrowse}>
      Browse communities
    </Button>
  );

  if (page.data === undefined && !page.error) return <p className="kvt-empty">Loading…</p>;
  if (!page.data) {
    const isUnverified = page.data === null && mine?.slug === slug;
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
        {COMMUNITY_HUB_URL && mine?.slug !== slug && (
          <ExternalLink href={`${COMMUNITY_HUB_URL}/c/${encodeURIComponent(slug)}`}>Open the full page ↗</ExternalLink>
        )}
      </div>
    );
  }

  const { org, events, followers } = page.data;
  const accent = org.accent_color || 'var(--accent)';
  const facts = [
    counted(org.member_count, 'member'),
    counted(events.length, 'event'),
    followers ? counted(followers, 'follower') : null,
    org.location,
  ];
  return (
    <>
      <ReadTrouble read={page} />
      <section className="kvt-club">
        {org.banner_url && <img className="kvt-club__banner" src={org.banner_url} alt="" />}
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
              {org.sponsor.logo ? (
                <img src={org.sponsor.logo} alt={org.sponsor.name} height={18} style={{ verticalAlign: 'middle' }} />
              ) : (
                <strong>{org.sponsor.name}</strong>
              )}
            </span>
          )}
          <div className="bx-row">
            <JoinCommunityButton
              org={org}
              mine={mine}
              onChanged={async () => {
                await Promise.all([onChanged(), page.reload()]);
              }}
            />
            {currentUserId() && <FollowButton type="community" of={org.slug} initialCount={followers} />}
            {browse}
          </div>
        </div>
      </section>
      <CommunityTabs data={page.data} accent={accent} onOpenPlayer={onOpenPlayer} />
      {COMMUNITY_HUB_URL && (
        <ExternalLink href={`${COMMUNITY_HUB_URL}/c/${encodeURIComponent(org.slug)}`}>
          View full community page ↗
        </ExternalLink>
      )}
    </>
  );
}

const MOST_RANKED = 10;
const LATEST = 3;

type CommunityTabsProps = { data: CommunityPageData; accent: string; onOpenPlayer: (handle: string) => void };

function CommunityTabs({ data, accent, onOpenPlayer }: CommunityTabsProps) {
  const { org, events, season, leaderboard, members, rivalries = [] } = data;
  const [tab, setTab] = useState('Overview');
  const tabs = ['Overview', 'Events', 'Ranks', 'Members', ...(rivalries.length > 0 ? ['Rivals'] : [])];
  const tag = org.tag && <span style={{ color: accent }}>{org.tag}.</span>;
  const person = (row: { handle: string; avatar_url?: string | null; aura_color?: string | null }, name: string) => (
    <CommunityAvatar src={row.avatar_url} name={name} aura={row.aura_color} size={34} ring={accent} />
  );
  return (
    <>
      <Tabs variant="line" items={tabs} value={tab} onChange={setTab} />
      {tab === 'Overview' && <EventList title="Latest events" events={events.slice(0, LATEST)} withPosters />}
      {tab === 'Events' && <EventList title="Events" events={events} />}
      {tab === 'Ranks' && season && season.leaderboard.length > 0 && (
        <PeopleCard title={season.name}>
          {season.leaderboard.slice(0, MOST_RANKED).map((row, at) => (
            <li key={row.handle} className="kvt-line">
              <span className="kvt-rank__place" style={{ color: at < 3 ? accent : undefined }}>
                {at + 1}
              </span>
              {person(row, row.name || row.handle)}
              <span className="kvt-line__text kvt-line__name">
                {tag}
                {row.name || row.handle}
              </span>
              <span className="kvt-line__value">{counted(row.points, 'pt')}</span>
            </li>
          ))}
        </PeopleCard>
      )}
      {tab === 'Ranks' &&
        (leaderboard.length === 0 ? (
          <p className="kvt-empty">No points yet — fills in as the community runs ranked events.</p>
        ) : (
          <PeopleCard title="Leaderboard">
            {leaderboard.slice(0, MOST_RANKED).map((row, at) => (
              <li key={row.handle}>
                <button type="button" className="kvt-line" onClick={() => onOpenPlayer(row.handle)}>
                  <span className="kvt-rank__place" style={{ color: at < 3 ? accent : undefined }}>
                    {at + 1}
                  </span>
                  {person(row, row.name || row.handle)}
                  <span className="kvt-line__text">
                    <span className="kvt-line__name">
                      {tag}
                      {row.name || row.handle}
                      {row.championships > 0 && ` 🏅${row.championships}`}
                    </span>
                    <span className="kvt-line__note">
                      {row.wins}-{row.losses} · {row.events} ev
                    </span>
                  </span>
                  <span className="kvt-line__value">{counted(row.points, 'pt')}</span>
                </button>
              </li>
            ))}
          </PeopleCard>
        ))}
      {tab === 'Members' && members.length > 0 && (
        <PeopleCard title={`Members · ${org.member_count}`}>
          {members.map((row) => (
            <li key={row.handle}>
              <button type="button" className="kvt-line" onClick={() => onOpenPlayer(row.handle)}>
                {person(row, row.display_name || row.handle)}
                <span className="kvt-line__text">
                  <span className="kvt-line__name">
                    {tag}
                    {row.display_name || row.handle}
                  </span>
                  <span className="kvt-line__note">
                    {row.events} ev · {row.wins}-{row.losses}
                    {row.points > 0 && <span style={{ color: accent }}> · {counted(row.points, 'pt')}</span>}
                  </span>
                </span>
              </button>
            </li>
          ))}
        </PeopleCard>
      )}
      {tab === 'Rivals' && (
        <Card title="Rivalries">
          {rivalries.map((row) => (
            <HeadToHead
              key={`${row.a_handle}~${row.b_handle}`}
              a={{ name: row.a_name || row.a_handle, wins: row.a_wins }}
              b={{ name: row.b_name || row.b_handle, wins: row.b_wins }}
              note={row.draws > 0 ? `${row.draws}d` : undefined}
            />
          ))}
        </Card>
      )}
    </>
  );
}

function PeopleCard({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Card title={title} padded={false}>
      <ul className="kvt-list">{children}</ul>
    </Card>
  );
}

type EventListProps = { title: string; events: CommunityPageData['events']; withPosters?: boolean };

function EventList({ title, events, withPosters = false }: EventListProps) {
  if (events.length === 0) return <p className="kvt-empty">No events yet.</p>;
  return (
    <Card title={title} padded={false}>
      <ul className="kvt-list">
        {events.map((event, at) => {
          const content = (
            <>
              <span className="kvt-line__text">
                <span className="kvt-line__name">{event.title}</span>
                <span className="kvt-line__note">
                  {[formatDay(event.event_date), event.location].filter(Boolean).join(' · ')}
                </span>
              </span>
              {event.team_size && (
                <Badge>
                  {event.team_size}v{event.team_size} Teams
                </Badge>
              )}
              <Badge tone={eventStatusTone(event.status)}>{event.status}</Badge>
            </>
          );
          return (
            <li key={at}>
              {withPosters && event.poster_url && (
                <img src={event.poster_url} alt="" loading="lazy" style={{ display: 'block', width: '100%' }} />
              )}
              {event.tournament_id && LIVE_SITE_URL && !withPosters ? (
                <a
                  className="kvt-line"
                  href={`${LIVE_SITE_URL}/?t=${encodeURIComponent(event.tournament_id)}`}
                  target="_blank"
                  rel="noopener noreferrer"
                >
                  {content}
                </a>
              ) : (
                <div className="kvt-line">{content}</div>
              )}
            </li>
          );
        })}
      </ul>
    </Card>
  );
}

/** An address that others typed: a link only when it leads to a web page. */
function ExternalLink({ href, children }: { href: string | null | undefined; children: ReactNode }) {
  const address = webAddress(href);
  return address ? (
    <a className="kvt-weblink" href={address} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  ) : null;
}
