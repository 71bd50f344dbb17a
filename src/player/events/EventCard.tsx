/*
 * Draws one event of the board as a card: poster, status, date, place, sponsor, the player's
 * sign-up and the links. The public `row` fills most of it, while `item` and `rsvp` bring in the
 * player's side and are handed to PreregPanel. The card is wrapped in `memo`, so the parent causes
 * a new drawing just by changing a prop. ShareButton is a component of its own, so its "Copied ✓"
 * belongs to the one card where it was pressed.
 */
import { memo } from 'react';
import type { EventFeedItem } from '../../backend/events/eventFeed';
import { Button } from '../../kit/controls/Button';
import { useShare } from '../../kit/hooks/useShare';
import { Badge } from '../../kit/layout/Badge';
import { Picture } from '../../kit/layout/Picture';
import { classNames } from '../../kit/style/classNames';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { livePage, signUpPage } from '../../platform/sitePages';
import {
  EVENT_STATUS_LABELS,
  eventStatusTone,
  formatEventDate,
  formatTimeOfDay,
  type PublicEventRow,
} from './eventTexts';
import { PreregPanel } from './PreregPanel';
import type { PreregTime } from './preregState';
import type { Rsvp } from './useRsvp';

/**
 * The `[hidden]` rule at the end has to stay last. On wide screens a card with a poster gets
 * `display: grid` from a selector of equal weight, and the later rule wins, so placed earlier it
 * would leave filtered cards visible. The 260px are the height assumed for a card that has not
 * been drawn yet; after that the browser remembers the real one. In the grid, the 264px column
 * holds the 248px poster and leaves 16px for its left margin.
 */
const SHEET = `
.kvt-event {
  overflow: clip; border: 1px solid var(--line); border-radius: var(--radius-lg); background: var(--surface-card);
  scroll-margin: var(--space-4);
}
/*
 * Hundreds of them: what is out of sight is neither laid out nor painted. Not in Safari, which lets the board jump when a
 * card that comes into sight is higher than was guessed.
 */
@supports (overflow-anchor: auto) { .kvt-event { content-visibility: auto; contain-intrinsic-size: auto 260px; } }
.kvt-event--focused { border-color: var(--accent); box-shadow: 0 0 0 1px var(--accent); }
.kvt-event__poster { display: block; width: 100%; aspect-ratio: 1; object-fit: cover; }
.kvt-event__body { display: flex; flex-direction: column; gap: var(--space-3); padding: var(--space-4); }
.kvt-event__body p { margin: 0; }
.kvt-event__tags { display: flex; flex-wrap: wrap; align-items: center; gap: 6px; }
.kvt-event__when { margin-left: auto; color: var(--text-2); font-size: var(--text-sm); }
.kvt-event h3 { margin: 0; font-family: var(--font-display); font-size: var(--text-xl); font-weight: 700; line-height: 1.25; overflow-wrap: anywhere; }
.kvt-event__org { color: var(--accent-text); font-size: var(--text-sm); font-weight: 600; }
.kvt-event__facts { display: flex; flex-direction: column; gap: 2px; color: var(--text-2); font-size: var(--text-sm); }
.kvt-event__blurb { line-height: 1.5; overflow-wrap: anywhere; }
.kvt-event__sponsor { display: flex; align-items: center; gap: 8px; color: var(--text-quiet); font-size: var(--text-xs); }
.kvt-event__sponsor img { height: 18px; }
/* On a laptop a poster across the card would hide everything else: it stands at the left. */
@media (min-width: 640px) {
  .kvt-event:has(> .kvt-event__poster) { display: grid; grid-template-columns: 264px minmax(0, 1fr); align-items: start; }
  .kvt-event__poster { margin: var(--space-4) 0 var(--space-4) var(--space-4); width: 248px; border-radius: var(--radius-md); }
}
.kvt-event[hidden] { display: none; }
`;

/**
 * Keyed by the status of the event, so a new status needs its text here, or its link would be
 * drawn empty.
 */
const LIVE_TEXTS = { completed: 'View results →', live: 'Watch live →', upcoming: 'Open feed →' };

type EventCardProps = {
  /**
   * `memo` compares props by identity. The parent has to pass the same `row`, `item` and `rsvp`
   * objects while nothing has changed, or the whole board is drawn again.
   */
  row: PublicEventRow;
  /** The player's own side of it; null while that is not known. */
  item: EventFeedItem | null;
  /** Not shown: its change draws the card again, whose sign-up opens and closes by the clock. */
  time: PreregTime | null;
  /** Filtered out: a team that is being put together in it stays. */
  isHidden: boolean;
  isFocused?: boolean;
  /**
   * PreregPanel needs this and `item`. While either is null, the card shows the public facts
   * alone.
   */
  rsvp: Rsvp | null;
};

/** An event on the board: what, when, where, and the player's place in it. */
export const EventCard = memo(function EventCard({ row, item, isHidden, isFocused = false, rsvp }: EventCardProps) {
  injectStyleOnce('kvt-event-style', SHEET);
  // Missing times drop out before they are joined. With both, the line reads "Call time … · starts
  // …"; with neither, the list is empty and the clock is left out.
  const times = [
    row.call_time_display && `Call time ${formatTimeOfDay(row.call_time_display)}`,
    row.start_time_display && `starts ${formatTimeOfDay(row.start_time_display)}`,
  ].filter(Boolean);
  // A completed event loses its sign-up panel and its share button but keeps the link to its page,
  // which then reads "View results →".
  const isOver = row.status === 'completed';
  const watchPage = livePage(row.tournament_id);
  // The empty string counts as no page. Once the event is over there is nothing left to sign up
  // for, so there is no link to share either.
  const signUp = isOver ? '' : signUpPage(row);
  // A hidden card stays mounted, so what is under way inside it is kept while a filter is on.
  // PreregPanel itself is taken out, along with its state, as soon as the event is completed.
  return (
    <article
      id={`ev-${row.id}`}
      className={classNames('kvt-event', isFocused && 'kvt-event--focused')}
      hidden={isHidden}
    >
      <Picture className="kvt-event__poster" src={row.poster_url} loading="lazy" />
      <div className="kvt-event__body">
        <div className="kvt-event__tags">
          <Badge tone={eventStatusTone(row.status)} solid={row.status === 'live'} dot={row.status === 'live'}>
            {EVENT_STATUS_LABELS[row.status]}
          </Badge>
          {row.downpayment_required && <Badge tone="accent">Grand</Badge>}
          {row.team_size && (
            <Badge>
              {row.team_size}v{row.team_size} Teams
            </Badge>
          )}
          <span className="kvt-event__when">{formatEventDate(row.event_date)}</span>
        </div>
        <div>
          <h3>{row.title}</h3>
          <span className="kvt-event__org">{row.org_name || 'Community'}</span>
        </div>
        {(row.location || times.length > 0) && (
          <div className="kvt-event__facts">
            {row.location && <span>📍 {row.location}</span>}
            {times.length > 0 && <span>🕐 {times.join(' · ')}</span>}
          </div>
        )}
        {row.blurb && <p className="kvt-event__blurb">{row.blurb}</p>}
        {row.sponsor_name && (
          <div className="kvt-event__sponsor">
            Sponsor:
            <Picture
              src={row.sponsor_logo_url}
              alt={row.sponsor_name}
              loading="lazy"
              fallback={<strong>{row.sponsor_name}</strong>}
            />
          </div>
        )}
        {!isOver && item && rsvp && (
          <>
            {item.goingCount > 0 && <span className="kvt-event__facts">{item.goingCount} going</span>}
            <PreregPanel item={item} rsvp={rsvp} />
          </>
        )}
        {(watchPage || signUp) && (
          <div className="bx-row">
            {watchPage && (
              <a className="bx-btn bx-btn--ghost" href={watchPage} target="_blank" rel="noopener noreferrer">
                {LIVE_TEXTS[row.status]}
              </a>
            )}
            {signUp && <ShareButton title={row.title} url={signUp} />}
          </div>
        )}
      </div>
    </article>
  );
});

/**
 * Used just where there is a sign-up page, so `url` is not empty here.
 */
function ShareButton({ title, url }: { title: string; url: string }) {
  const { isCopied, share } = useShare();
  // What is shared: the title, a sentence with the event's name, and the address of the sign-up
  // page rather than that of the live page.
  const page = { title, text: `${title} — pre-register on Korvanta`, url };
  return (
    <Button
      variant="ghost"
      aria-label="Share this event so people can pre-register"
      onClick={() => void share(page, 'Copy the event link:')}
    >
      {isCopied ? 'Copied ✓' : '⧉ Share'}
    </Button>
  );
}
