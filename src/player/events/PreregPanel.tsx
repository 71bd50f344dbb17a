/*
 * Shows a player's place at one event and lets them join, change decks or cancel. The item says
 * where the player stands, while the local mode says which form they opened; a form appears only
 * while both allow it. The views are tried in order: deck chooser, cancel question, confirmation,
 * standing entry, team panel, and last the refusal or the join button. Answers go out through the
 * shared rsvp, whose busy id and refusal are matched with this item, and the new standing arrives
 * with a later item.
 */
import { useState } from 'react';
import {
  canPreregister,
  isPreregOpen,
  nowTeamEventNote,
  TAKEN_OFF_TEXT,
  teamEventNote,
  type EventFeedItem,
} from '../../backend/events/eventFeed';
import { Button } from '../../kit/controls/Button';
import { Badge } from '../../kit/layout/Badge';
import { CHECK_IN_NOTICE } from '../../kit/layout/PreregBox';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { formatDateTime } from '../../shared/dates';
import { OpenedTitle } from '../app/OpenedTitle';
import { TeamPreregPanel } from '../teams/TeamPreregPanel';
import { DeckChooser, type ChosenDecks } from './DeckChooser';
import { BroughtDecks, DeckLines } from './EventDecks';
import { preregState, type PreregState } from './preregState';
import { ReceiptRow } from './ReceiptRow';
import type { Rsvp } from './useRsvp';

/**
 * The class names are shared with the deck lines in EventDecks, which bring no styles of their
 * own.
 */
const SHEET = `
.kvt-prereg { display: flex; flex-direction: column; gap: var(--space-3); }
.kvt-prereg p { margin: 0; }
.kvt-prereg__note { color: var(--text-2); font-size: var(--text-sm); line-height: 1.45; }
.kvt-prereg__error { color: var(--loss-300); font-size: var(--text-sm); font-weight: 600; line-height: 1.45; }
.kvt-prereg__in {
  display: flex; flex-direction: column; gap: var(--space-3); padding: var(--space-3) var(--space-3) var(--space-3) var(--space-4);
  border-radius: var(--radius-lg); background: var(--win-soft);
}
.kvt-prereg__in > .bx-btn, .kvt-prereg__in > .bx-badge { align-self: flex-start; }
.kvt-prereg__in > div:first-child > .bx-btn { margin-right: -4px; }
.kvt-prereg__in > div:first-child { display: flex; align-items: center; justify-content: space-between; gap: var(--space-2); min-height: 32px; }
.kvt-prereg__in strong { color: var(--win); font-size: var(--text-md); }
.kvt-prereg__box {
  display: flex; flex-direction: column; gap: var(--space-3); padding: var(--space-4); border: 1px solid var(--accent-line);
  border-radius: var(--radius-lg); background: var(--surface-raised);
}
.kvt-prereg__box h4 { margin: 0; font-size: var(--text-md); font-weight: 700; line-height: 1.35; }
.kvt-decks { display: flex; flex-direction: column; gap: 6px; margin: 0; padding: 0; list-style: none; }
.kvt-decks li { display: flex; flex-wrap: wrap; align-items: center; gap: 6px 10px; font-weight: 600; }
`;

/** What stands in place of the button. */
const REFUSALS: Partial<Record<PreregState, (item: EventFeedItem) => string>> = {
  // A state without an entry here gets the join button instead of a text. The opening time is read
  // without a check, so notYetOpen must come with a date.
  takenOff: () => TAKEN_OFF_TEXT,
  teams: ({ teamSize }) => teamEventNote(teamSize ?? undefined),
  finished: () => 'This event has finished',
  closed: () => 'Pre-registration is closed — register at the desk',
  notYetOpen: ({ preregOpensAt }) => `Pre-registration opens ${formatDateTime(preregOpensAt!)}`,
  closedByTime: () => 'Pre-registration closed — register at the desk',
};

/** A player's place at one event: get in with the right decks, change them, or leave. */
export function PreregPanel({ item, rsvp }: { item: EventFeedItem; rsvp: Rsvp }) {
  injectStyleOnce('kvt-prereg-style', SHEET);
  const [mode, setMode] = useState<'idle' | 'join' | 'change' | 'cancel'>('idle');
  // The choice just sent, kept for the confirmation until Done is pressed. It is not read back
  // from the item.
  const [entered, setEntered] = useState<ChosenDecks | null>(null);
  // Set by both ways of changing decks, the chooser and the loadout button, and cleared when
  // another form opens.
  const [hasNewDecks, setNewDecks] = useState(false);
  const state = preregState(item);
  // Busy means that this very event is being answered, and it alone turns the cancel button's
  // label into dots.
  const isBusy = rsvp.busy === item.id;
  /** One answer at a time, also to another event. */
  const canSend = rsvp.busy === null;
  // False when the last refusal was about another event, so that text never shows up here.
  const error = rsvp.refusal?.of === item.id && (
    <p role="alert" className="kvt-prereg__error">
      {rsvp.refusal.text}
    </p>
  );
  const isIn = state === 'going';
  // Only null means not checked in; the item has to carry the field.
  const isCheckedIn = item.myCheckedInAt !== null;
  const isLive = item.status === 'live' && isPreregOpen(item);
  // An undefined teamPreregOpen means no team panel, whereas false still shows one. Completed
  // events have none.
  const teamPanel = item.teamPreregOpen !== undefined && item.status !== 'completed' && <TeamPreregPanel item={item} />;

  // It could only be read later that the sign-up had gone through.
  if (mode === 'join' && isIn && !isBusy) setMode('idle');

  // What happened at the desk meanwhile is the news.
  const mayChange = isIn && !isCheckedIn;

  const open = (next: typeof mode) => {
    setNewDecks(false);
    setMode(next);
  };

  // While joining, the chooser also stays up during sending, even if the item already says going,
  // so it is not torn down before its answer arrives. Otherwise it needs an open sign-up, and goes
  // away if that closes in the meantime.
  if (mode === 'join' ? isBusy || state === 'open' : mode === 'change' && mayChange) {
    return (
      <div className="kvt-prereg">
        <DeckChooser
          item={item}
          isEdit={mode === 'change'}
          isBusy={isBusy}
          canSend={canSend}
          error={error}
          onClose={() => setMode('idle')}
          onConfirm={async (chosen) => {
            // The parts go out as the chosen deck ids and the key of the receipt. Nothing below
            // runs before the answer is in.
            const isDone = await rsvp.confirm(
              item,
              chosen.decks.map(({ id }) => id),
              chosen.receiptKey,
            );
            // On a refusal the mode stays, so the chooser keeps its place and shows the error.
            if (!isDone) return false;
            setMode('idle');
            // Here mode is still the value from the render that made this handler, not the idle
            // just set. A change earns a badge on the entry, a first entry the full confirmation.
            if (mode === 'change') setNewDecks(true);
            else setEntered(chosen);
            return true;
          }}
        />
      </div>
    );
  }

  // Asked in the panel itself. A refused cancellation leaves the question standing with its error,
  // and only a successful one returns to idle.
  if (mode === 'cancel' && mayChange) {
    return (
      <div className="kvt-prereg">
        <div className="kvt-prereg__box">
          <OpenedTitle>Cancel your pre-registration for {item.title}?</OpenedTitle>
          <p className="kvt-prereg__note">
            {isPreregOpen(item)
              ? 'The organizer will stop expecting you. You can pre-register again while places last.'
              : 'The organizer will stop expecting you. Pre-registration is closed, so getting back in means registering at the desk.'}
          </p>
          {error}
          <div className="bx-row">
            <Button disabled={isBusy} onClick={() => setMode('idle')}>
              Keep my place
            </Button>
            <Button
              variant="ghost"
              disabled={!canSend}
              onClick={() => void rsvp.cancel(item).then((done) => done && setMode('idle'))}
            >
              {isBusy ? '…' : 'Yes, cancel'}
            </Button>
          </div>
        </div>
      </div>
    );
  }

  // Having sent a choice is not enough: the confirmation waits until the item says the player is
  // in, and gives way to the plain entry if the desk checks them in first.
  if (mayChange && entered) {
    return (
      <div className="kvt-prereg">
        <div className="kvt-prereg__box">
          <OpenedTitle>🎉 You're pre-registered!</OpenedTitle>
          <p>{item.title}</p>
          {entered.decks.length > 0 ? (
            <DeckLines decks={entered.decks} />
          ) : (
            <p className="kvt-prereg__note">The desk will enter you with your standing loadout.</p>
          )}
          {isLive && <p className="kvt-prereg__note">{CHECK_IN_NOTICE}</p>}
          {item.downpaymentRequired && (
            <Badge tone={item.myReceiptAt ? 'win' : 'accent'} style={{ alignSelf: 'flex-start' }}>
              {item.myReceiptAt ? 'Receipt attached ✓' : 'No receipt attached yet'}
            </Badge>
          )}
          {error}
          <Button onClick={() => setEntered(null)}>Done</Button>
        </div>
      </div>
    );
  }

  // Covers both the open entry and the checked-in one. Buttons to leave or change appear only
  // before check-in, and changing also needs canPreregister; otherwise a note points to the desk.
  if (isIn) {
    return (
      <div className="kvt-prereg">
        <div className="kvt-prereg__in">
          <div>
            <strong>{isCheckedIn ? '✓ Checked in' : '✓ Pre-registered'}</strong>
            {!isCheckedIn && (
              <Button size="sm" variant="ghost" disabled={isBusy} onClick={() => open('cancel')}>
                Cancel
              </Button>
            )}
          </div>
          {hasNewDecks && <Badge tone="win">Decks updated ✓</Badge>}
          {item.teamSize && <p className="kvt-prereg__note">{nowTeamEventNote(item.teamSize)}</p>}
          <BroughtDecks item={item} rsvp={rsvp} onUpdated={() => setNewDecks(true)} />
          {item.downpaymentRequired && <ReceiptRow item={item} />}
          {isCheckedIn ? (
            <p className="kvt-prereg__note">🔒 Checked in — decks locked. Leaving? Tell the desk.</p>
          ) : canPreregister(item) ? (
            <Button size="sm" variant="secondary" disabled={isBusy} onClick={() => open('change')}>
              ✎ Change decks
            </Button>
          ) : (
            <p className="kvt-prereg__note">
              {isLive
                ? `${CHECK_IN_NOTICE} Deck changes happen there too.`
                : '🔒 Pre-registration closed — deck changes happen at the desk.'}
            </p>
          )}
          {error}
        </div>
        {teamPanel}
      </div>
    );
  }
  // Takes the place of the refusal and the join button for a player without an entry of their own.
  if (teamPanel) return <div className="kvt-prereg">{teamPanel}</div>;

  // Worked out from the state alone. When an answer was just refused, its error replaces this
  // text, so the player does not read the same thing twice.
  const refusal = REFUSALS[state]?.(item);
  return (
    <div className="kvt-prereg">
      {refusal ? (
        // What was just refused says the same.
        !error && <p className="kvt-prereg__note">{refusal}</p>
      ) : (
        <>
          {isLive && <p className="kvt-prereg__note">{CHECK_IN_NOTICE}</p>}
          <Button block disabled={isBusy} onClick={() => open('join')}>
            Pre-register
          </Button>
        </>
      )}
      {error}
    </div>
  );
}
