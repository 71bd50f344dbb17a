/*
 * Checks how a team award travels from the statistics to a player account. One small event is
 * shared by both tests: ron of team red plays ben of team blue on a single recorded board. The
 * first test feeds one award row to the text function with different states of the account lookup.
 * The second compares stored awards with the current rows to find the outdated ones.
 */
import { expect, test } from 'vitest';
import { teamEventWhere } from '../../../../tests/kit/teamEventWhere';
import type { ResolvedHandle } from '../../../backend/players/playerAccounts';
import { awardRows, handleText, staleAwards, type Accounts } from './awardRows';

const event = teamEventWhere({
  teams: { red: 'ron', blue: 'ben' },
  records: { red: { members: [{ mid: 'ron', name: 'Ron', handle: '@Old_Ron' }] } },
  swiss: ['red 1-0 blue'],
});
// Set after the event is built, since the notes are keyed by the id of its first match and then by
// board number. One spin and one xtreme finish give the 4 points expected below.
event.teamNotes = {
  [event.rounds[0]!.matches[0]!.id]: {
    boards: { '1': { a: 'ron', b: 'ben', finA: { spin: 1, over: 0, burst: 0, xtreme: 1 } } },
  },
};
/**
 * The key stays the handle from the roster while the argument is the account's present handle, so
 * a renamed account is accounts('ron').
 */
const accounts = (handle: string): Accounts => new Map([['old_ron', { handle } as ResolvedHandle]]);

test('an award goes to the account that the typed handle is today', () => {
  const [row] = awardRows(event, 'red');
  expect(row).toMatchObject({ award: 'league_mvp', name: 'Ron', typed: 'old_ron', value: 4 });
  // In order: still looking up, lookup failed, looked up without a match, same handle in other
  // capitals, renamed account.
  const texts = [undefined, null, new Map(), accounts('Old_Ron'), accounts('ron')].map((of) => handleText(row!, of));
  expect(texts).toEqual([
    '@old_ron …',
    "@old_ron — couldn't check (offline?) — reopen this tab to retry",
    '@old_ron — no Korvanta account',
    '@old_ron ✓',
    '@old_ron → @ron ✓',
  ]);
  // An empty handle is reported first, even though the accounts are known here.
  expect(handleText({ ...row!, typed: '' }, accounts('ron'))).toBe('no @handle on the roster — add it in Teams');
});

test('an award on the profile of somebody who no longer wins it can be found, once the accounts are known', () => {
  const rows = awardRows(event, 'red');
  // Both profiles hold the same award, but the only row resolves old_ron to ron, which leaves
  // ben's as stale.
  const stored = ['ron', 'ben'].map((handle) => ({ handle, award: 'league_mvp', value: 4, provisional: false }));
  expect(staleAwards(stored, rows, accounts('ron')).map(({ handle }) => handle)).toEqual(['ben']);
  // Without accounts no row can be matched to a profile, so nothing may be called stale.
  expect(staleAwards(stored, rows, null)).toEqual([]);
});
