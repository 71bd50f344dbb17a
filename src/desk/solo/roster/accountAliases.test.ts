/*
 * Checks that entries are matched to an account across a rename, and when the server is asked
 * about handles.
 */
import { expect, test, vi } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import { createAccountAliases, entriesOfAccount, rosterSpelling } from './accountAliases';

/**
 * Two entries of one account, spelled differently. Round 0 must count as dropped, since only null
 * or undefined means active.
 */
const { players } = eventWhere({
  players: 'a b c',
  entries: { a: { accountHandle: 'Old_Ana' }, b: { accountHandle: 'old_ana', droppedRound: 0 } },
});
const answer = (current: Record<string, string>) =>
  new Map(Object.entries(current).map(([asked, handle]) => [asked, { handle, avatarUrl: null, auraColor: null }]));

test('an entry under a former handle belongs to the account that has a new one', async () => {
  const resolve = vi.fn(async () => answer({ old_ana: 'Ana.New' }));
  const aliases = createAccountAliases(resolve);
  // Before the lookup nothing links the two handles.
  expect(entriesOfAccount(players, 'ana.new', aliases).active).toEqual([]);
  await aliases.ensure(['@Ana.New'], players, { fresh: true });
  // The fresh handle isn't sent, and both spellings shrink to one question.
  expect(resolve).toHaveBeenCalledWith(['old_ana']);
  const { active, removed } = entriesOfAccount(players, 'ana.new', aliases);
  expect([active, removed].map((entries) => entries.map(({ id }) => id))).toEqual([['a'], ['b']]);
  expect(rosterSpelling(players, 'ana.new', aliases)).toBe('Old_Ana');
});

test('known handles ask nothing; a failed lookup rests for 30 s', async () => {
  let now = 0;
  const resolve = vi.fn(async () => null);
  const aliases = createAccountAliases(resolve, () => now);
  // Already on the roster apart from its case, so there is no promise at all.
  expect(aliases.ensure(['OLD_ANA'], players, { fresh: false })).toBeNull();
  await aliases.ensure(['ben'], players, { fresh: false });
  await aliases.ensure(['ben'], players, { fresh: false });
  expect(resolve).toHaveBeenCalledTimes(1);
  // The rest ends exactly at 30,000 ms: the difference is no longer below the limit.
  now = 30_000;
  await aliases.ensure(['ben'], players, { fresh: false });
  expect(resolve).toHaveBeenCalledTimes(2);
});
