/*
 * Lists the registrations of an event with their marks and a button that hands the row to the
 * parent for checking. The parent also supplies the roster entries of a handle, and the row
 * compares those with the registration to choose its badges and the wording of its button. No
 * state is kept here, so a change shows once the parent renders again with other rows or entries.
 */
import type { EventRegistration } from '../../../backend/events/registrations';
import type { PlayerEntry } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { AuraAvatar } from '../../../kit/people/AuraAvatar';
import { formatShortDateTime } from '../../../shared/dates';

type ExpectedListProps = {
  rows: readonly EventRegistration[];
  newCount: number;
  /**
   * The result is spread into the row's props, so the two keys must keep the names that
   * ExpectedRow reads.
   */
  entriesOf: (handle: string) => { active: PlayerEntry[]; removed: PlayerEntry[] };
  onVerify: (row: EventRegistration) => void;
  onRefresh: () => void;
};

/** Who pre-registered, and how far each of them is. */
export function ExpectedList(props: ExpectedListProps) {
  const { rows, newCount, entriesOf, onVerify, onRefresh } = props;
  // With no rows but, say, three new registrations the section still appears, because its refresh
  // button is the way to get them into the list.
  if (rows.length === 0 && newCount === 0) return null;
  return (
    <section aria-label="Expected players">
      <div className="bx-row">
        <h4 className="bx-roster__heading" style={{ flex: '1 1 240px' }}>
          Expected — RSVP’d ({rows.length}) · tap Verify to check their decks and add — no scan needed
        </h4>
        {newCount > 0 && (
          <Badge
            tone="info"
            title="New pre-registrations since this list was pulled — they appear on the next refresh (automatic, or ↻ now)"
          >
            +{newCount} new
          </Badge>
        )}
        <Button
          type="button"
          variant="ghost"
          size="sm"
          title="Re-pull the RSVP list from the server (picks up other desks' check-ins)"
          onClick={onRefresh}
        >
          ↻ Refresh
        </Button>
      </div>
      <ul className="bx-scroll-list bx-roster__list bx-roster__list--scroll">
        {rows.map((row) => (
          <ExpectedRow key={row.handle} row={row} {...entriesOf(row.handle)} onVerify={onVerify} />
        ))}
      </ul>
    </section>
  );
}

type ExpectedRowProps = {
  row: EventRegistration;
  active: PlayerEntry[];
  removed: PlayerEntry[];
  onVerify: (row: EventRegistration) => void;
};

/**
 * The marks are separate conditions, so several can stand side by side. Some exclude each other: a
 * payment hides the receipt, and a dropped or checked-in registration hides the note that the RSVP
 * declares fewer decks.
 */
function ExpectedRow({ row, active, removed, onVerify }: ExpectedRowProps) {
  const { handle, displayName, avatarUrl, auraColor, decks, droppedAt, dropReason, checkedInAt, paidAt, receiptAt } =
    row;
  const entryCount = active.length;
  // One active entry is enough to not count as removed: with one active and one removed the row
  // offers a second deck, with none active and one removed it offers to re-add.
  const isRemoved = entryCount === 0 && removed.length > 0;
  // The count and the list of names can differ, so the larger one is taken: a count of 1 with two
  // named decks gives 2, a count of 1 with no names gives 1. Two entries on the roster are then
  // too many in the second case alone.
  const declared = Math.max(row.deckCount, decks.length);
  // An empty display name falls back to the handle as well, which ?? would not do.
  const name = displayName || handle;
  // The label is also the start of the button's accessible name, as in "Verify decks → ANA". From
  // two entries on it isn't shown, because a badge takes the place of the button.
  const verifyLabel = entryCount === 1 ? 'Add 2nd deck →' : isRemoved ? 'Re-add →' : 'Verify decks →';
  return (
    <li className="bx-roster__row">
      <AuraAvatar src={avatarUrl} name={name} aura={auraColor} size={32} />
      <div className="bx-roster__who">
        <span className="bx-roster__name">{name}</span>
        <span className="bx-roster__sub">
          @{handle}
          {decks.length > 0 && ` 🧩 ${decks.join(' · ')}`}
        </span>
      </div>
      <div className="bx-roster__marks">
        {paidAt ? (
          <Badge tone="win">Paid</Badge>
        ) : (
          receiptAt && <Badge tone="info">Receipt ✓ {shortDay(receiptAt)}</Badge>
        )}
        {droppedAt && (
          <>
            <Badge tone="loss" title={`Dropped ${formatShortDateTime(droppedAt)}`}>
              Dropped{dropReason && ` · ${dropReason}`}
            </Badge>
            {entryCount > 0 && (
              <Badge
                tone="draw"
                title="Dropped on the community site, but still on this roster — use Drop / Remove this deck below"
              >
                Still on roster — drop at the desk
              </Badge>
            )}
          </>
        )}
        {!droppedAt && !checkedInAt && entryCount > declared && (
          <Badge tone="draw" title="Their RSVP now declares fewer decks than they have entries on this roster">
            RSVP says {declared} deck · {entryCount} on roster
          </Badge>
        )}
        {checkedInAt && entryCount < 2 && !isRemoved && <Badge tone="win">Here ✓</Badge>}
        {isRemoved && (
          <Badge title="Taken off this roster at a desk (Remove / Drop). They won't be paired unless re-added.">
            Removed at desk
          </Badge>
        )}
        {entryCount === 1 && <Badge tone="accent">1 entry ✓</Badge>}
        {entryCount >= 2 ? (
          <Badge tone="accent">On roster ✓</Badge>
        ) : (
          <Button
            type="button"
            variant={entryCount === 0 ? 'outline' : 'secondary'}
            size="sm"
            title={
              isRemoved
                ? 'Re-check their decks and put the removed entry back on the roster (same desk number)'
                : undefined
            }
            aria-label={`${verifyLabel} ${name}`}
            onClick={() => onVerify(row)}
          >
            {verifyLabel}
          </Button>
        )}
      </div>
    </li>
  );
}

/**
 * Uses the locale and the time zone of the browser, so a receipt from around midnight shows the
 * day it was at the desk. The time must be readable as a date, since format throws a RangeError on
 * an invalid one.
 */
const shortDay = (time: string) =>
  new Intl.DateTimeFormat(undefined, { month: 'short', day: 'numeric' }).format(new Date(time));
