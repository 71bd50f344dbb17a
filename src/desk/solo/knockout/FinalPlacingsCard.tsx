/*
 * Lists the places of the knockout so far and lets this device hide them. A choice made on the
 * device wins over the default, which hides the list until the event is crowned. The engine gives
 * three views of the same event: who stands where, which places are fixed and which are still
 * open. The card joins them by place number and hands each row its flags, from which the row picks
 * its medal, name and note.
 */
import { useState, type CSSProperties } from 'react';
import type { FinalPlace } from '../../../engine/bracket/finalPlaces';
import { fixedPlacings } from '../../../engine/bracket/fixedPlacings';
import { openPlaces } from '../../../engine/bracket/openPlaces';
import { placesSoFar } from '../../../engine/bracket/placesSoFar';
import type { EventState } from '../../../engine/model/event';
import { findEntry } from '../../../engine/model/findInEvent';
import { eventShape } from '../../../engine/pairing/eventShape';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { hintTextStyle, placeTextColor } from '../../../kit/style/styleTokens';
import { deviceTexts } from '../../../platform/pageStorage';
import { ordinal } from '../../../shared/ordinal';

/** "0" while this device shows the placings of every event, "1" while it hides them. */
const HIDDEN_KEY = 'kvt_placings_hidden';
/**
 * Read at place - 1, so places after the third find nothing here and show their ordinal.
 */
const MEDALS = ['🥇', '🥈', '🥉'];

const rowStyle: CSSProperties = {
  display: 'flex',
  alignItems: 'center',
  gap: 'var(--space-3)',
  minHeight: 40,
  padding: '4px var(--space-3)',
  borderRadius: 'var(--radius-sm)',
};

/** One line, so that the bracket stays in sight. */
const hiddenStyle: CSSProperties = {
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 'var(--space-1) var(--space-4)',
  padding: 'var(--space-2) var(--pad-card)',
};

/** Nobody has to ask for the places of a crowned event: until then they would give away an order that still changes. */
export function FinalPlacingsCard({ tournament, isCrowned }: { tournament: EventState; isCrowned: boolean }) {
  // Read from storage once, when the card mounts. A value other than "0" or "1", as on a device
  // where nobody has pressed yet, means that no choice was made.
  const [choice, setChoice] = useState(() => deviceTexts.get(HIDDEN_KEY));
  // Without a choice the list is hidden while the event runs and appears by itself once it is
  // crowned. After "0" it shows even in a running event, and after "1" it stays hidden even in a
  // crowned one.
  const isHidden = choice === '1' || (choice !== '0' && !isCrowned);
  const [showsAll, setShowsAll] = useState(false);
  const places = placesSoFar(tournament);
  // With no places there is no card at all. This return has to stay below the hooks, because React
  // needs the same hooks on each render.
  if (places.length === 0) return null;

  const flipHidden = () => {
    // Flips what is seen now, not what is stored: with no choice in a running event the list is
    // hidden, so the first press stores "0". From then on the default no longer applies on this
    // device.
    const next = isHidden ? '0' : '1';
    setChoice(next);
    deviceTexts.set(HIDDEN_KEY, next);
  };
  if (isHidden) {
    return (
      <Card padded={false}>
        <div style={hiddenStyle}>
          <h3 className="bx-card__title">Final placings</h3>
          <span style={{ ...hintTextStyle, flex: '1 1 200px' }}>
            {isCrowned
              ? 'Hidden on this device.'
              : 'Hidden while the event is running — the order is still provisional.'}
          </span>
          <Button reads variant="ghost" size="sm" style={{ marginRight: -13 }} onClick={flipHidden}>
            Show
          </Button>
        </div>
      </Card>
    );
  }

  // At least three places count as prizes, so the medal rows are never cut or dimmed: 1 or a
  // missing value gives 3, while 8 stays 8.
  const prizePlaces = Math.max(tournament.config.placements ?? 3, 3);
  // Filters by place number, so with four prize places it keeps places 1 to 4 however many rows
  // the full list has.
  const listed = showsAll ? places : places.filter(({ place }) => place <= prizePlaces);
  // Only the place numbers are kept, since the rows ask whether a place is settled and not whether
  // a player is.
  const decided = new Set(fixedPlacings(tournament).values());
  const open = openPlaces(tournament);
  // Picks the wording for undecided places: by the round a player went out in when the event opens
  // with the bracket, otherwise by Swiss order.
  const straight = eventShape(tournament).first === 'bracket';
  const isListedWhole = listed.length === places.length;
  return (
    <Card
      title={isListedWhole ? 'Final placings' : `Final placings · top ${listed.length}`}
      action={
        <span style={{ display: 'flex', flexWrap: 'wrap', justifyContent: 'flex-end' }}>
          {places.length > prizePlaces && (
            <Button reads variant="ghost" size="sm" onClick={() => setShowsAll(!showsAll)}>
              {showsAll ? 'Show prizes only' : `Show all ${places.length}`}
            </Button>
          )}
          <Button reads variant="ghost" size="sm" onClick={flipHidden}>
            Hide
          </Button>
        </span>
      }
    >
      <ol style={{ display: 'grid', gap: 2, margin: 0, padding: 0, listStyle: 'none' }}>
        {listed.map((place) => (
          <PlaceRow
            key={place.playerId}
            {...place}
            name={findEntry(tournament, place.playerId)?.displayName ?? place.playerId}
            isPrize={place.place <= prizePlaces}
            isDecided={decided.has(place.place)}
            isOpen={open.has(place.place)}
            otherwise={straight ? 'by round out' : 'by Swiss'}
          />
        ))}
      </ol>
      {listed.some(({ place }) => !decided.has(place)) && (
        <p style={{ ...hintTextStyle, marginTop: 'var(--space-3)' }}>
          {straight
            ? '“Decided” places are settled by a match; the rest rank by the round they went out in (ties by seed).'
            : '“Decided” places are settled by a match; the rest hold their current Swiss order and update as the placement playoffs finish.'}
        </p>
      )}
    </Card>
  );
}

type PlaceRowProps = FinalPlace & {
  name: string;
  isPrize: boolean;
  /**
   * Asked before isOpen when the row picks its note, so a settled place reads "Decided".
   */
  isDecided: boolean;
  /** A match is still to decide who stands here. */
  isOpen: boolean;
  /** What orders the places that no match settles. */
  otherwise: string;
};

function PlaceRow({ place, name, isPrize, isDecided, isOpen, otherwise }: PlaceRowProps) {
  // An open place gets no medal, and its name is held back below, because the player listed there
  // may still change. While the final is to be played, place 1 shows its ordinal and "playing
  // out…".
  const medal = isOpen ? undefined : MEDALS[place - 1];
  // The medal's colour comes first, then the accent for a prize place without a medal, such as
  // place 4 of 8, then the quiet colour for the rest.
  const color = medal ? placeTextColor(place) : isPrize ? 'var(--accent-text)' : 'var(--text-quiet)';
  return (
    <li style={{ ...rowStyle, background: medal && 'var(--accent-soft)', opacity: isPrize ? 1 : 0.72 }}>
      <span
        style={{ flex: 'none', minWidth: 44, color, fontSize: medal ? 'var(--text-xl)' : undefined, fontWeight: 700 }}
      >
        {medal ?? ordinal(place)}
      </span>
      <span style={{ flex: 1, minWidth: 0, fontWeight: 600, overflowWrap: 'anywhere' }}>{!isOpen && name}</span>
      {isDecided ? (
        <Badge tone="win">Decided</Badge>
      ) : (
        <span style={{ color: 'var(--text-quiet)', fontSize: 'var(--text-xs)' }}>
          {isOpen ? 'playing out…' : otherwise}
        </span>
      )}
    </li>
  );
}
