/*
 * Draws the inputs of a board post and keeps no state of its own. What is shown comes from `form`;
 * an edit goes out through `onEdit` as a partial change that the owner merges. A pick in the
 * tournament list goes through `onLink` instead, because the owner then also reads that event's
 * format. The entry type in `form.who` shapes the middle part: without a team size there is a
 * choice of decks, with one there is the reserve setting. Sign-ups or a link lock the entry type,
 * while the format is locked by a link alone.
 */
import type { ReactNode } from 'react';
import type { CloudEventRef } from '../backend/events/tournaments';
import type { TeamSize } from '../engine/model/event';
import { ENTRY_TYPE_INFO, ENTRY_TYPES } from '../engine/presets/formatChoices';
import { SelectField } from '../kit/fields/SelectField';
import { TextField } from '../kit/fields/TextField';
import { hintTextStyle } from '../kit/style/styleTokens';
import { EVENT_STATUS_OPTIONS, isFormatAllowed, type BoardEventForm } from './boardEventForm';
import { ChoiceChips } from './ChoiceChips';
import { EventFormatFields } from './EventFormatFields';
import { TextAreaField } from './TextAreaField';

type BoardEventFieldsProps = {
  /**
   * An empty string stands for "nothing chosen" in `format`, `tournamentId` and `preregOpens`.
   */
  form: BoardEventForm;
  /**
   * Gets just the keys that change, so the receiver has to merge them. A new entry type sends
   * `who` and `format` together, so that no render sees a format that the new type doesn't allow.
   */
  onEdit: (change: Partial<BoardEventForm>) => void;
  /**
   * Gets the id of the picked tournament, or an empty string when the link is taken away.
   */
  onLink: (tournamentId: string) => void;
  /** An event of the console is linked: who plays and the format are its business now. */
  isLinked: boolean;
  /** Players and teams sign up in lists of their own. */
  signedUp: number;
  /**
   * Offered by name and reported by id. BoardEventsEditor passes an empty list when the
   * tournaments can't be read, so an id that is missing here doesn't mean that the event is gone.
   */
  tournaments: CloudEventRef[];
  /** Its poster. */
  children: ReactNode;
};

/**
 * Built once, since it depends on constants alone. A type with team size 3 gets the hint "3
 * players + 1 reserve, 1 deck each"; a type without a size gets the one for single bladers.
 */
const WHO_OPTIONS = ENTRY_TYPES.map((value) => {
  const { label, teamSize } = ENTRY_TYPE_INFO[value];
  return { value, label, hint: teamSize ? `${teamSize} players + 1 reserve, 1 deck each` : 'One blader per entry' };
});

/** Typed as "27", a year is the year 27. The browser names a day outside these and saves nothing. */
const FIRST_DAY = '2000-01-01';
/**
 * Kept as a string because the fields further down append a time to it: the latest moment they
 * offer is 23:59 on this day.
 */
const LAST_DAY = '2099-12-31';

/** Everything that a board post says. */
export function BoardEventFields(props: BoardEventFieldsProps) {
  const { form, onEdit, onLink, isLinked, signedUp, tournaments, children } = props;
  // Looked up at each render instead of being stored, so it can't disagree with `who`: a new entry
  // type changes the help text, the deck choice and the reserve hints at once.
  const size = ENTRY_TYPE_INFO[form.who].teamSize;
  // Binds one key of the form to an input; the result is spread into the field. With
  // text('title'), typing Cup calls onEdit({ title: 'Cup' }). Use it for keys that hold strings:
  // `grand`, `receiptRequired` and `reserveRequired` are booleans, and the cast would hide that
  // mistake from the compiler.
  const text = (key: keyof BoardEventForm) => ({
    value: form[key] as string,
    // Asks for no more of the event than a target with a string value, so one handler serves text
    // fields, text areas and selects alike.
    onChange: (event: { target: { value: string } }) => onEdit({ [key]: event.target.value }),
  });
  // The two pre-registration times are compared as strings. That works because a datetime-local
  // value puts the larger units first at a fixed width: on the same day, T09:00 sorts before
  // T18:00. With no opening time the comparison is against an empty string, which nothing sorts
  // before, so no error shows.
  return (
    <>
      <div className="org-fields">
        <div className="org-fields__wide">
          <TextField label="Event title" maxLength={120} placeholder="Saturday Showdown" {...text('title')} />
        </div>
        <TextField label="Date" type="date" min={FIRST_DAY} max={LAST_DAY} {...text('eventDate')} />
        <TextField label="Location" placeholder="Pier 7, second floor" {...text('location')} />
      </div>
      <ChoiceChips
        label="Event type"
        value={form.grand ? 'grand' : 'casual'}
        options={[
          { value: 'casual', label: 'Casual', hint: 'No downpayment — pre-registration is one tap' },
          {
            value: 'grand',
            label: 'Grand Tournament',
            hint: 'Pre-registration asks for a downpayment screenshot',
          },
        ]}
        onChange={(type) => onEdit({ grand: type === 'grand' })}
      />
      {form.grand && (
        <>
          <p style={hintTextStyle}>
            Grand Tournament: players are prompted to attach their downpayment screenshot (e.g. a GCash receipt) when
            they pre-register. Put the amount and payment details on your poster; the app only collects the proof.
          </p>
          <label className="org-check">
            <input
              type="checkbox"
              checked={form.receiptRequired}
              onChange={(event) => onEdit({ receiptRequired: event.target.checked })}
            />
            <span>
              <strong>Screenshot required to pre-register</strong> — removes the “confirm without a screenshot” option.
              Players with no proof register at the desk instead.
            </span>
          </label>
        </>
      )}
      <ChoiceChips
        label="Who plays"
        value={form.who}
        options={WHO_OPTIONS}
        disabled={isLinked || signedUp > 0}
        onChange={(who) => onEdit({ who, format: isFormatAllowed(who, form.format) ? form.format : '' })}
      />
      {signedUp > 0 && !isLinked && (
        <p style={hintTextStyle}>
          Fixed while {signedUp} {signedUp === 1 ? 'is' : 'are'} signed up: their sign-ups would be lost.
        </p>
      )}
      <div className="org-fields">
        <EventFormatFields
          who={form.who}
          format={form.format}
          disabled={isLinked}
          onChange={(format) => onEdit({ format })}
        />
      </div>
      <p style={hintTextStyle}>{formatHelp(size, isLinked)}</p>
      {size === null ? (
        <ChoiceChips
          label="Decks per player"
          value={form.decksPlayed}
          options={[
            { value: '2', label: '2 decks', hint: 'Main + second — two entries each' },
            { value: '1', label: '1 deck', hint: 'One deck each' },
          ]}
          onChange={(decksPlayed) => onEdit({ decksPlayed })}
        />
      ) : (
        <>
          <div>
            <span className="org-label">Team settings</span>1 deck per player · {size} players + 1 reserve
          </div>
          <ChoiceChips
            label="Reserve"
            value={form.reserveRequired ? 'mandatory' : 'optional'}
            options={[
              {
                value: 'optional',
                label: 'Optional',
                hint: `A pre-registered team is complete with ${size} accepted players`,
              },
              {
                value: 'mandatory',
                label: 'Mandatory',
                hint: `A pre-registered team is complete only with ${size} players AND a reserve`,
              },
            ]}
            onChange={(reserve) => onEdit({ reserveRequired: reserve === 'mandatory' })}
          />
        </>
      )}
      <div className="org-fields">
        <TextField
          label="Pre-reg opens (optional)"
          type="datetime-local"
          min={`${FIRST_DAY}T00:00`}
          max={`${LAST_DAY}T23:59`}
          {...text('preregOpens')}
        />
        <TextField
          label="Pre-reg closes (optional)"
          type="datetime-local"
          min={form.preregOpens || `${FIRST_DAY}T00:00`}
          max={`${LAST_DAY}T23:59`}
          error={form.preregCloses && form.preregCloses < form.preregOpens && 'That is before it opens.'}
          {...text('preregCloses')}
        />
        <TextField label="Call time (info only)" type="time" {...text('callTime')} />
        <TextField label="Start time (info only)" type="time" {...text('startTime')} />
      </div>
      <TextAreaField label="Blurb" rows={2} maxLength={600} placeholder="What's the event about?" {...text('blurb')} />
      {children}
      <div className="org-fields">
        <SelectField label="Status" options={EVENT_STATUS_OPTIONS} {...text('status')} />
        <SelectField
          label="Link tournament (optional)"
          options={[
            { value: '', label: '— none —' },
            ...tournaments.map(({ id, name }) => ({ value: id, label: name })),
            // The list may be unread: what is linked must not look unlinked.
            ...(form.tournamentId && !tournaments.some(({ id }) => id === form.tournamentId)
              ? [{ value: form.tournamentId, label: 'The linked event' }]
              : []),
          ]}
          value={form.tournamentId}
          onChange={(event) => onLink(event.target.value)}
        />
      </div>
    </>
  );
}

/**
 * Chooses the hint below the format field. The order of the tests matters: linked with a team size
 * comes first, then linked without one, then not linked. Size 3 and linked gives the text about a
 * fixed 3v3 event; size null and not linked gives the last one.
 */
function formatHelp(size: TeamSize | null, isLinked: boolean): string {
  // Makes sense only where `size` is set, so use it just in branches that have tested that; size 3
  // gives "3v3".
  const versus = `${size}v${size}`;
  if (isLinked && size) {
    return `Fixed for this ${versus} event now that it is in the console. To change it, set Link tournament to none and save, then edit it here and press Run (or Open event) again — that starts a new event.`;
  }
  // A linked team event has returned above, so this is a linked event for single players. Its
  // format can still change, but in the console.
  if (isLinked) {
    return 'Set in the event itself now — change it there (Format · Change, before round 1; it turns into teams only while no one is in the roster). This post follows it.';
  }
  // Nothing is linked here, so both texts tell what pressing Run will create from the format
  // chosen in this form.
  return size
    ? `Teams pre-register online (any player of the team, with their own deck) or at the desk. Run (or Open event) creates the ${versus} team event in this format.`
    : 'Run (or Open event) creates the event in this format — you can still switch it before round 1.';
}
