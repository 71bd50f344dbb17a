/*
 * Checks the way from a stored board post to the editor's form and back, above all that saving
 * writes only what the person changed. Most cases change a form made from one stored post and
 * compare the resulting patch. The others cover a new event and the format that is shown when the
 * stored one is missing or doesn't suit.
 */
import { expect, test } from 'vitest';
import type { BoardPost } from '../backend/events/orgBoardPosts';
import { eventFormPatch, eventToForm, formToEvent, NEW_BOARD_EVENT, pickEventFormat } from './boardEventForm';

/**
 * Several values here don't survive the form unchanged: null decks become 2, the opening time
 * loses its 30 seconds, "soon" becomes an empty field, and 18:30:00 becomes 18:30. An untouched
 * form must still write none of them.
 */
const POST: BoardPost = {
  id: 'p1',
  slug: 'cup-1',
  title: 'Cup',
  blurb: null,
  location: 'Pier 7',
  eventDate: '2026-03-01',
  posterUrl: null,
  tournamentId: null,
  status: 'upcoming',
  decksPlayed: null,
  published: true,
  downpaymentRequired: false,
  receiptRequired: false,
  preregOpensAt: '2026-02-01T10:00:30+00:00',
  preregClosesAt: 'soon',
  callTimeDisplay: '18:30:00',
  startTimeDisplay: null,
  teamSize: null,
  eventFormat: null,
  reserveRequired: false,
};

test('a new event with only a title is a casual one for single players', () => {
  // A new form has the receipt ticked, but without a downpayment it is saved as false.
  expect(formToEvent({ ...NEW_BOARD_EVENT, title: ' Cup ' })).toEqual({
    title: 'Cup',
    eventDate: '',
    decksPlayed: 2,
    teamSize: null,
    eventFormat: null,
    location: '',
    blurb: '',
    posterUrl: '',
    status: 'upcoming',
    tournamentId: null,
    downpaymentRequired: false,
    receiptRequired: false,
    preregOpensAt: null,
    preregClosesAt: null,
    callTimeDisplay: null,
    startTimeDisplay: null,
    reserveRequired: false,
  });
});

// `change` uses the form's field names, `writes` those of the post, so one change can write
// several fields. With `team5`, the decks go from 2 to 1 because teams ignore the form's choice.
// In the last case the decks are 1 before and after, so they are missing from `writes`.
test.each([
  { post: {}, change: {}, writes: {}, because: 'decks, seconds and an unreadable time stay as they are stored' },
  { post: {}, change: { title: ' Cup ' }, writes: {}, because: 'spaces around a title are no change' },
  {
    post: {},
    change: { location: '', callTime: '19:00' },
    writes: { location: '', callTimeDisplay: '19:00' },
    because: 'an emptied field is a change',
  },
  {
    post: {},
    change: { who: 'team5', format: '' },
    writes: { teamSize: 5, decksPlayed: 1 },
    because: 'in teams everybody plays one deck',
  },
  {
    post: { eventFormat: 'double' },
    change: { who: 'team3' },
    writes: { teamSize: 3, decksPlayed: 1, eventFormat: null },
    because: 'teams have no double elimination',
  },
  {
    post: { downpaymentRequired: true, receiptRequired: true },
    change: { grand: false },
    writes: { downpaymentRequired: false, receiptRequired: false },
    because: 'a casual event never asks for a screenshot',
  },
  {
    post: { teamSize: 3, reserveRequired: true, decksPlayed: 1 },
    change: { who: 'solo', decksPlayed: '1' },
    writes: { teamSize: null, reserveRequired: false },
    because: 'a single player has no reserve',
  },
] as const)('$change writes $writes: $because', ({ post, change, writes }) => {
  // Both sides of the comparison come from the same form and take the same way back, so what the
  // form loses is lost on both and cancels out. Comparing with the stored post instead would
  // report 18:30 against 18:30:00 as a change.
  const before = eventToForm({ ...POST, ...post });
  expect(eventFormPatch(before, { ...before, ...change })).toEqual(writes);
});

// A missing format and one that the entry type can't play both fall back to that type's default.
test('a format that teams cannot play shows as their usual one', () => {
  expect(pickEventFormat('team3', 'double')).toBe('groups');
  expect(pickEventFormat('solo', null)).toBe('swiss');
});
