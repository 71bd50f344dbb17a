/*
 * Plays short event stories on test desks and checks which scored matches are told as lost, why,
 * and when they stop being so. A desk collects ops through chained calls; its folded result and
 * the ops by id then go to the salvage functions. Most stories take a round back, or have a
 * pairing refused, and enter scores before or after that, so the order of the calls is what is
 * tested. Further cases cover whether a round may be stepped back, which round 1 a team knockout
 * lacks, and how refusal texts are read.
 */
import { expect, test } from 'vitest';
import { newDesk, TestDesk } from '../../../tests/kit/newDesk';
import { builtOnMarker } from '../ops/builtOnMarker';
import type { Op } from '../ops/op';
import { lostRoundOne } from './lostRoundOne';
import { matchesChangedByLateOps } from './matchesChangedByLateOps';
import { refusalCause, refusedPairingsByMatch, salvageKindOf } from './refusedPairings';
import { salvageOrphanedResults } from './salvageOrphanedResults';
import { salvageRoundState, stepBackEligibility } from './stepBack';

/**
 * Built anew at each call, so that ops appended since the last check are in it too.
 */
const byId = (desk: TestDesk) => new Map(desk.ops.map((op) => [op.opId, op]));
const salvaged = (desk: TestDesk) => salvageOrphanedResults(desk.result, byId(desk));
/**
 * Starting point of the step-back stories: r1 is finished, r2 is paired and nobody has scored in
 * it. Tests append their own step back or score to it.
 */
const inRoundTwo = () => {
  const desk = newDesk().register('ana', 'ben', 'cem', 'dia', '__ghost__').pairRound({ roundId: 'r1' }).finishRound();
  return desk.append('DROP_PLAYER', { playerId: '__ghost__', droppedRound: 0 }).pairRound({ roundId: 'r2' });
};

// Answers are the reason for a refusal, or "ok, claimed", followed by match ids. A tap in r2-1
// blocks the step back and names that match, while a claim at 0-0 that is not final lets it
// through and is merely reported.
test.each<{ desk: TestDesk; answer: string; completed?: string }>([
  { desk: newDesk(), answer: 'none' },
  { desk: inRoundTwo(), answer: 'completed', completed: 'ana' },
  { desk: inRoundTwo().startKnockout(), answer: 'knockout' },
  { desk: inRoundTwo().append('SET_BROADCAST', { stage: 'cut' }), answer: 'announced' },
  { desk: newDesk().register('ana', 'ben').pairRound(), answer: 'round1' },
  { desk: newDesk({ swissRounds: 1 }).register('ana', 'ben').pairRound().pairRound(), answer: 'cap' },
  { desk: inRoundTwo().tap(1, 'a'), answer: 'scored r2-1' },
  { desk: inRoundTwo().final(1, '0-0', { final: false, claim: { id: 'j', name: 'Jo' } }), answer: 'ok, claimed r2-1' },
])('stepping back: $answer', ({ desk, answer, completed }) => {
  const result = stepBackEligibility(desk.event, completed, desk.result.broadcast);
  // A refusal without scored matches has no list, so the answer is then the bare reason.
  const ids = (result.ok ? result.claimed : (result.scored ?? [])).map((match) => match.id);
  expect([result.ok ? 'ok, claimed' : result.reason, ...ids].join(' ')).toBe(answer);
});

test('a round that was stepped back is pending, repaired, or the event moved on', () => {
  const desk = inRoundTwo().append('STEP_BACK_ROUND', { roundId: 'r2', roundNumber: 2 });
  const state = (completed?: string) => salvageRoundState(desk.event, completed, desk.result.stepBacks, 'r2');
  // One round, three answers: the mark alone makes it pending, a champion means that the event has
  // moved on, and without any mark there is nothing to tell about r2.
  expect([state(), state('ana'), salvageRoundState(desk.event, null, [], 'r2')]).toEqual(['pending', 'moved-on', null]);
  desk.pairRound();
  expect(state()).toBe('repaired');
  // Once another round follows, the repaired one is no longer the latest, and the answer changes
  // although the mark is still there.
  desk.finishRound().pairRound();
  expect(state()).toBe('moved-on');
});

test('results of a second pairing of one round are found, with who scored them', () => {
  const a = new TestDesk('a').register('ana', 'ben', 'cem', 'dia');
  const b = new TestDesk('b');
  // Both desks start from the same four registrations, so that their pairings of round 1 compete
  // in one event.
  b.ops = a.ops;
  a.pairRound({ roundId: 'mine' });
  b.pairRound({ roundId: 'theirs' }).tap(1, 'a', { judgeId: 'desk:b' }).tap(1, 'b', { judgeId: 'phone', pts: 2 });
  // Match 1 ends 1-2, as its taps had it. Match 2 gets a claim but no points, which is why it is
  // absent from the rows expected below.
  b.final(1, '1-2').final(2, '0-0', { final: false, claim: { id: 'phone', name: 'Jo' } });
  // Leaves out the first four ops, the registrations, which desk a holds already.
  a.ops = [...a.ops, ...b.ops.slice(4)];
  expect(salvaged(a)).toEqual([
    {
      matchId: 'theirs-1',
      kind: 'refused',
      roundNumber: 1,
      playerAId: 'ana',
      playerBId: 'ben',
      a: 1,
      b: 2,
      final: true,
      judges: ['a laptop desk', 'a phone judge'],
    },
  ]);
  const refused = refusedPairingsByMatch(a.result, byId(a));
  // Three ways through salvageKindOf: theirs-1 has a refused pairing, mine-9 has none but counts
  // as once paired, and never was not paired at all, which gives null.
  const kinds = ['theirs-1', 'mine-9', 'never'].map((id) => salvageKindOf(id, undefined, refused, id !== 'never'));
  expect(kinds).toEqual(['refused', 'reshuffle', null]);
});

test('results of a knockout that another laptop had started, too, are told as those of the knockout', () => {
  const desk = newDesk().register('ana', 'ben', 'cem', 'dia').startKnockout({ roundId: 'mine' });
  // The second start is refused because the first one stands, and the final names that refused
  // start as its round 1. Results of both are expected under the kind "knockout" rather than under
  // the cause of either refusal.
  desk.startKnockout({ roundId: 'theirs' }).pairRound({ roundId: 'final', r1: 'theirs' });
  for (const matchId of ['theirs-1', 'final-1']) desk.append('SET_RESULT', { matchId, aPoints: 4, bPoints: 1 });
  expect(salvaged(desk)).toMatchObject(['theirs-1', 'final-1'].map((matchId) => ({ matchId, kind: 'knockout' })));
});

test('results that came after a step back are found until the match is paired again', () => {
  const desk = inRoundTwo();
  const { id: matchId } = desk.match(1);
  desk.append('STEP_BACK_ROUND', { roundId: 'r2', roundNumber: 2 });
  // The tap comes when its match is no longer in the event, so its 3 points show up as a lost 0-3
  // that is not final.
  desk.append('SCORE_DELTA', { matchId, tapId: 't', side: 'b', pts: 3 });
  expect(salvaged(desk)).toMatchObject([{ matchId, kind: 'stepback', roundNumber: 2, a: 0, b: 3, final: false }]);
  expect(salvageKindOf(matchId, desk.result.steppedBack, new Map(), true)).toBe('stepback');
  // Pairing under the same round id brings the same match id back into the event, and nothing is
  // left to salvage.
  desk.pairRound({ roundId: 'r2' });
  expect(salvaged(desk)).toEqual([]);
});

test('a first round that was taken back keeps what was scored in it, before and after', () => {
  const desk = newDesk().register('ana', 'ben', 'cem', 'dia').pairRound({ roundId: 'r1' }).final(1, '4-1');
  desk.append('UNPAIR_ROUND', { roundId: 'r1' });
  // Match 1 was scored before the round went and match 2 after it; both have to be found.
  desk.append('SCORE_DELTA', { matchId: 'r1-2', tapId: 't', side: 'b', pts: 3 });
  expect(salvaged(desk)).toMatchObject([
    { matchId: 'r1-1', kind: 'stepback', roundNumber: 1, a: 4, b: 1, final: true },
    { matchId: 'r1-2', kind: 'stepback', roundNumber: 1, a: 0, b: 3, final: false },
  ]);
  // The fold's steppedBack has no entry for r1-1, so salvageKindOf falls through to "reshuffle",
  // although the row above calls the same match "stepback".
  expect(salvageKindOf('r1-1', desk.result.steppedBack, new Map(), true)).toBe('reshuffle');
});

test('a match played while another laptop dropped one of the two is found until its result is entered again', () => {
  const desk = newDesk()
    .append('SET_PHASES', { patch: { first: 'rr', ko: true } })
    .register('ana', 'ben')
    .pairRound({ roundId: 'r1' });
  // Dropping takes two ops: one marks the player as dropped, the other turns the open matches into
  // walkovers.
  const drop = () =>
    desk.append('DROP_PLAYER', { playerId: 'ana', droppedRound: 1 }).append('WALKOVER', { playerId: 'ana', on: true });
  // The result comes after the walkover and is refused, yet replaying the refused ops on a fresh
  // match ends 4-1.
  drop().tap(1, 'a').final(1, '4-1');
  const played = [{ matchId: 'r1-1', kind: 'walkover', roundNumber: 1, a: 4, b: 1, final: true }];
  expect(salvaged(desk)).toMatchObject(played);
  // A null round takes the drop back. That alone doesn't restore the result: the match is open
  // again and stays listed until somebody enters it.
  desk.append('DROP_PLAYER', { playerId: 'ana', droppedRound: null });
  expect(salvaged(desk)).toMatchObject(played);
  desk.final(1, '4-1');
  // A second drop leaves the match alone, since it is final by now: it gets no walkover mark and
  // is not listed again.
  drop();
  expect([salvaged(desk), desk.match(1).wo]).toEqual([[], undefined]);
});

test.each([
  { played: false, rows: [] },
  { played: true, rows: [{ kind: 'stepback', a: 4, b: 1, final: true }] },
])('a walkover that went with its round is a lost result only if it was played: $played', ({ played, rows }) => {
  const desk = newDesk()
    .append('SET_PHASES', { patch: { first: 'rr', ko: true } })
    .register('ana', 'ben')
    .pairRound({ roundId: 'r1' })
    .append('DROP_PLAYER', { playerId: 'ana', droppedRound: 1 })
    .append('WALKOVER', { playerId: 'ana', on: true });
  // Entered after the walkover, so this score never stood in the match, but it must still be found
  // once the round is gone.
  if (played) desk.final(1, '4-1');
  desk.append('UNPAIR_ROUND', { roundId: 'r1', ph: 'rr' });
  expect(salvaged(desk)).toMatchObject(rows);
  expect(salvaged(desk)).toHaveLength(rows.length);
});

test('boards recorded in a round that was taken back are results, before and after, until the match is played', () => {
  const desk = newDesk().register('ana', 'ben', 'cem', 'dia').pairRound({ roundId: 'r1' });
  const record = (matchId: string, n: number) =>
    desk.append('TEAM_NOTE', { matchId, board: { n, a: 'x', b: 'y', winner: 'b' } });
  record('r1-1', 1).append('UNPAIR_ROUND', { roundId: 'r1' });
  // Side b wins board 1 before the round goes and board 2 after it, which adds up to 0-2. The
  // lineup for r1-2 is no result and gives no row.
  record('r1-1', 2).append('TEAM_NOTE', { matchId: 'r1-2', lineup: { a: ['x'], b: ['y'] } });
  const recorded = [{ matchId: 'r1-1', kind: 'stepback', a: 0, b: 2, final: false }];
  expect(salvaged(desk)).toMatchObject(recorded);
  // Having the match back is not enough here: its boards stay listed through two more pairings,
  // until a board is recorded in the round that stands.
  desk.pairRound({ roundId: 'r1' }).append('UNPAIR_ROUND', { roundId: 'r1' }).pairRound({ roundId: 'r1' });
  expect(salvaged(desk)).toMatchObject(recorded);
  record('r1-1', 1);
  expect(salvaged(desk)).toEqual([]);
});

test('results of a refused pairing are found until the match is played, also when it is paired again', () => {
  const desk = newDesk()
    .register('ana', 'ben')
    .startKnockout({ roundId: 'r1', wo: ['ana'] });
  desk.append('SET_RESULT', { matchId: 'r1-1', aPoints: 4, bPoints: 1 });
  const played = [{ matchId: 'r1-1', kind: 'other', a: 4, b: 1, final: true }];
  expect(salvaged(desk)).toMatchObject(played);
  // Without the walkover the same round id is accepted. The match now stands but is unplayed, so
  // the earlier 4-1 is still listed.
  desk.startKnockout({ roundId: 'r1' });
  expect(salvaged(desk)).toMatchObject(played);
  desk.final(1, '4-1');
  expect(salvaged(desk)).toEqual([]);
});

// The first start pairs ana-cem and ben-dia, the second ana-ben and cem-dia. A final of ana and
// ben fits just the first, ana and cem just the second. Ana and dia fit both, and the later start
// would win if the final didn't name its draw. With a crown but no second round both fit as well,
// so the later one is taken.
test.each<{ played: string[][]; names?: true; crowned?: string; lost?: string; because: string }>([
  { played: [['ana', 'ben']], lost: 'first', because: 'its winners met' },
  { played: [['ana', 'dia']], names: true, lost: 'first', because: 'they may come from either, but name it' },
  { played: [['ana', 'cem']], lost: 'second', because: 'they had met in the first one' },
  { played: [], crowned: 'ana', lost: 'second', because: 'the crown came from a final' },
  { played: [], lost: undefined, because: 'nobody had played on' },
])('of two starts of a team knockout the one that was played on from is missed: $because', (story) => {
  const desk = newDesk()
    .append('SET_FORMAT', { patch: { koOnly: true } })
    .register('ana', 'ben', 'cem', 'dia');
  const pair = (roundId: string, roundNumber: number, pairs: string[][], kd?: number) =>
    desk.startKnockout({
      roundId,
      roundNumber,
      kd,
      pairings: pairs.map(([playerAId, playerBId]) => ({
        matchId: roundId + playerAId,
        playerAId: playerAId!,
        playerBId: playerBId!,
      })),
    });
  pair('first', 1, [
    ['ana', 'cem'],
    ['ben', 'dia'],
  ]);
  // Has to be read while the first start stands, since the marker is taken from the event as it is
  // now.
  const { kd } = builtOnMarker(desk.event);
  desk.append('UNPAIR_ROUND', { roundId: 'first' });
  pair('second', 1, [
    ['ana', 'ben'],
    ['cem', 'dia'],
  ]).append('UNPAIR_ROUND', { roundId: 'second' });
  // Round 2 goes in with no round 1 standing, which is the state that lostRoundOne looks for.
  if (story.played.length > 0) pair('final', 2, story.played, story.names && kd);
  if (story.crowned) desk.append('CROWN_CHAMPION', { playerId: story.crowned });
  expect(lostRoundOne(desk.result, desk.ops)?.roundId).toBe(story.lost);
});

// The phrase for "noswiss" is also part of the text about group rounds, so that case holds only as
// long as the longer phrase is tried first.
test.each([
  { detail: 'swiss round 2 already paired', cause: 'refused' },
  { detail: 'pairing refused — built on another draw of the knockout (knockout round 2)', cause: 'refused' },
  { detail: 'swiss round 3 already paired', cause: 'stale', because: 'round 3 was stepped back later' },
  { detail: 'pairing refused — built before step-back 1 (its epoch: 0) (swiss round 3)', cause: 'stale' },
  { detail: "pairing refused — built on round 1 x, which did not stand (this event's round 1: none)", cause: 'round1' },
  {
    detail: 'pairing refused — this event is a straight bracket with no group rounds (swiss round 1)',
    cause: 'nogroups',
  },
  {
    detail: 'pairing refused — this event is a straight bracket with no Swiss rounds (swiss round 1)',
    cause: 'noswiss',
  },
  { detail: 'pairing refused — built on a round whose own pairing was refused (swiss round 3)', cause: 'other' },
])('$detail: $cause', ({ detail, cause }) => {
  const op = { opId: 'op', deviceId: 'b', lamport: 5 } as Op;
  // The mark is for round 3 and its lamport 6 is later than the op's 5. An "already paired" is
  // therefore stale for round 3 but refused for round 2.
  const mark = { roundId: 'r', roundNumber: 3, opId: 'back', deviceId: 'a', lamport: 6, wallClock: '' };
  expect(refusalCause(detail, 'swiss', Number(/round (\d)/.exec(detail)?.[1]), op, [mark])).toBe(cause);
});

test('only corrections that changed a result are listed before a round is paired again', () => {
  const desk = inRoundTwo().append('STEP_BACK_ROUND', { roundId: 'r2', roundNumber: 2 });
  // Reads the event and the ops at each call, with the first step back as the fixed mark; r1 is
  // the latest round by then.
  const changed = () => matchesChangedByLateOps(desk.event, desk.ops, desk.result.stepBacks![0]!).map(({ id }) => id);
  expect(changed()).toEqual([]);
  // These ops are later than the mark, so match 1 is replayed, but its outcome is the same with
  // and without them. Late ops alone don't list a match.
  desk.final(1, '4-1').final(1, '0-0', { final: false });
  expect(changed(), 'confirmed as it was').toEqual([]);
  // Now the outcome differs from what the ops before the mark gave, and r1-2 is listed.
  desk.final(2, '1-4');
  expect(changed()).toEqual(['r1-2']);
});
