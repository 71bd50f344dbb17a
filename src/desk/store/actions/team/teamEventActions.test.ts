/*
 * Plays team events on in-memory desks and checks what the actions answer and what the event then
 * holds. deskWith prepares an event of a given kind, and the helpers below it carry that event to
 * a later stage by calling the same session actions a desk uses. A table covers refusals, where
 * the log tip must not move; the tests after it cover locking, rosters, teams that leave,
 * forfeits, board corrections and two laptops that sync late. An action answers null when it went
 * through, so helpers assert null before they go on.
 */
import { expect, test } from 'vitest';
import { createHall, type Desk } from '../../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../../tests/kit/memoryCloud';
import type { Match, TeamEvent } from '../../../../engine/model/event';
import { findEntry, findMatch, findTeamNote } from '../../../../engine/model/findInEvent';
import { defaultTournamentConfig } from '../../../../engine/presets/soloDefaults';
import { teamKnockoutSeeds } from '../../../../engine/team/teamKnockoutSeeds';
import { TEAM_FORMAT_3V3 } from '../../../../engine/team/teamFormatPreset';

type Kind = 'brackets' | 'brackets only' | 'Swiss' | 'knockout only' | '5v5' | '1v1';
const NAMES = ['Red', 'Blue', 'Green', 'Gold'];

/** A laptop without an account, with four teams. */
async function deskWith(kind: Kind): Promise<Desk> {
  const desk = createHall().createDesk('north', new Map(), null);
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team } = desk.session;
  // Returns before the conversion, so this kind stays a solo event with nobody registered.
  if (kind === '1v1') return desk;
  expect(await team.convertToTeams({ size: kind === '5v5' ? 5 : 3, koOnly: kind === 'knockout only' })).toBeNull();
  if (kind === 'Swiss') team.setPhases({ first: 'swiss', ko: true });
  if (kind === 'brackets only') team.setPhases({ first: 'rr', ko: false });
  team.addTeams(NAMES.map((name) => ({ name, members: [{ name: `${name} One` }] })));
  return desk;
}

const eventOf = ({ session }: Desk) => session.tournament!;
/**
 * In order of registration: index 0 is Red, 1 Blue, 2 Green and 3 Gold. Later cases pick teams by
 * these positions.
 */
const idsOf = (desk: Desk) => eventOf(desk).players.map((player) => player.id);
/**
 * Only the round added last. After the semifinals that is not the whole stage, since the final and
 * the match for 3rd place are separate rounds.
 */
const matchesOf = (desk: Desk) => eventOf(desk).rounds.at(-1)!.matches;
const seedsOf = (desk: Desk) => teamKnockoutSeeds(eventOf(desk) as TeamEvent).seeds;

/** The team that registered first wins every match of the newest rounds. */
function finish(desk: Desk, winner: number, loser: number) {
  const { team } = desk.session;
  for (const { id, playerAId, playerBId, status } of eventOf(desk).rounds.flatMap((round) => round.matches)) {
    // Final matches are passed over, so a result or forfeit that a test entered beforehand
    // survives this call.
    if (status === 'final') continue;
    // The two numbers are boards won and go in by side. With 2 and 1, Red as side A gets 2–1, but
    // Blue against Red, with Red as side B, is entered as 1–2.
    if (idsOf(desk).indexOf(playerAId) < idsOf(desk).indexOf(playerBId!)) void team.setResult(id, winner, loser);
    else void team.setResult(id, loser, winner);
  }
}

/**
 * Notes board 1 of the first match as won by side b without entering a match result. That alone is
 * enough for the take-back actions to refuse.
 */
const recordBoard = (desk: Desk) =>
  desk.session.team.saveBoard(matchesOf(desk)[0]!.id, 1, { a: 'x', b: 'y', winner: 'b' });

/**
 * One bracket of four teams takes three rounds of two matches. Starting pairs round 1, the loop
 * finishes a round before pairing the next, and the last call finishes round 3. Red ends first
 * with three wins.
 */
async function playBrackets(desk: Desk) {
  const { team } = desk.session;
  team.setFormat({ advance: 4 });
  team.draw(1);
  expect(await team.startRoundRobin()).toBeNull();
  for (const round of [2, 3]) {
    finish(desk, 2, 1);
    expect(await team.pairNextRound({ round })).toBeNull();
  }
  finish(desk, 2, 1);
}

/**
 * Stops with the final and the match for 3rd place paired but not played.
 */
async function playToFinal(desk: Desk) {
  await playBrackets(desk);
  expect(await desk.session.team.startKnockout(seedsOf(desk))).toBeNull();
  finish(desk, 2, 0);
  expect(await desk.session.team.advanceKnockout()).toBeNull();
}

/**
 * One row of the table: before brings the desk into the state, act is the call under test, and
 * answer is the exact sentence it must return. Both functions may be async, because the runner
 * awaits them.
 */
type Refusal = {
  kind: Kind;
  before?: (desk: Desk) => unknown;
  act: (desk: Desk) => unknown;
  answer: string;
};

const REFUSALS: Refusal[] = [
  { kind: '1v1', act: ({ session }) => session.team.startRoundRobin(), answer: 'This is not a team event.' },
  {
    kind: '1v1',
    // One registered player is enough to keep the event solo.
    before: ({ session }) => session.registerPlayer('Ana'),
    act: ({ session }) => session.team.convertToTeams({ size: 3 }),
    answer: 'Another desk has already registered players or paired a round — this event stays solo.',
  },
  { kind: 'brackets', act: ({ session }) => session.team.startRoundRobin(), answer: 'Draw the brackets first.' },
  {
    kind: 'brackets',
    // The team joins after the draw, so no bracket contains it.
    before({ session }) {
      session.team.draw(1);
      session.team.addTeams([{ name: 'Late', members: [] }]);
    },
    act: ({ session }) => session.team.startRoundRobin(),
    answer: 'Not in any bracket: Late — draw again or move them in.',
  },
  {
    kind: 'brackets',
    // The brackets are written by hand: the first holds all four teams and the second repeats Red
    // and Blue, so exactly those two are named.
    before(desk) {
      desk.session.team.draw(1);
      desk.session.team.setFormat({ groups: [idsOf(desk), idsOf(desk).slice(0, 2)] });
    },
    act: ({ session }) => session.team.startRoundRobin(),
    answer: 'In two brackets: Red, Blue — draw again.',
  },
  {
    kind: 'brackets',
    // Two brackets of two teams, then one team removed, leaves a bracket with a single team.
    before(desk) {
      desk.session.team.draw(2);
      desk.session.team.removeBeforeStart(idsOf(desk)[0]!);
    },
    act: ({ session }) => session.team.startRoundRobin(),
    answer: 'Every bracket needs at least 2 teams — draw fewer brackets.',
  },
  {
    kind: 'brackets',
    before: playBrackets,
    act: ({ session }) => session.team.pairNextRound({ round: 3 }),
    answer: 'Round 3 was already paired by another desk — nothing was changed.',
  },
  {
    kind: 'brackets',
    before: playBrackets,
    act: ({ session }) => session.team.pairNextRound({ round: 4 }),
    answer: 'Every round of the round robin is already paired.',
  },
  {
    kind: 'brackets',
    before: playBrackets,
    // The right teams in the wrong order. The seeds are compared in sequence, so this counts as
    // changed standings.
    act: (desk) => desk.session.team.startKnockout(seedsOf(desk).toReversed()),
    answer:
      'The standings changed (another desk entered or fixed a result) — check the knockout preview again, then start.',
  },
  {
    kind: 'brackets only',
    before: playBrackets,
    act: (desk) => desk.session.team.startKnockout(idsOf(desk)),
    answer: 'This event has no knockout — the standings decide it (Groups tab).',
  },
  {
    kind: 'brackets only',
    before: playBrackets,
    // Index 1 is Blue, while Red won every match and leads the standings.
    act: (desk) => desk.session.team.crownFromStandings(idsOf(desk)[1]!),
    answer: 'The standings changed (another desk entered or fixed a result) — check them again, then crown.',
  },
  {
    kind: 'Swiss',
    // The caller passes the number of teams its screen showed. Three against the four registered
    // stops the start.
    act: ({ session }) => session.team.startSwiss({ teams: 3, rounds: 2 }),
    answer:
      'The roster changed while every desk synced: 4 teams now (this screen showed 3). Check the rounds, then press Start again.',
  },
  {
    kind: 'Swiss',
    // The callback that resolves to false ends the start with this fixed word instead of a
    // sentence.
    act: ({ session }) => session.team.startSwiss({ teams: 4, rounds: 2, communityOf: async () => false }),
    answer: 'cancelled',
  },
  {
    kind: 'Swiss',
    before: ({ session }) => session.team.startSwiss({ teams: 4, rounds: 2 }),
    act: ({ session }) => session.team.pairSwissRound({ round: 2 }),
    answer:
      'Round 1 still has 2 open matches — a Swiss round is paired from the standings, so every result must be in first.',
  },
  {
    kind: 'Swiss',
    // Both matches end 1–1, which is final but has no winner, so the count in the answer is 2.
    async before(desk) {
      await desk.session.team.startSwiss({ teams: 4, rounds: 2 });
      finish(desk, 1, 1);
    },
    act: ({ session }) => session.team.pairSwissRound({ round: 2 }),
    answer: '2 results in round 1 are not a legal team score — fix them first.',
  },
  {
    kind: 'Swiss',
    // A count of 1.9 rounds is taken as 1, as the answer shows, so round 2 is already one too
    // many.
    async before(desk) {
      await desk.session.team.startSwiss({ teams: 4, rounds: 1.9 });
      finish(desk, 2, 0); // short, but it counts
    },
    act: ({ session }) => session.team.pairSwissRound({ round: 2 }),
    answer: 'All 1 Swiss rounds are paired — add a round first if you want another.',
  },
  {
    kind: 'knockout only',
    // Leaves out Red: three ids against four active teams.
    act: (desk) => desk.session.team.startStraightKnockout(idsOf(desk).slice(1)),
    answer: 'The team list changed on another desk — check the bracket preview again, then start.',
  },
  {
    kind: 'knockout only',
    before: (desk) => desk.session.team.startStraightKnockout(idsOf(desk)),
    act: ({ session }) => session.team.advanceKnockout(),
    answer: '2 matches still being played.',
  },
  {
    kind: 'knockout only',
    // A best of 3 ends at two wins, so 3–0 is not legal. finish then skips that match because it
    // is final and gives the other a legal 2–0, which leaves exactly one result to fix.
    async before(desk) {
      await desk.session.team.startStraightKnockout(idsOf(desk));
      void desk.session.team.setResult(matchesOf(desk)[0]!.id, 3, 0);
      finish(desk, 2, 0);
    },
    act: ({ session }) => session.team.advanceKnockout(),
    answer: '1 result is not a legal knockout score (2–0 or 2–1) — fix it first.',
  },
  {
    kind: 'brackets',
    before: playToFinal,
    act: ({ session }) => session.team.undoKnockout(),
    answer: 'Only an untouched knockout round 1 can be taken back.',
  },
  {
    kind: 'knockout only',
    // The point is undone and the score released at 0–0, yet the match has been in play. The
    // take-back must look beyond the score.
    async before(desk) {
      const { team, scoreDeltas, enterResult } = desk.session;
      await team.startStraightKnockout(idsOf(desk));
      const { id } = matchesOf(desk)[0]!;
      scoreDeltas([{ matchId: id, tapId: 'one', side: 'a', pts: 1 }]);
      scoreDeltas([{ matchId: id, tapId: 'two', undoOf: 'one' }]);
      void enterResult(id, 0, 0, false, undefined, undefined, { release: true });
    },
    act: ({ session }) => session.team.undoKnockout(),
    answer: 'A knockout match has already started — it can no longer be taken back.',
  },
  {
    kind: 'brackets',
    async before(desk) {
      desk.session.team.draw(1);
      await desk.session.team.startRoundRobin();
      recordBoard(desk);
    },
    act: ({ session }) => session.team.undoRoundRobin(),
    answer: 'A round-1 match has already started or has a score — it can no longer be taken back.',
  },
  {
    kind: 'knockout only',
    async before(desk) {
      await desk.session.team.startStraightKnockout(idsOf(desk));
      recordBoard(desk);
    },
    act: ({ session }) => session.team.undoKnockout(),
    answer: 'A knockout match has already started — it can no longer be taken back.',
  },
  {
    kind: 'brackets',
    // A final that has been played keeps its length, even though the event is not crowned yet.
    async before(desk) {
      await playToFinal(desk);
      finish(desk, 2, 1);
    },
    act: ({ session }) => session.team.setFinalBo(5),
    answer: 'The final has started — it stays best of 3.',
  },
  {
    kind: '5v5',
    act: ({ session }) => session.team.setFinalBo(5),
    answer: 'A 5v5 match is already best of 5.',
  },
];

test.each(REFUSALS)('$kind: $answer', async ({ kind, before, act, answer }) => {
  const desk = await deskWith(kind);
  await before?.(desk);
  // Read after the preparation, which appends ops of its own, so the comparison below sees only
  // what the refused action did.
  const { tip } = desk.session;
  expect(await act(desk)).toBe(answer);
  expect(desk.session.tip, 'nothing is appended').toBe(tip);
});

test('of two guarded actions pressed together the second is told to wait', async () => {
  const desk = await deskWith('brackets');
  const { team } = desk.session;
  team.draw(1);
  // The calls start in the same tick, and the first holds the lock while the others arrive. The
  // repeated start answers with its own busy text; setFinalBo passes none and gets the general
  // sentence.
  expect(await Promise.all([team.startRoundRobin(), team.startRoundRobin(), team.setFinalBo(5)])).toEqual([
    null,
    'Already starting — one moment.',
    'One moment — another action is running.',
  ]);
});

test('a roster as it was typed: blank members fall out, and captain and reserve stay who they were', async () => {
  const desk = await deskWith('brackets');
  // The captain and reserve numbers below are positions in this typed list, blank row included: 1
  // is Ana and 2 is Ben.
  const members = [{ name: ' ' }, { name: ' Ana ', handle: ' @@ana' }, { name: 'Ben', handle: ' ', deck: [] }];
  desk.session.team.addTeams([
    { id: 'one', name: ` ${'x'.repeat(50)}`, members, captain: 1, reserve: 2, logoUrl: ' ' },
    { id: 'two', name: 'Two', members, captain: 0, reserve: -1 },
  ]);
  const { players, teams } = eventOf(desk);
  // The name is trimmed first and then cut from 50 to 40 characters. The seeds continue after the
  // four teams already registered.
  expect(players.slice(4)).toMatchObject([{ displayName: 'x'.repeat(40), seed: 5 }, { seed: 6 }]);
  const [ana, ben] = teams!.one!.members;
  // Compared with toEqual, so Ben's blank handle and empty deck must be gone. Captain and reserve
  // are stored by member id, which is why dropping the blank row does not shift them.
  expect(teams!.one).toEqual({
    members: [
      { mid: ana!.mid, name: 'Ana', handle: '@ana' },
      { mid: ben!.mid, name: 'Ben' },
    ],
    captainMid: ana!.mid,
    reserveMid: ben!.mid,
  });
  // Position 0 is the blank member and -1 is nobody, so neither a captain nor a reserve may be
  // stored.
  expect(Object.keys(teams!.two!)).toEqual(['members']);
});

test('a team that leaves a round robin loses what is left by walkover, until it comes back', async () => {
  const desk = await deskWith('brackets');
  const { team } = desk.session;
  const [red] = idsOf(desk);
  team.draw(1);
  await team.startRoundRobin();
  // The open match of round 1 becomes a walkover at once. Round 2 is paired afterwards, with Red
  // already gone, and must give a walkover too.
  team.withdraw(red!, { reason: 'Left', annul: false, forfeitOpen: true });
  await team.pairNextRound({ round: 2 });
  const theirs = () =>
    eventOf(desk).rounds.map(({ matches }) =>
      matches.find((match) => [match.playerAId, match.playerBId].includes(red!))!,
    );
  expect(theirs()).toMatchObject([{ wo: true, status: 'final' }, { wo: true }]);

  // The three actions answer null, as if done, so only the unmoved tip shows that the walkover
  // ignored them.
  const { tip } = desk.session;
  for (const { id } of theirs()) {
    expect(await team.setResult(id, 3, 0)).toBeNull();
    expect(await team.forfeit(id, 'a', 'Late')).toBeNull();
    expect(await team.reopen(id)).toBeNull();
  }
  expect(desk.session.tip, 'a walkover takes no result').toBe(tip);

  // Coming back clears the walkover from both matches, the one that was open when Red left and the
  // one paired later, so they can be played.
  team.reinstate(red!);
  expect(findEntry(eventOf(desk), red!)).toMatchObject({ droppedRound: null });
  expect(theirs().map((match) => [match.status, match.wo])).toEqual([
    ['upcoming', undefined],
    ['upcoming', undefined],
  ]);
});

test('annulled, its matches to come are not played at all; a round without any match stands empty', async () => {
  const desk = await deskWith('brackets');
  const { team } = desk.session;
  team.draw(1);
  await team.startRoundRobin();
  const [match] = matchesOf(desk);
  // With both sides of one match gone, the two teams left have their only match against each other
  // in round 1. Nothing remains for rounds 2 and 3.
  for (const id of [match!.playerAId, match!.playerBId!]) team.withdraw(id, { reason: 'Cheated', annul: true });
  expect(await team.pairNextRound({ round: 2 })).toBeNull();
  // One call for round 2 brings the event to its full three rounds, the last two without matches.
  expect(
    eventOf(desk)
      .rounds.slice(1)
      .map((round) => round.matches.length),
  ).toEqual([0, 0]);
  expect(desk.session.audit).toEqual([]);
});

test('a forfeit is worth every board of a group match, and the boards that win a knockout match', async () => {
  const desk = await deskWith('brackets');
  const { team } = desk.session;
  // Sums a match up as points A, points B, status and the length of the forfeit reason, undefined
  // when there is no forfeit.
  const resultOf = (id: string) => {
    const { pointsA, pointsB, status } = findMatch(eventOf(desk), id)!;
    return [pointsA, pointsB, status, findTeamNote(eventOf(desk), id)?.forfeit?.reason.length];
  };
  const forfeitFirst = () => {
    const { id } = matchesOf(desk)[0]!;
    // The letter names the side that wins, so 'b' gives 0–3. The reason has 150 characters, to
    // show that it is cut to 120.
    void team.forfeit(id, 'b', 'x'.repeat(150));
    return id;
  };
  await playBrackets(desk);
  const group = forfeitFirst();
  expect(resultOf(group)).toEqual([0, 3, 'final', 120]);
  // Reopening takes the points and the forfeit note away together, and the match is live again
  // rather than upcoming.
  void team.reopen(group);
  expect(resultOf(group)).toEqual([0, 0, 'live', undefined]);
  forfeitFirst();
  finish(desk, 2, 1);
  void team.setResult(group, 1, 2);
  expect(resultOf(group), 'a typed result replaces it').toEqual([1, 2, 'final', undefined]);

  await team.startKnockout(seedsOf(desk));
  // A group match counts all three boards, hence 0–3 above. A best of 3 in the knockout is won
  // with two, hence 0–2 here.
  expect(resultOf(forfeitFirst())).toEqual([0, 2, 'final', 120]);
  finish(desk, 2, 0);
  await team.advanceKnockout();
  // Allowed here because the final is paired but not started. The forfeit below then counts three
  // boards, the wins needed in a best of 5.
  expect(await team.setFinalBo(5)).toBeNull();
  // The match for 3rd place is also knockout round 2, so the missing bracket is what singles out
  // the final.
  const final = eventOf(desk).rounds.find(
    (round) => round.roundNumber === 2 && round.stage === 'knockout' && !round.bracket,
  )!;
  void team.forfeit(final.matches[0]!.id, 'a', 'Late');
  expect(resultOf(final.matches[0]!.id)).toEqual([3, 0, 'final', 4]);
});

test('nobody waits in the knockout for a team that left after its last match', async () => {
  const desk = await deskWith('knockout only');
  const { team } = desk.session;
  await team.startStraightKnockout(idsOf(desk));
  finish(desk, 2, 0);
  const [first, second] = matchesOf(desk);
  const loserOf = ({ winnerId, playerAId, playerBId }: Match) => (winnerId === playerAId ? playerBId! : playerAId);
  // One finalist and one team bound for the match for 3rd place leave, so both new matches have
  // exactly one team present.
  for (const id of [first!.winnerId!, loserOf(second!)]) team.withdraw(id, { reason: 'DQ', annul: false });
  expect(await team.advanceKnockout()).toBeNull();
  const winners = eventOf(desk)
    .rounds.slice(1)
    .map((round) => round.matches[0]!.winnerId);
  // The winner of the second semifinal takes the final, and the loser of the first takes 3rd
  // place, without any result being entered.
  expect(winners, 'the final and the match for 3rd place').toEqual([second!.winnerId, loserOf(first!)]);
  expect(desk.session.audit).toEqual([]);
});

test('a board that the desk gives to the other side counts for it while a judge plays on', async () => {
  const desk = await deskWith('knockout only');
  const { team, scoreDeltas } = desk.session;
  await team.startStraightKnockout(idsOf(desk));
  const { id: matchId } = matchesOf(desk)[0]!;
  const score = () => {
    const { pointsA, pointsB } = findMatch(eventOf(desk), matchId)!;
    return [pointsA, pointsB];
  };
  const save = (n: number, winner: 'a' | 'b') => team.saveBoard(matchId, n, { a: 'x', b: 'y', winner });
  // The judge scores a point for side a with a tap, and the desk notes the same winner on the
  // board. Later saves change only the note, and the score must follow it.
  const judge = (n: number) => {
    scoreDeltas([{ matchId, tapId: `tap${n}`, side: 'a', pts: 1, judgeId: 'tobin' }]);
    save(n, 'a');
  };
  save(3, 'b');
  judge(1);
  // The board 3 winner is changed from b to a with no judge's point behind it, so the score stays
  // at the single point from board 1.
  save(3, 'a');
  expect(score(), 'board 3 is yet to be played').toEqual([1, 0]);
  // The point for board 1 moves across, turning 1–0 into 0–1. It is not added to the other side as
  // a second point.
  save(1, 'b');
  expect(score()).toEqual([0, 1]);
  judge(2);
  // Board 2 goes to b and then board 1 back to a, one board for either side, so 1–1. Correcting
  // one board must not disturb the other.
  save(2, 'b');
  save(1, 'a');
  expect(score()).toEqual([1, 1]);
  void team.setResult(matchId, 2, 1);
  // After the final 2–1 the same kind of correction no longer moves the points.
  save(1, 'b');
  expect(score(), 'a final result is corrected as a whole').toEqual([2, 1]);
});

test('a new team event plays by the rules of its size', async () => {
  const three = eventOf(await deskWith('brackets'));
  expect(three.format).toEqual({ ...TEAM_FORMAT_3V3, bdAfterPd: 'decides' });
  // Two wins decide three boards and three wins decide five, so the number needed follows the team
  // size.
  expect(three.config).toMatchObject({ topCut: 8, scoring: { firstTo: 2 } });
  const five = eventOf(await deskWith('5v5'));
  expect(five.format).toMatchObject({ teamSize: 5, bdAfterPd: 'decides', clinchRule: 'order' });
  expect(five.config.scoring.firstTo).toBe(3);
});

test('players whom another laptop added offline stand beside the teams, and the event stays theirs', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Team Cup', defaultTournamentConfig());
  await hall.pass(5000);
  await south.session.openCloud(id);
  await south.setOnline(false);
  south.session.registerPlayer('Ana');
  north.session.updateConfig(defaultTournamentConfig({ swissRounds: 4 }));
  // Allowed although Ana exists, because north has not heard of her: south registered her offline.
  // The same conversion is refused once the desk knows of a player.
  expect(await north.session.team.convertToTeams({ size: 3 })).toBeNull();
  north.session.team.addTeams([{ name: 'Red', members: [{ name: 'Red One' }] }]);
  await south.setOnline(true);
  await hall.pass(20_000);
  for (const desk of [north, south]) {
    const { format, players, teams } = eventOf(desk);
    expect(format?.teamSize).toBe(3);
    // Both laptops must agree on the same order and on who has a team record. Ana is kept as an
    // entry without one.
    expect(players.map(({ id: entry, displayName }) => [displayName, entry in teams!])).toEqual([
      ['Ana', false],
      ['Red', true],
    ]);
    expect(desk.session.audit).toEqual([]);
  }
});

test('a board that another laptop recorded before it heard of the take-back stands under "Not counted"', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Team Cup', defaultTournamentConfig());
  const { team } = north.session;
  team.makeTeamEvent();
  team.addTeams(NAMES.map((name) => ({ name, members: [] })));
  team.draw(1);
  expect(await team.startRoundRobin()).toBeNull();
  const [match] = matchesOf(north);
  // The lineup is in the log before south opens the event, so both desks share the first pairing
  // when south goes offline.
  team.setLineup(match!.id, ['x'], ['y']);
  await hall.pass(5000);
  await south.session.openCloud(id);
  await south.setOnline(false);
  // Recorded on the first pairing, while north takes that round back and pairs it again below.
  recordBoard(south);
  expect(team.undoRoundRobin(), 'a lineup alone is no start').toBeNull();
  // The same draw again: the match has the same id, and nothing in it.
  expect(await team.startRoundRobin()).toBeNull();
  await south.setOnline(true);
  await hall.pass(20_000);
  for (const desk of [north, south]) {
    // The 0–1 is the single board that recordBoard gives to side b. Both desks list it separately
    // from the match, which has the same id.
    expect(desk.session.notCounted).toMatchObject([{ matchId: match!.id, a: 0, b: 1, final: false }]);
  }
  // A final result entered for that match settles the matter, and the list is empty again.
  await team.setResult(match!.id, 0, 3);
  expect(north.session.notCounted).toEqual([]);
});
