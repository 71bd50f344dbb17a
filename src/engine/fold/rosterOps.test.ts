/*
 * Drives the roster handlers through a test desk: ops are appended, then the event and the reports
 * in desk.told are compared. The tests cover registration, the round-1 deck check for people with
 * several entries, walkovers in a round robin, and a knockout seeded with the wrong walkovers.
 * Reports pile up in desk.told over a whole test, so one comparison of the full list also shows
 * that the steps in between said nothing.
 */
import { expect, test } from 'vitest';
import { newDesk } from '../../../tests/kit/newDesk';
import type { PayloadDraft } from '../ops/formats';

/**
 * The deck is named after its entry, so a swap shows in the names.
 */
const deck = (name: string) => [{ name, combos: [{ blade: name }] }];
/**
 * Both entries carry the account handle ana, which makes them one person's. Further entries have
 * to be registered before the round is paired.
 */
const twins = (...more: PayloadDraft<'REGISTER_PLAYER'>[]) => {
  const desk = newDesk();
  for (const playerId of ['ana 1', 'ana 2']) {
    desk.append('REGISTER_PLAYER', { playerId, displayName: playerId, accountHandle: 'ana', decks: deck(playerId) });
  }
  for (const player of more) desk.append('REGISTER_PLAYER', player);
  return desk.register('ben', 'cem').pairRound();
};
/**
 * Entries without decks are left out, so ben and cem don't appear in the lists.
 */
const decksOf = (desk: ReturnType<typeof newDesk>) =>
  desk.event.players.flatMap(({ decks, decksConfirmed }) => (decks ? [[decks[0]!.name, decksConfirmed]] : []));

test('an entry keeps what it was first registered with, and only what has a value', () => {
  const desk = newDesk().append('REGISTER_PLAYER', { playerId: 'ana', displayName: 'Ana', registered: false, seed: 3 });
  // Neither op changes anything: ana is already registered, and a rename of an unknown player
  // passes without a report.
  desk.register('ana').append('RENAME_PLAYER', { playerId: 'nobody', newName: 'X' });
  const registeredAt = desk.ops[0]!.wallClock;
  // A strict comparison also fails on keys that hold undefined, and registered: false must not
  // show up as a key.
  expect(desk.event.players).toStrictEqual([{ id: 'ana', orgId: 'org', displayName: 'Ana', seed: 3, registeredAt }]);
  expect(desk.told).toEqual([]);
});

test('a person who mixed up the decks of two entries gets them swapped, once', () => {
  const desk = twins().append('CONFIRM_ROUND1_DECKS', { playerId: 'ana 2', swapped: true });
  expect(decksOf(desk)).toEqual([
    ['ana 2', true],
    ['ana 1', true],
  ]);
  // The swap confirmed both entries at once, so the second request can't swap the decks back.
  desk.append('CONFIRM_ROUND1_DECKS', { playerId: 'ana 1', swapped: true });
  desk.append('CONFIRM_ROUND1_DECKS', { playerId: 'ben', swapped: true });
  // Once round 2 is paired, even a plain confirm without a swap is refused.
  desk.pairRound().append('CONFIRM_ROUND1_DECKS', { playerId: 'ben', swapped: false });
  expect(desk.told).toEqual([
    'ignored: entrant acct:ana decks already confirmed',
    'invalid: player ben has no sibling entry — nothing to swap with',
    'structural_conflict: round-1 deck confirm for ben refused — decks are locked past round 1',
  ]);
});

test('decks are not swapped with an entry that was removed, nor among three', () => {
  // Round 0 still counts as dropped, because the handler tests for null and not for a falsy value.
  const desk = twins().append('DROP_PLAYER', { playerId: 'ana 1', droppedRound: 0 });
  desk.append('CONFIRM_ROUND1_DECKS', { playerId: 'ana 2', swapped: true });
  expect(decksOf(desk)).toEqual([
    ['ana 1', undefined],
    ['ana 2', true],
  ]);
  expect(desk.told).toEqual(["invalid: swap with removed entry ana 1 refused — confirmed ana 2's own deck only"]);

  // Three entries are refused before swapped is looked at, so even a plain confirm fails.
  const three = twins({ playerId: 'ana 3', displayName: 'Ana', accountHandle: 'ana' });
  three.append('CONFIRM_ROUND1_DECKS', { playerId: 'ana 1', swapped: false });
  expect(three.told).toEqual(['invalid: entrant acct:ana has 3 entries — deck confirm needs exactly 2']);
});

test('who leaves a round robin gives the unplayed matches away, and gets them back on return', () => {
  const desk = newDesk()
    .append('SET_PHASES', { patch: { first: 'rr' } })
    .register('ana', 'ben', 'cem', 'dia')
    .pairRound();
  // findIndex counts from 0 and tables from 1.
  const table = desk.latestRound.matches.findIndex((match) => [match.playerAId, match.playerBId].includes('ana')) + 1;
  // Four players make two tables. Tapping both puts a tap on ana's second match wherever it was
  // drawn.
  desk.final(table, '4-3').pairRound().tap(1, 'a').tap(2, 'a');
  // The first walkover comes while ana is still in the event and is ignored; after the drop the
  // same op takes effect.
  desk.append('WALKOVER', { playerId: 'ana', on: true }).append('DROP_PLAYER', { playerId: 'ana', droppedRound: 2 });
  desk.append('WALKOVER', { playerId: 'ana', on: true });
  // A function, because the rounds are read again after later ops have added to them or changed
  // them.
  const matchesOfAna = () =>
    desk.event.rounds.map(({ matches }) =>
      matches.find(({ playerAId, playerBId }) => [playerAId, playerBId].includes('ana'))!,
    );
  const [played, given] = matchesOfAna();
  expect(played).toMatchObject({ status: 'final', pointsA: 4, pointsB: 3 });
  // The tapped point is gone and its tap is dead, so the walkover stands at 0-0.
  expect(given).toMatchObject({ status: 'final', wo: true, pointsA: 0, pointsB: 0, taps: [{ dead: true }] });
  expect(given!.winnerId).not.toBe('ana');

  desk.pairRound();
  expect(matchesOfAna()[2], 'paired after the drop').toMatchObject({ wo: true, status: 'final' });
  // A walkover takes no result, and the match that was really played can't be reopened, though it
  // may be corrected.
  desk.append('SET_RESULT', { matchId: given!.id, aPoints: 4, bPoints: 0 });
  const reopen = { matchId: played!.id, aPoints: 0, bPoints: 0, final: false, reopen: true };
  desk.append('SET_RESULT', reopen);
  expect(desk.told).toEqual([
    'ignored: walkover ignored — ana is not out of the event',
    `ignored: match ${given!.id}: a walkover — results are ignored until the entry is reinstated`,
    `ignored: match ${played!.id}: reopen refused — a played result of an entry that left with walkovers stands (correct it instead)`,
  ]);

  desk.append('DROP_PLAYER', { playerId: 'ana', droppedRound: null });
  // The first match was played and is skipped. The others lose the wo key altogether instead of
  // having it set to false.
  for (const match of matchesOfAna().slice(1)) {
    expect(match).toMatchObject({ status: 'upcoming', winnerId: null });
    expect(match).not.toHaveProperty('wo');
  }
});

test('a knockout that was seeded without the walkovers is refused', () => {
  const desk = newDesk()
    .append('SET_PHASES', { patch: { first: 'rr' } })
    .register('ana', 'ben', 'cem')
    .pairRound()
    .append('DROP_PLAYER', { playerId: 'ana', droppedRound: 1 })
    .append('WALKOVER', { playerId: 'ana', on: true });
  // One start names no walkovers at all and the other names the wrong entry; each has its own
  // reason in the report.
  desk.startKnockout({ wo: undefined }).startKnockout({ wo: ['ben'] });
  const refused = "structural_conflict: pairing refused — seeded without this event's walkovers";
  expect(desk.told).toEqual([
    `${refused} (an older console?) (knockout round 1)`,
    `${refused} (built before a drop or a reinstate) (knockout round 1)`,
  ]);
  // This start is accepted, which the next report proves: the walkover now comes too late.
  desk.startKnockout().append('WALKOVER', { playerId: 'ana', on: true });
  expect(desk.told.at(-1)).toBe('ignored: walkover ignored — the round robin is over (the knockout has started)');
});
