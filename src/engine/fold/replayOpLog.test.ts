/*
 * Folds small logs and compares the event, the audit and the derived configuration with what is
 * expected. Most tests append ops to a test desk and read back `event`, `told` or `result`. Where
 * two desks disagree, both start from the same ops, go their own way, and then have their logs
 * joined, so that one fold sees both. The audit texts are compared word for word, so rewording a
 * message in a handler means changing it here too.
 */
import { expect, test } from 'vitest';
import { newDesk, TestDesk } from '../../../tests/kit/newDesk';
import { effectiveConfig } from './effectiveConfig';
import { replayOpLog } from './replayOpLog';

test('an empty log is the event as its header names it, and nothing beside it', () => {
  const { header } = newDesk({ bracketOnly: true });
  // The key has to be absent, not just false: `toStrictEqual` tells a missing key from an
  // undefined one. The same strictness proves that the optional fields of the result are left out
  // when they hold nothing.
  const { bracketOnly: _, ...config } = header.config;
  expect(replayOpLog(header, [])).toStrictEqual({
    tournament: { id: 'event', orgId: 'org', name: 'Friday Cup', config, players: [], rounds: [] },
    audit: [],
    appliedOpIds: [],
    championId: null,
    ledger: [],
    broadcast: null,
    unknownOps: 0,
  });
});

test('ops fold by clock, then device, then id, each of them once', () => {
  const desk = newDesk();
  const named = (newName: string, envelope: object) => {
    desk.appendRaw('RENAME_PLAYER', { playerId: 'ana', newName }, envelope);
  };
  named('by clock', { opId: 'd', lamport: 3, deviceId: 'a' });
  named('by id', { opId: 'c', lamport: 2, deviceId: 'b' });
  named('by device, capitals first', { opId: 'z', lamport: 2, deviceId: 'B' });
  named('earlier id', { opId: 'b', lamport: 2, deviceId: 'b' });
  desk.appendRaw('REGISTER_PLAYER', { playerId: 'ana', displayName: 'Ana' }, { opId: 'a', lamport: 1 });
  // Op `a` has clock 1 and goes first although it was appended last. At clock 2 device `B` sorts
  // before `b`, so `z` leads, and within device `b` the ids put `b` before `c`. Op `d` with clock
  // 3 folds last and gives the final name. Passing the log twice must not repeat an id.
  expect(replayOpLog(desk.header, [...desk.ops, ...desk.ops]).appliedOpIds).toEqual(['a', 'z', 'b', 'c', 'd']);
  expect(desk.event.players[0]!.displayName).toBe('by clock');
});

test('broken and newer ops are reported, and the rest folds on', () => {
  const desk = newDesk().register('ana');
  // Reused for the `late` registration, so that its payload is sound and only its clock can fail
  // it.
  const [{ payload: ana } = { payload: {} }] = desk.ops;
  desk
    .appendRaw('SET_RESULT', [])
    .appendRaw('RENAME_PLAYER', null as unknown as object)
    .appendRaw('__proto__', {})
    .appendRaw('SET_CLINCH_RULE', { clinchRule: 'other' })
    .appendRaw('SET_PHASES', { patch: { first: 'rr', rounds: 3 } })
    .appendRaw('START_TOPCUT', null as unknown as object)
    .appendRaw('REGISTER_PLAYER', { ...ana, playerId: 'late' }, { opId: 'z', lamport: Infinity })
    .appendRaw('PAIR_ROUND', {}, { opId: 'y', lamport: '4' as unknown as number })
    .register('ben');
  // Ops with a bad clock are told after all others and by op id, so `y` comes before `z`, the
  // reverse of how they were appended. START_TOPCUT is expected to leave no record despite its
  // null payload.
  expect(desk.told).toEqual([
    'invalid: bad payload for SET_RESULT',
    'invalid: bad payload for RENAME_PLAYER',
    'ignored: unknown op type __proto__',
    'ignored: unknown op type SET_CLINCH_RULE — a clinch rule this bundle cannot read',
    'ignored: unknown op type SET_PHASES — a format this bundle cannot read',
    'invalid: bad clock for PAIR_ROUND',
    'invalid: bad clock for REGISTER_PLAYER',
  ]);
  // Counts the unknown type and the two known types whose form can't be read. The invalid ops are
  // not among them.
  expect(desk.result.unknownOps).toBe(3);
  expect(desk.event.players.map(({ id }) => id)).toEqual(['ana', 'ben']);
});

test('an id that means something to the language is an ordinary id', () => {
  // Assigning to `__proto__` on a plain object sets its prototype and adds no entry, and
  // `constructor` is found even on an empty object. Tables keyed by id must withstand both.
  const id = '__proto__';
  const desk = newDesk().append('SET_FORMAT', { patch: {} }).register(id, 'constructor');
  desk.append('SET_TEAM', { teamId: id, patch: { checkedIn: true } });
  const pairings = [{ matchId: id, playerAId: id, playerBId: 'constructor' }];
  desk.append('PAIR_ROUND', { roundId: id, roundNumber: 1, pairings });
  desk.append('TEAM_NOTE', { matchId: id, board: { n: 1, a: 'x', b: 'y', pa: 4, pb: 2 }, jid: 'judge' });
  desk.append('SET_RESULT', { matchId: id, aPoints: 2, bPoints: 1, fc: 'confirm' });
  expect(desk.told).toEqual([]);
  // JSON keeps own entries only, so a record that ended up as a prototype would be missing from
  // the lists below.
  const { tournament, boardWriters, confirmFinals } = JSON.parse(JSON.stringify(desk.result)) as typeof desk.result;
  expect(Object.entries(tournament.teams!)).toEqual([[id, { members: [], checkedIn: true }]]);
  expect(Object.entries(tournament.teamNotes!)).toEqual([[id, { boards: { 1: { a: 'x', b: 'y', pa: 4, pb: 2 } } }]]);
  expect(Object.entries(boardWriters!)).toEqual([[id, { 1: 'judge' }]]);
  expect(Object.entries(confirmFinals!)).toEqual([[id, { by: 'confirm', all: ['confirm'] }]]);
});

test('folding leaves the ops as they were, so that they can be folded again and sent', () => {
  const desk = newDesk().register('ana', 'ben').append('SET_PLAYER_DECKS', { playerId: 'ana', decks: [] }).pairRound();
  const finishesA = { spin: 1, over: 0, burst: 0, xtreme: 0 };
  desk.final(1, '1-0', { final: false, finishesA }).tap(1, 'a').tap(1, 'a', { tapId: 'last' });
  // Taken before the folds below. `finishesA` is an object inside a payload: if the match adopted
  // it instead of a copy, the taps would be counted into the op itself.
  const before = JSON.stringify(desk.ops);
  // The live score brings 1 point and 1 spin, and each of the two taps adds one more, which makes
  // 3 of both.
  expect(desk.match(1)).toMatchObject({ pointsA: 3, finishesA: { spin: 3 } });
  expect(replayOpLog(desk.header, desk.ops)).toEqual(desk.result);
  expect(JSON.stringify(desk.ops)).toBe(before);
});

test('a round 1 that was paired without a sync gives way to one paired after a sync', () => {
  const pairedOn = (blindA: boolean, blindB: boolean) => {
    const a = new TestDesk('a').register('ana', 'ben', 'cem', 'dia');
    const b = new TestDesk('b');
    b.ops = a.ops;
    // This RESEED names its round, so the order waits for that pairing and must vanish when the
    // pairing gives way.
    a.append('RESEED', { order: ['dia'], round: 'of a' }).pairRound({ roundId: 'of a', blind: blindA });
    // Without `r1`, `goneRounds` falls back to `after`, so the third round is found to be gone by
    // way of the second.
    a.finishRound().pairRound({ roundId: 'second of a', r1: undefined });
    a.finishRound().pairRound({ roundId: 'third of a', r1: undefined });
    // Round `of b` has to sort before the second round of a: `isReplaced` stops at a later round
    // without `r1`, and `of a` would then stand.
    b.append('RESEED', { order: ['cem'] })
      .append('RESEED', { order: ['ben'] })
      .pairRound({ roundId: 'of b', blind: blindB });
    a.ops = [...a.ops, ...b.ops];
    return a;
  };
  const synced = pairedOn(true, false);
  expect(synced.event.rounds.map(({ id }) => id)).toEqual(['of b']);
  expect(synced.told).toContain(
    "structural_conflict: swiss round 1 paired without a sync gives way — another desk's round 1 is already paired",
  );
  for (const [before, roundNumber] of [
    ['of a', 2],
    ['second of a', 3],
  ]) {
    const reason = `built on round ${before}, which gave way with its round 1`;
    expect(synced.told).toContain(`structural_conflict: pairing refused — ${reason} (swiss round ${roundNumber})`);
  }
  expect(synced.event.players.find(({ id }) => id === 'dia')!.seed, 'the held order went with its round').toBeNull();

  // Giving way takes a later round 1 with `blind` false. Here neither has one, so the first in
  // order stands and the other is an ordinary duplicate.
  const bothBlind = pairedOn(true, true);
  expect(bothBlind.event.rounds[0]!.id).toBe('of a');
  expect(bothBlind.told).toContain('structural_conflict: swiss round 1 already paired');
});

test('a switch to a straight bracket gives way to a Swiss round that another desk paired', () => {
  const a = new TestDesk('a').register('ana', 'ben');
  const b = new TestDesk('b');
  b.ops = a.ops;
  a.append('UPDATE_CONFIG', { config: { ...a.event.config, bracketOnly: true }, yields: true });
  // The pairing must sort after the switch, because `yieldedConfigOps` asks what the next decision
  // on the format is. A Swiss round before the switch would not make it yield.
  b.register('cem').pairRound();
  a.ops = [...a.ops, ...b.ops];
  expect(a.told).toEqual(['ignored: format change ignored — another desk paired Swiss round 1']);
  expect(a.event).toMatchObject({ rounds: [{ stage: 'swiss' }] });
  expect(a.event.config.bracketOnly).toBeUndefined();
});

test('the configuration for a new event is the one that the organizer chose', () => {
  const straight = newDesk({ topCut: 8, elimination: 'auto' }).register('ana', 'ben', 'cem', 'dia');
  const config = { ...straight.event.config, bracketOnly: true };
  straight.append('UPDATE_CONFIG', { config });
  // Naming a round holds this configuration until that round is paired. Only then does the cut go
  // from 8 to 4, with the 8 remembered in `chosen`.
  straight.append('UPDATE_CONFIG', { config: { ...config, topCut: 4, autoTopCut: false }, round: 'start' });
  straight.startKnockout({ roundId: 'start', after: null });
  expect(straight.event.config).toMatchObject({ topCut: 4, bracketOnly: true });
  expect(straight.result.chosen).toEqual({ topCut: 8, autoTopCut: undefined });
  // The event itself holds a cut of 4, yet the effective cut of a straight bracket is 0.
  expect(effectiveConfig(straight.result)).toMatchObject({
    straight: 'single',
    config: { topCut: 0, autoTopCut: false },
  });

  // Taking the opening round back restores the configuration from before the held one, with its
  // cut of 8.
  straight.append('UNPAIR_ROUND', { roundId: 'start', bracket: true });
  expect(straight.event.config).toEqual(config);

  const fellBack = newDesk({ elimination: 'double' });
  // With `cutFallback` the event changes to single, while `effectiveConfig` still answers with the
  // chosen double. The update below lacks the flag and so replaces the choice.
  fellBack.append('UPDATE_CONFIG', { config: { ...fellBack.event.config, elimination: 'single' }, cutFallback: true });
  expect(fellBack.event.config.elimination).toBe('single');
  expect(effectiveConfig(fellBack.result)).toMatchObject({ straight: null, config: { elimination: 'double' } });
  fellBack.append('UPDATE_CONFIG', { config: { ...fellBack.event.config, elimination: 'auto' } });
  expect(effectiveConfig(fellBack.result).config.elimination, 'set again by the organizer').toBe('auto');
});
