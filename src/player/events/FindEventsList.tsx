/*
 * Lists the events that are not completed, each with a quick way to join, leave or set the number
 * of decks. The list reads the feed once and shares one rsvp among its rows, so an answer under
 * way to one event disables the answering buttons of all. A row derives its note and buttons from
 * the feed item and keeps only the deck count picked by hand. Team sign-ups and entries that need
 * a payment screenshot are handed to the board through onOpenBoard.
 */
import { useState } from 'react';
import {
  canPreregister,
  isGoing,
  isPreregOpen,
  listPlayerEventFeed,
  nowTeamEventNote,
  TAKEN_OFF_TEXT,
  teamEventNote,
  wasTakenOff,
  type EventFeedItem,
} from '../../backend/events/eventFeed';
import { COMMUNITY_HUB_URL } from '../../config';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { Badge } from '../../kit/layout/Badge';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { errorTextStyle, hintTextStyle } from '../../kit/style/styleTokens';
import { livePage } from '../../platform/sitePages';
import { eventLine } from './eventTexts';
import { useRsvp, type Rsvp } from './useRsvp';

type FindEventsListProps = {
  /** Opens an event on the board, where its payment screenshot can be sent. */
  onOpenBoard: (eventId: string) => void;
};

/** The next events with one tap to say "I'm going"; the desk enters the player with the standing loadout. */
export function FindEventsList({ onOpenBoard }: FindEventsListProps) {
  const feed = useRead(listPlayerEventFeed);
  const rsvp = useRsvp(feed);
  // Stays undefined until the feed is read, which keeps "loading" apart from "no events".
  const events = feed.data?.filter(({ status }) => status !== 'completed');
  return (
    <Card
      title="Find events"
      action={
        COMMUNITY_HUB_URL && (
          <a
            className="bx-btn bx-btn--ghost bx-btn--sm"
            href={COMMUNITY_HUB_URL}
            target="_blank"
            rel="noopener noreferrer"
          >
            Community board ↗
          </a>
        )
      }
    >
      <div className="bx-stack">
        <ReadTrouble read={feed} />
        {!events && feed.isReading && <p style={hintTextStyle}>Loading events…</p>}
        {events?.length === 0 && (
          <p style={hintTextStyle}>No upcoming events yet — when organizers post events, they'll show here to join.</p>
        )}
        {events?.map((item) => (
          <EventRow key={item.id} item={item} rsvp={rsvp} onOpenBoard={() => onOpenBoard(item.id)} />
        ))}
      </div>
    </Card>
  );
}

/** Teams sign up on the board. */
const hasTeamSignUp = ({ teamSize, teamPreregOpen }: EventFeedItem) =>
  Boolean(teamSize) && typeof teamPreregOpen === 'boolean';

/**
 * The first matching rule wins, so the order matters: being taken off outranks everything, and a
 * check-in outranks the team and closing notes. Null means the buttons say enough.
 */
function noteFor(item: EventFeedItem): string | null {
  const going = isGoing(item);
  if (wasTakenOff(item)) return TAKEN_OFF_TEXT;
  if (going && item.myCheckedInAt) return 'Checked in ✓ — leaving? Tell the desk';
  // The row's team button already tells how to get in, so a note would only repeat it.
  if (hasTeamSignUp(item)) return null;
  // A team event without a sign-up on the board: the text depends on whether the player already
  // had a place.
  if (item.teamSize) return going ? nowTeamEventNote(item.teamSize) : teamEventNote(item.teamSize);
  // Someone already going needs no word about the closing, as their place stands.
  if (!isPreregOpen(item)) return going ? null : 'Pre-registration is closed — register at the desk';
  return item.status === 'live' ? 'Event is running — check in at the desk before Swiss starts' : null;
}

function EventRow({ item, rsvp, onOpenBoard }: { item: EventFeedItem; rsvp: Rsvp; onOpenBoard: () => void }) {
  // Null until a count is pressed. Till then the row follows the count in the feed, so a later
  // read can still change it.
  const [chosen, setChosen] = useState<number | null>(null);
  const going = isGoing(item);
  const count = chosen ?? item.myDecks;
  const isBusy = rsvp.busy === item.id;
  const note = noteFor(item);
  const page = livePage(item.tournamentId);
  // Leaving does not depend on the sign-up still being open, only on not being checked in.
  const canLeave = going && !item.myCheckedInAt;
  // Team events are left out even while sign-up is open, since this button enters a single player.
  const canJoin = !going && !wasTakenOff(item) && !item.teamSize && isPreregOpen(item);

  // One button both joins and leaves, depending on whether the player is going at the moment of
  // the press. Leaving asks first, joining does not.
  function press() {
    if (!going) {
      // Only the board takes a payment screenshot.
      if (item.downpaymentRequired && item.receiptRequired) return onOpenBoard();
      // No deck ids and no receipt are sent, just the count, which leaves the choice of decks to
      // the standing loadout.
      return void rsvp.confirm(item, [], null, count);
    }
    if (window.confirm(`Cancel your pre-registration for ${item.title}?`)) void rsvp.cancel(item);
  }

  return (
    <div className="bx-stack bx-stack--tight">
      <div className="bx-row">
        <strong>{item.title}</strong>
        {item.status === 'live' && (
          <Badge tone="live" solid dot pulse>
            Live
          </Badge>
        )}
        {item.teamSize && (
          <Badge>
            {item.teamSize}v{item.teamSize} Teams
          </Badge>
        )}
        {item.goingCount > 0 && <Badge tone="accent">{item.goingCount} going</Badge>}
      </div>
      <p style={hintTextStyle}>{eventLine(item)}</p>
      {note && <p style={hintTextStyle}>{note}</p>}
      <div className="bx-row">
        {page && (
          <a className="bx-btn bx-btn--ghost bx-btn--sm" href={page} target="_blank" rel="noopener noreferrer">
            {item.status === 'live' ? 'Watch →' : 'View →'}
          </a>
        )}
        {(canJoin || (canLeave && canPreregister(item))) &&
          [1, 2].map((decks) => (
            <Button
              key={decks}
              size="sm"
              title="Decks you'll bring"
              variant={decks === count ? 'secondary' : 'ghost'}
              aria-pressed={decks === count}
              disabled={rsvp.busy !== null}
              onClick={() => {
                // Before joining, a press only remembers the count for the main button to send.
                // Once going, it is sent at once: with two declared decks, pressing 1 sends the
                // first id, and with one declared, pressing 2 sends that id and the count 2.
                setChosen(decks);
                // The decks that were declared stay declared.
                if (going) void rsvp.confirm(item, item.myDeckIds.slice(0, decks), null, decks);
              }}
            >
              {decks === 1 ? '1 deck' : '2'}
            </Button>
          ))}
        {hasTeamSignUp(item) && (
          <Button size="sm" variant="secondary" onClick={onOpenBoard}>
            {item.myTeam?.registered ? `✓ ${item.myTeam.team?.name ?? 'Your team'} →` : 'Sign up with your team →'}
          </Button>
        )}
        {(canJoin || canLeave) && (
          <Button size="sm" variant={going ? 'ghost' : 'primary'} disabled={rsvp.busy !== null} onClick={press}>
            {isBusy ? '…' : going ? `Going ✓ · ${item.myDecks} deck${item.myDecks === 1 ? '' : 's'}` : "I'm going"}
          </Button>
        )}
      </div>
      {rsvp.refusal?.of === item.id && <p style={errorTextStyle}>{rsvp.refusal.text}</p>}
    </div>
  );
}
