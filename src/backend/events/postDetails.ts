/*
 * Turns a loosely typed row of the events board into the details that anybody may see. Flags are
 * forced to booleans, so a column that the row lacks reads as false rather than undefined. The
 * organizer's view of a post spreads this result and adds its own fields, so a field added here
 * reaches both.
 */
import { numberOf, textOf, type Row } from '../client/request';
import type { PostStatus } from './boardPosts';

/** What a post on the events board says to everybody. */
export type PostDetails = {
  id: string;
  title: string;
  blurb: string | null;
  location: string | null;
  eventDate: string | null;
  posterUrl: string | null;
  tournamentId: string | null;
  status: PostStatus;
  decksPlayed: number | null;
  downpaymentRequired: boolean;
  receiptRequired: boolean;
  preregOpensAt: string | null;
  preregClosesAt: string | null;
  callTimeDisplay: string | null;
  startTimeDisplay: string | null;
  /** Null for an event of single players. */
  teamSize: number | null;
};

/**
 * The values a row's status is matched against. One that is absent or not in this list is read as
 * 'upcoming', so a row with 'cancelled' comes out as 'upcoming'.
 */
const STATUSES: readonly PostStatus[] = ['upcoming', 'live', 'completed'];

export function postDetailsFromRow(row: Row): PostDetails {
  return {
    id: String(row.id),
    title: textOf(row.title) ?? '',
    blurb: textOf(row.blurb),
    location: textOf(row.location),
    eventDate: textOf(row.event_date),
    posterUrl: textOf(row.poster_url),
    tournamentId: textOf(row.tournament_id),
    status: STATUSES.find((status) => status === row.status) ?? 'upcoming',
    decksPlayed: numberOf(row.decks_played),
    downpaymentRequired: Boolean(row.downpayment_required),
    receiptRequired: Boolean(row.receipt_required),
    preregOpensAt: textOf(row.prereg_opens_at),
    preregClosesAt: textOf(row.prereg_closes_at),
    callTimeDisplay: textOf(row.call_time_display),
    startTimeDisplay: textOf(row.start_time_display),
    teamSize: numberOf(row.team_size),
  };
}
