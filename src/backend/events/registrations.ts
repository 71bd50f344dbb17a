/*
 * Reads and changes an event's pre-registration through server procedures and turns their rows
 * into typed objects. Setting the lock answers with the same kind of row as reading the status, so
 * both go through one mapper. Registrations and check-in lookups both start from the shared
 * account summary and add what concerns this event. Nothing is kept between calls, so a caller who
 * wants fresh data asks again.
 */
import type { EntryDeck } from '../../engine/model/event';
import { nullWhenMissing } from '../client/backendErrors';
import { callRpc, firstRow, listOf, makeSure, numberOf, readRpc, rowsOf, textOf, type Row } from '../client/request';
import { summaryFromRow, type AccountSummary } from '../players/playerAccounts';

export type PreregDeskStatus = {
  eventId: string;
  status: string;
  tournamentId: string | null;
  lockedAt: string | null;
  open: boolean;
  opensAt: string | null;
  closesAt: string | null;
  /** Pre-registration takes entries right now. */
  accepting: boolean;
  going: number;
  /** Changes whenever the list of registrations does. */
  rsvpSig: string;
};

function preregDeskStatusFromRow(postId: string, row: Row): PreregDeskStatus {
  // Also the fallback for `accepting`: a row without that field takes the value of prereg_open,
  // while an explicit false stays false even when pre-registration is open.
  const open = Boolean(row.prereg_open);
  return {
    eventId: postId,
    status: textOf(row.status) ?? 'upcoming',
    tournamentId: textOf(row.tournament_id),
    lockedAt: textOf(row.prereg_locked_at),
    open,
    opensAt: textOf(row.prereg_opens_at),
    closesAt: textOf(row.prereg_closes_at),
    accepting: row.accepting == null ? open : Boolean(row.accepting),
    going: numberOf(row.going) ?? 0,
    rsvpSig: textOf(row.rsvp_sig) ?? '',
  };
}

/** Null on a server that has no pre-registration for desks yet. */
export async function fetchPreregDeskStatus(postId: string): Promise<PreregDeskStatus | null> {
  // A missing procedure and a reply without a row both end as null, so the result does not tell
  // them apart.
  const row = firstRow(await callRpc('prereg_desk_status', { p_event: postId }).catch(nullWhenMissing));
  return row && preregDeskStatusFromRow(postId, row);
}

export async function setPostPreregLock(postId: string, locked: boolean): Promise<PreregDeskStatus> {
  const reply = await callRpc('set_prereg_lock', { p_event: postId, p_locked: locked });
  // A reply without a row still gives a status object made of defaults: 'upcoming', not open, not
  // accepting, 0 going.
  return preregDeskStatusFromRow(postId, firstRow(reply) ?? {});
}

export type EventRegistration = AccountSummary & {
  /**
   * A count of 0 or an absent one reads as 1, because the mapper falls back with || and not with
   * ??.
   */
  deckCount: number;
  registeredAt: string | null;
  /** Names of the declared decks. */
  decks: string[];
  decksFull: EntryDeck[];
  checkedInAt: string | null;
  receiptKey: string | null;
  receiptAt: string | null;
  paidAt: string | null;
  droppedAt: string | null;
  dropReason: string | null;
  source: string | null;
  /**
   * Passed on as the server sent it, with an absent value turned into null. Its shape is
   * unchecked, so a reader has to narrow it first.
   */
  deskDecks: unknown;
};

export async function listEventRegistrations(postId: string): Promise<EventRegistration[]> {
  return rowsOf(await readRpc('list_event_registrations', { p_event: postId })).map((row) => ({
    ...summaryFromRow(row),
    deckCount: numberOf(row.deck_count) || 1,
    registeredAt: textOf(row.registered_at),
    decks: listOf(row.decks),
    decksFull: listOf(row.decks_full),
    checkedInAt: textOf(row.checked_in_at),
    receiptKey: textOf(row.receipt_key),
    receiptAt: textOf(row.receipt_at),
    paidAt: textOf(row.paid_at),
    droppedAt: textOf(row.dropped_at),
    dropReason: textOf(row.drop_reason),
    source: textOf(row.source),
    deskDecks: row.desk_decks ?? null,
  }));
}

export async function checkinRegistrant(postId: string, handle: string): Promise<void> {
  // The reply is dropped. Whoever needs the time of the check-in has to read the registrations
  // again.
  await readRpc('checkin_registrant', { p_event: postId, p_handle: handle });
}

export type CodeCheckinLookup = AccountSummary & {
  registered: boolean;
  checkedIn: boolean;
  /**
   * Null when the reply holds no array, which is different from an empty list.
   */
  decks: EntryDeck[] | null;
  /**
   * 'none' also stands for a source that this code does not know.
   */
  deckSource: 'rsvp' | 'loadout' | 'none';
  decksPlayed: number | null;
};

/** Who owns a check-in code, and what that player declared for this event; null when nobody does. */
export async function checkinPlayerByCode(tournamentId: string, code: string): Promise<CodeCheckinLookup | null> {
  const args = { p_tournament: tournamentId, p_code: code };
  const row = firstRow(await makeSure(() => readRpc('checkin_player_by_code', args)));
  // A row without a handle counts as no owner, just like no row, and is turned away before
  // anything is mapped.
  if (!row || !textOf(row.handle)) return null;
  const source = row.deck_source;
  return {
    ...summaryFromRow(row),
    registered: Boolean(row.registered),
    checkedIn: Boolean(row.checked_in),
    decks: Array.isArray(row.decks) ? listOf(row.decks) : null,
    deckSource: source === 'rsvp' || source === 'loadout' ? source : 'none',
    decksPlayed: numberOf(row.decks_played),
  };
}
