/*
 * Checks the wording of notices, their short ages, and the place each link leads to. Every case is
 * a plain input with its expected result, so a new kind of notice or link needs just one more row.
 */
import { expect, test } from 'vitest';
import type { PlayerNotification } from '../../backend/players/notifications';
import { notificationAge, notificationText } from './notificationText';
import { routeNotificationLink } from './routeNotificationLink';

/**
 * The actor is Noor unless a case passes null, which brings out the "Someone" wording. The empty
 * createdAt doesn't matter, since the sentence doesn't use it.
 */
const notice = (type: string, meta = {}, actorName: string | null = 'Noor'): PlayerNotification => ({
  id: '1',
  type,
  meta,
  link: null,
  read: false,
  createdAt: '',
  actorHandle: null,
  actorName,
  actorAvatar: null,
  actorAura: null,
});

test.each([
  [notice('pairing', { table: 4, vs: 'Mika' }), 'Your match is up — next round: Table 4 vs Mika'],
  [notice('pairing', { round: 'Round 3', title: 'Cup', bye: true }), 'Round 3: you have a bye — Cup'],
  [notice('pairing', { round: 'Final', title: 'Cup' }), 'Your match is up — Final — Cup'],
  [notice('like'), 'Noor liked your build'],
  [notice('like', { deckName: 'Main' }, null), 'Someone liked your build “Main”'],
  [
    notice('team_event_deck_set', { auto: true, deck: 'Spare' }),
    "You didn't pick a deck for the event — your newest build “Spare” was used. Ask the desk to change it.",
  ],
  [notice('team_event_deck_set', { by: 'Ana' }), 'Ana set your deck (cleared)'],
  [
    notice('team_member_left', { self: true, name: 'Leo', team: 'Pier', players: 2, size: 3, needed: 4 }),
    'Leo left Pier (2/3 accepted + reserve)',
  ],
  [notice('toString'), 'Noor · toString'],
])('%#: a notice reads as one sentence', (given, text) => {
  expect(notificationText(given)).toBe(text);
});

// These sit where rounding decides: 90 seconds are 1.5 minutes and round up, and the negative one
// lies in the future.
test.each([
  [90, '2m'],
  [59.6 * 60, '1h'],
  [10 * 86_400, '1w'],
  [-500, 'just now'],
])('%d seconds ago reads %s', (seconds, age) => {
  const now = Date.parse('2026-03-01T12:00:00Z');
  expect(notificationAge(new Date(now - seconds * 1000).toISOString(), now)).toBe(age);
});

const id = '0b9ff9a2-58a5-4bd4-9a5d-7e0ad3a1f000';
const all = { team: true, event: true, player: true };
// The same invite leads to the event when events can be opened, and to the team when they can't. A
// like goes to the player who gave it, not to its link. An address that starts with two slashes
// names another host, so it leads nowhere, although it begins like a path.
test.each([
  [{ type: 'team_invite', link: `/?event=${id}` }, all, { kind: 'event', id }],
  [{ type: 'team_invite', link: `/?event=${id}` }, { ...all, event: false }, { kind: 'team' }],
  [{ type: 'follow', link: '/@mika' }, all, { kind: 'player', handle: 'mika' }],
  [{ type: 'like', link: '/c/pier', actorHandle: 'noor' }, all, { kind: 'player', handle: 'noor' }],
  [{ type: 'event', link: '/c/pier' }, all, { kind: 'url', path: '/c/pier' }],
  [{ type: 'event', link: '//elsewhere.example/x' }, all, null],
  [{ type: 'event', link: 'https://elsewhere.example' }, all, null],
])('%j leads to its place', (given, can, route) => {
  expect(routeNotificationLink(given, can)).toEqual(route);
});
