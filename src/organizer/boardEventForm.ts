import { normalizeEventFormat, type EventFormat, type PostStatus } from '../backend/events/boardPosts';
import type { BoardPost, BoardPostInput } from '../backend/events/orgBoardPosts';
import {
  defaultFormatKey,
  ENTRY_TYPE_INFO,
  entryTypeOf,
  isFormatKeyReady,
  type EntryType,
  type FormatKey,
} from '../engine/presets/formatChoices';
import { formatDay, formatLocalDateTime } from '../shared/dates';

/** A board post as the editor's controls show it. An empty text is a field that was not filled. */
export type BoardEventForm = {
  title: string;
  eventDate: string;
  /** For single players; in team events everybody plays one deck. */
  decksPlayed: '1' | '2';
  who: EntryType;
  format: EventFormat | '';
  location: string;
  blurb: string;
  posterUrl: string;
  status: PostStatus;
  tournamentId: string;
  /** Pre-registration asks for a downpayment. */
  grand: boolean;
  /** Only a Grand Tournament can ask for a screenshot; the tick outlives a look at "Casual". */
  receiptRequired: boolean;
  /** Local times, as the pickers give them. */
  preregOpens: string;
  preregCloses: string;
  callTime: string;
  startTime: string;
  reserveRequired: boolean;
};

export const NEW_BOARD_EVENT: BoardEventForm = {
  title: '',
  eventDate: '',
  decksPlayed: '2',
  who: 'solo',
  format: '',
  location: '',
  blurb: '',
  posterUrl: '',
  status: 'upcoming',
  tournamentId: '',
  grand: false,
  receiptRequired: true,
  preregOpens: '',
  preregCloses: '',
  callTime: '',
  startTime: '',
  reserveRequired: false,
};

export const EVENT_STATUS_OPTIONS: { value: PostStatus; label: string }[] = [
  { value: 'upcoming', label: 'Upcoming' },
  { value: 'live', label: 'Live now' },
  { value: 'completed', label: 'Finished' },
];

export const isFormatAllowed = (who: EntryType, format: string) => !format || isFormatKeyReady(who, format);

/** What the choices show: without a format of its own an event starts in the usual one. */
export const pickEventFormat = (who: EntryType, format: EventFormat | '' | null): FormatKey =>
  format && isFormatAllowed(who, format) ? format : defaultFormatKey(who);

export function toIsoOrNull(localTime: string): string | null {
  return localTime ? new Date(localTime).toISOString() : null;
}

export function toLocalDateTimeInput(time: string | null): string {
  return time && !Number.isNaN(Date.parse(time)) ? formatLocalDateTime(time) : '';
}

export const formatBoardDate = (day: string | null) => formatDay(day) || 'Date TBA';

export function eventToForm(post: BoardPost): BoardEventForm {
  return {
    title: post.title,
    eventDate: post.eventDate ?? '',
    decksPlayed: post.decksPlayed === 1 ? '1' : '2',
    who: entryTypeOf(post.teamSize),
    format: post.eventFormat ?? '',
    location: post.location ?? '',
    blurb: post.blurb ?? '',
    posterUrl: post.posterUrl ?? '',
    status: post.status,
    tournamentId: post.tournamentId ?? '',
    grand: post.downpaymentRequired,
    receiptRequired: post.receiptRequired,
    preregOpens: toLocalDateTimeInput(post.preregOpensAt),
    preregCloses: toLocalDateTimeInput(post.preregClosesAt),
    // Stored with seconds.
    callTime: post.callTimeDisplay?.slice(0, 5) ?? '',
    startTime: post.startTimeDisplay?.slice(0, 5) ?? '',
    reserveRequired: post.reserveRequired,
  };
}

export function formToEvent(form: BoardEventForm): Required<BoardPostInput> {
  const { teamSize } = ENTRY_TYPE_INFO[form.who];
  const isTeam = teamSize !== null;
  return {
    title: form.title.trim(),
    eventDate: form.eventDate,
    decksPlayed: isTeam ? 1 : Number(form.decksPlayed),
    teamSize,
    eventFormat: isFormatAllowed(form.who, form.format) ? normalizeEventFormat(form.format) : null,
    location: form.location,
    blurb: form.blurb,
    posterUrl: form.posterUrl,
    status: form.status,
    tournamentId: form.tournamentId || null,
    downpaymentRequired: form.grand,
    receiptRequired: form.grand && form.receiptRequired,
    preregOpensAt: toIsoOrNull(form.preregOpens),
    preregClosesAt: toIsoOrNull(form.preregCloses),
    callTimeDisplay: form.callTime || null,
    startTimeDisplay: form.startTime || null,
    reserveRequired: isTeam && form.reserveRequired,
  };
}

/** Only what the person changed: whatever another laptop has changed meanwhile stands. */
export function eventFormPatch(before: BoardEventForm, after: BoardEventForm): Partial<BoardPostInput> {
  const [was, now] = [formToEvent(before), formToEvent(after)];
  const changed = Object.entries(now).filter(([key, value]) => value !== was[key as keyof BoardPostInput]);
  return Object.fromEntries(changed);
}
