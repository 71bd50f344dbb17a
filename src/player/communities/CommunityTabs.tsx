/*
 * Splits the data of a community's page into tabs; choosing a tab just picks another part of
 * `data`. CommunityTabs keeps the chosen tab in state and draws the block that matches it.
 * Rankings and members hand their rows to PeopleCard, events go through EventList, and rivalries
 * become HeadToHead rows. Long lists are cut here but not sorted, so the order in the data is the
 * order on the screen, and a place in a ranking is simply the position in its list.
 */
import { useState, type ReactNode } from 'react';
import { Tabs } from '../../kit/controls/Tabs';
import { Badge } from '../../kit/layout/Badge';
import { Card } from '../../kit/layout/Card';
import { Picture } from '../../kit/layout/Picture';
import { communityText } from '../../kit/style/accentContrast';
import { classNames } from '../../kit/style/classNames';
import { livePage } from '../../platform/sitePages';
import { formatDay } from '../../shared/dates';
import { plural } from '../../shared/texts';
import { eventStatusTone } from '../events/eventTexts';
import { HeadToHead } from '../rankings/HeadToHead';
import { injectRankingStyle } from '../rankings/rankingSheet';
import { CommunityAvatar } from './CommunityAvatar';
import type { CommunityPageData } from './communityPageData';

/**
 * Caps both rankings on the Ranks tab, the season's and the overall one. With 25 people in a list,
 * places 1 to 10 are drawn and the other 15 are left out.
 */
const MOST_RANKED = 10;
/**
 * Overview takes this many events from the front of the list as it stands in the data; the Events
 * tab shows the whole list.
 */
const LATEST = 3;

/**
 * `accent` colours the rings of the avatars. Coloured text does not use it but takes its own shade
 * from the community's `accent_color`.
 */
type CommunityTabsProps = { data: CommunityPageData; accent: string; onOpenPlayer: (handle: string) => void };

/** What a community has done, who is in it, and who is ahead. */
export function CommunityTabs({ data, accent, onOpenPlayer }: CommunityTabsProps) {
  injectRankingStyle();
  // The page may come without rivalries. The empty default lets the list of tabs and the Rivals
  // block use it without a check.
  const { org, events, season, leaderboard, members, rivalries = [] } = data;
  // The label itself is the state. Whoever renames a tab in the list below has to rename it in the
  // comparisons too, or that tab opens empty.
  const [tab, setTab] = useState('Overview');
  // Rivals is offered from the first rivalry on. The other four tabs are there even when their
  // lists are empty.
  const tabs = ['Overview', 'Events', 'Ranks', 'Members', ...(rivalries.length > 0 ? ['Rivals'] : [])];
  // Used for the tag, for places 1 to 3 (`at` from 0 to 2) and for a member's points. The accent
  // may be null or missing, so the helper has to cope with that.
  const text = communityText(org.accent_color);
  // Stands before a name with a dot: the tag "ABC" and the name "Ana" read "ABC.Ana". A null,
  // missing or empty tag leaves a value that React draws as nothing, so no lone dot appears.
  const tag = org.tag && <span style={{ color: text }}>{org.tag}.</span>;
  // The name is passed apart from the row because rankings carry `name` and members carry
  // `display_name`. The callers fall back to the handle when it is missing or empty.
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
              <span className="kvt-rank__place" style={{ color: at < 3 ? text : undefined }}>
                {at + 1}
              </span>
              {person(row, row.name || row.handle)}
              <span className="kvt-line__text kvt-line__name">
                {tag}
                {row.name || row.handle}
              </span>
              <span className="kvt-line__value">{plural(row.points, 'pt')}</span>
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
                  <span className="kvt-rank__place" style={{ color: at < 3 ? text : undefined }}>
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
                  <span className="kvt-line__value">{plural(row.points, 'pt')}</span>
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
                    {row.points > 0 && <span style={{ color: text }}> · {plural(row.points, 'pt')}</span>}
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

/**
 * The children go straight into a `ul`, so callers have to pass `li` elements, with their keys.
 */
function PeopleCard({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Card title={title} padded={false}>
      <ul className="kvt-list">{children}</ul>
    </Card>
  );
}

/**
 * `withPosters` does two things: it adds the picture to each row, and it keeps the rows from being
 * links.
 */
type EventListProps = { title: string; events: CommunityPageData['events']; withPosters?: boolean };

function EventList({ title, events, withPosters = false }: EventListProps) {
  // An empty list gives this sentence alone, without the card and its title.
  if (events.length === 0) return <p className="kvt-empty">No events yet.</p>;
  return (
    <Card title={title} padded={false}>
      <ul className={classNames('kvt-list', withPosters && 'kvt-posters')}>
        {events.map((event, at) => {
          // Built once, because the same content goes either into a link or into a plain `div`.
          // Empty parts are dropped before the join, so an event without a location shows its date
          // with no dot after it. A `team_size` of 3 reads "3v3 Teams"; null gives no badge.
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
          // The tournament id may be null or missing, and an empty result means there is nothing
          // to link to. A link takes both a page and a list without posters, so the rows on
          // Overview stay plain even when their event has a page.
          const page = livePage(event.tournament_id);
          return (
            <li key={at}>
              {withPosters && <Picture src={event.poster_url} loading="lazy" />}
              {page && !withPosters ? (
                <a className="kvt-line" href={page} target="_blank" rel="noopener noreferrer">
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
