/*
 * Builds the home tab from two reads that the parent owns, the player's account and the event
 * feed. The feed is split by status into running and upcoming events, and both lists are drawn
 * with the same card. The account decides what a card's pre-registration panel can do, or whether
 * there is one at all. Moving to another screen is left to the callbacks in the props.
 */
import { currentUserId } from '../../backend/client/backendClient';
import { isGoing, isPreregOpen, wasTakenOff, type EventFeedItem } from '../../backend/events/eventFeed';
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import { hasJudgeSession } from '../../judge/channel/judgeSession';
import { Button } from '../../kit/controls/Button';
import type { Read } from '../../kit/hooks/useRead';
import { Badge } from '../../kit/layout/Badge';
import { Picture } from '../../kit/layout/Picture';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { livePage } from '../../platform/sitePages';
import { compareTexts } from '../../shared/compareTexts';
import { LoadoutCard } from '../builds/LoadoutCard';
import { eventLine } from '../events/eventTexts';
import { PreregPanel } from '../events/PreregPanel';
import { useRsvp, type Rsvp } from '../events/useRsvp';
import { RecentChampions } from '../rankings/RecentChampions';
import { PlayerCommunitySearch } from '../search/PlayerCommunitySearch';
import { useReadWhenShown } from './useReadWhenShown';

/**
 * The zero min-width lets the middle column of a card shrink, so that a long title wraps and
 * doesn't push the tags out. Tiles share a row as long as each gets 96px, and wrap below that.
 */
const SHEET = `
.kvt-join { display: flex; flex-direction: column; gap: var(--space-3); padding: var(--space-4); border: 1px solid var(--line); border-radius: var(--radius-lg); background: var(--surface-card); }
.kvt-join--mine { border-color: rgb(47 191 113 / 40%); }
.kvt-join--live { border-color: rgb(255 59 59 / 45%); }
.kvt-join__head { display: flex; align-items: center; gap: var(--space-3); color: inherit; text-decoration: none; }
.kvt-join__head img { width: 44px; height: 44px; flex: none; border-radius: var(--radius-md); object-fit: cover; }
.kvt-join__head > div { flex: 1; min-width: 0; }
.kvt-join__tags { display: grid; justify-items: end; gap: 4px; }
.kvt-join h3 { margin: 0; font-size: var(--text-md); font-weight: 700; line-height: 1.35; overflow-wrap: anywhere; }
.kvt-join__line { margin: 0; color: var(--text-2); font-size: var(--text-sm); line-height: 1.45; }
.kvt-tiles { display: grid; grid-template-columns: repeat(auto-fit, minmax(96px, 1fr)); gap: var(--space-3); }
.kvt-tile {
  display: flex; flex-direction: column; align-items: center; justify-content: center; gap: 6px; min-height: 84px; padding: 10px; cursor: pointer;
  border: 1px solid var(--line); border-radius: var(--radius-lg); background: var(--surface-card); color: var(--text-1);
  font-size: var(--text-sm); font-weight: 600;
}
.kvt-tile span { font-size: 24px; line-height: 1.2; }
@media (hover: hover) { .kvt-tile:hover { border-color: var(--accent-line); } }
`;

/**
 * Limits the upcoming events only. With five of them four are drawn and "See all" appears; with
 * exactly four there is no such button.
 */
const MOST_EVENTS = 4;

/**
 * An event without a date gets a day in the far future, so that it sorts behind the dated ones.
 */
const dateOf = ({ eventDate }: EventFeedItem) => eventDate ?? '9999-12-31';
/** Those that the player has to do with come first. */
const isMine = (item: EventFeedItem) => isGoing(item) || wasTakenOff(item);

type HomeTabProps = {
  account: Read<PlayerAccount | null>;
  feed: Read<EventFeedItem[]>;
  /**
   * Serves the tile, "See all", the link in the signed-out text, and a confirmation by someone
   * without a profile.
   */
  onFindEvents: () => void;
  onHostEvent: () => void;
  onJudge: () => void;
  onResumeJudging: () => void;
  onOpenPlayer: (handle: string) => void;
  onOpenCommunity: (slug: string) => void;
  onManageBuilds: () => void;
};

/** What a player does next: watch what runs, get in, find people. */
export function HomeTab(props: HomeTabProps) {
  injectStyleOnce('kvt-home-style', SHEET);
  const { account, feed, onFindEvents, onOpenPlayer, onOpenCommunity } = props;
  const rsvp = useRsvp(feed);
  useReadWhenShown(feed);
  // Empty until the feed is read, which leaves out the whole section. Running events keep the
  // feed's order and are all shown.
  const live = feed.data?.filter(({ status }) => status === 'live') ?? [];
  // The filter makes a new array, so the sort doesn't reorder the feed that others may hold. Dates
  // count only between two events of the same kind: one in June that the player is going to comes
  // before one in May that they have nothing to do with, as 1 - 0 already decides it.
  const next = (feed.data ?? [])
    .filter(({ status }) => status === 'upcoming')
    .sort((a, b) => Number(isMine(b)) - Number(isMine(a)) || compareTexts(dateOf(a), dateOf(b)));
  // The events board tells whoever has no profile yet how to get one.
  const sendToBoard = () => {
    // Stands in for the confirm of useRsvp, so it has to return a promise. It resolves to false,
    // since nothing was confirmed.
    onFindEvents();
    return Promise.resolve(false);
  };
  // Three cases: with an account the real RSVP actions, with null the same ones except that
  // confirming leads to the board, and while the account is undefined no panel, because it isn't
  // known yet which of the two applies.
  const own = account.data ? rsvp : account.data === null ? { ...rsvp, confirm: sendToBoard } : null;

  // "Loading…" needs a feed without data, so a repeated read leaves the list in place. The empty
  // text needs data, so a failed first read isn't taken for a lack of events. A running event gets
  // its panel only while pre-registration is open.
  return (
    <>
      {hasJudgeSession() && (
        <Button block onClick={props.onResumeJudging}>
          🎬 Resume judging →
        </Button>
      )}
      <PlayerCommunitySearch onPickPlayer={onOpenPlayer} onPickCommunity={onOpenCommunity} />
      <LoadoutCard account={account.data ?? null} onManageBuilds={props.onManageBuilds} />
      <ReadTrouble read={feed} />
      {live.length > 0 && (
        <section className="kvt-section">
          <div className="kvt-section__head">
            <h2>Live now</h2>
            <Badge tone="live" solid dot>
              {live.length}
            </Badge>
          </div>
          {live.map((item) => (
            <EventToJoin key={item.id} item={item} rsvp={isPreregOpen(item) ? own : null} />
          ))}
        </section>
      )}
      <section className="kvt-section">
        <div className="kvt-section__head">
          <h2>Events to join</h2>
          {next.length > MOST_EVENTS && (
            <button type="button" className="kvt-more" onClick={onFindEvents}>
              See all →
            </button>
          )}
        </div>
        {!feed.data && feed.isReading && <p className="kvt-empty">Loading…</p>}
        {feed.data && next.length === 0 && (
          <p className="kvt-empty">
            {currentUserId() ? (
              <>
                No upcoming events near you yet — when organizers post one, tap <strong>Pre-register</strong> here to
                RSVP.
              </>
            ) : (
              <>
                What's coming up is on the{' '}
                <button type="button" className="kvt-textlink" onClick={onFindEvents}>
                  events board
                </button>
                . Sign in to pre-register.
              </>
            )}
          </p>
        )}
        {next.slice(0, MOST_EVENTS).map((item) => (
          <EventToJoin key={item.id} item={item} rsvp={own} />
        ))}
      </section>
      <RecentChampions onOpenPlayer={onOpenPlayer} />
      <div className="kvt-tiles">
        <QuickTile icon="📅" label="Find events" onClick={onFindEvents} />
        <QuickTile icon="🎬" label="Judge a match" onClick={props.onJudge} />
        <QuickTile icon="🏆" label="Host event" onClick={props.onHostEvent} />
      </div>
    </>
  );
}

function EventToJoin({ item, rsvp }: { item: EventFeedItem; rsvp: Rsvp | null }) {
  // Empty without a tournament id or a live site. The head is then a plain block instead of a
  // link, and a running event shows its tags instead of "Watch".
  const page = livePage(item.tournamentId);
  // Running wins over going, so a card has one coloured border at most. The leading space
  // separates the class from the one it is appended to.
  const tone = item.status === 'live' ? ' kvt-join--live' : isGoing(item) ? ' kvt-join--mine' : '';
  const content = (
    <>
      <Picture src={item.posterUrl} loading="lazy" />
      <div>
        <h3>{item.title}</h3>
        <p className="kvt-join__line">{eventLine(item)}</p>
      </div>
      {item.status === 'live' && page ? (
        <Badge tone="live">Watch →</Badge>
      ) : (
        <span className="kvt-join__tags">
          {item.goingCount > 0 && <Badge tone="accent">{item.goingCount} going</Badge>}
          {item.teamSize && (
            <Badge>
              {item.teamSize}v{item.teamSize} Teams
            </Badge>
          )}
        </span>
      )}
    </>
  );
  // The panel stays outside the link, so that a press on its controls doesn't open the event's
  // page as well.
  return (
    <article className={`kvt-join${tone}`}>
      {page ? (
        <a className="kvt-join__head" href={page} target="_blank" rel="noopener noreferrer">
          {content}
        </a>
      ) : (
        <div className="kvt-join__head">{content}</div>
      )}
      {rsvp && <PreregPanel item={item} rsvp={rsvp} />}
    </article>
  );
}

/**
 * The emoji is hidden from screen readers, which leaves the label as the button's name.
 */
export function QuickTile({ icon, label, onClick }: { icon: string; label: string; onClick: () => void }) {
  return (
    <button type="button" className="kvt-tile" onClick={onClick}>
      <span aria-hidden>{icon}</span>
      {label}
    </button>
  );
}
