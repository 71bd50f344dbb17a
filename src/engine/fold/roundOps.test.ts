/*
 * Checks when a round may be paired, stepped back, unpaired or followed by a crown, and what the
 * desk is told otherwise. Small builders set up a Swiss, a round robin, a team event or a straight
 * bracket with the same four players. A test then appends an op that fits or doesn't fit the event
 * and compares the exact reports and the rounds that stand. Options such as kd, sb, after and r1
 * say what a pairing was built on, and tests override them to play a desk with another view.
 */
import { describe, expect, test } from 'vitest';
import { newDesk, type TestDesk } from '../../../tests/kit/newDesk';
import type { Round } from '../model/event';
import { builtOnMarker } from '../ops/builtOnMarker';
import { TEAM_FORMAT_3V3 } from '../team/teamFormatPreset';

const four = ['ana', 'ben', 'cem', 'dia'];
/**
 * Already has round 1, under a fixed id that tests can name. The other builders start with no
 * rounds.
 */
const swiss = () =>
  newDesk()
    .register(...four)
    .pairRound({ roundId: 'r1' });
const roundRobin = () =>
  newDesk()
    .append('SET_PHASES', { patch: { first: 'rr' } })
    .register(...four);
const teams = () =>
  newDesk()
    .append('SET_FORMAT', { patch: TEAM_FORMAT_3V3 })
    .register(...four);
const straight = () => {
  const desk = newDesk().register(...four);
  // The op takes a whole config, so the current one is spread and only bracketOnly changes.
  return desk.append('UPDATE_CONFIG', { config: { ...desk.event.config, bracketOnly: true } });
};
/**
 * The bare minimum, with no word on what it was built on. Rows add the one field they are about.
 */
const pairing = { roundId: 'new', roundNumber: 1, pairings: [] };
const refused = (reason: string) => [`structural_conflict: pairing refused — ${reason}`];

test('a pairing becomes a round whose byes are won', () => {
  // Three players leave cem without an opponent. The bye is final and won from the start, while
  // the real match waits for a result.
  const desk = newDesk().register('ana', 'ben', 'cem').pairRound({ roundId: 'r', blind: false });
  expect(desk.latestRound).toEqual({
    id: 'r',
    tournamentId: 'event',
    roundNumber: 1,
    stage: 'swiss',
    status: 'live',
    matches: [
      expect.objectContaining({ playerAId: 'ana', playerBId: 'ben', status: 'upcoming', winnerId: null, bestOf: 7 }),
      expect.objectContaining({ playerAId: 'cem', playerBId: null, isBye: true, status: 'final', winnerId: 'cem' }),
    ],
  });
});

describe('a pairing is refused when it was built on something else', () => {
  // Each row gives a desk, the op to refuse and the full list of reports. The first report doubles
  // as the name of the test.
  test.each<{ desk: TestDesk; pair: (desk: TestDesk) => unknown; told: string[] }>([
    {
      desk: swiss(),
      // The round id is new, so it is the round number that clashes.
      pair: (desk) => desk.append('PAIR_ROUND', pairing),
      told: ['structural_conflict: swiss round 1 already paired'],
    },
    {
      // One laptop starts a double elimination while the other starts a single one.
      desk: straight().startKnockout({ bracket: 'winners' }),
      pair: (desk) => desk.startKnockout(),
      told: ['structural_conflict: knockout round 1 already paired'],
    },
    {
      desk: teams().pairRound(),
      // Round 1 stands and number 2 is next in order, which leaves the lack of a team pairing as
      // the reason.
      pair: (desk) => desk.appendRaw('PAIR_ROUND', { ...pairing, roundNumber: 2 }),
      told: refused('not a team pairing in a team event (an older console?) (swiss round 2)'),
    },
    {
      desk: roundRobin(),
      // ph says which kind of first phase the pairing was built for.
      pair: (desk) => desk.append('PAIR_ROUND', { ...pairing, ph: 'swiss' }),
      told: refused("not built for this event's format (built for a Swiss) (swiss round 1)"),
    },
    {
      desk: roundRobin(),
      // A single empty group doesn't pass as a draw.
      pair: (desk) => desk.append('PAIR_ROUND', { ...pairing, ph: 'rr', groups: [[]] }),
      told: refused("a round robin's round 1 carries its draw (swiss round 1)"),
    },
    {
      desk: newDesk(),
      pair: (desk) => desk.append('PAIR_ROUND', { ...pairing, ph: 'rr' }),
      told: refused(
        'built for a round robin, but this event has no first phase (its format was changed) (swiss round 1)',
      ),
    },
    {
      desk: straight(),
      // This row and the next reach a straight bracket in two ways, by config and by team format,
      // and the wording differs: Swiss rounds here, group rounds there.
      pair: (desk) => desk.pairRound(),
      told: refused('this event is a straight bracket with no Swiss rounds (swiss round 1)'),
    },
    {
      desk: teams().append('SET_FORMAT', { patch: { koOnly: true } }),
      pair: (desk) => desk.pairRound(),
      told: refused('this event is a straight bracket with no group rounds (swiss round 1)'),
    },
    {
      desk: swiss(),
      // A null after says that nothing came before the knockout, but r1 stands.
      pair: (desk) => desk.startKnockout({ after: null }),
      told: refused("a straight bracket's start, but this event's Swiss has begun (knockout round 1)"),
    },
    {
      desk: swiss(),
      // r1 is the id of the first round that the pairing was built on; here it names one the event
      // doesn't have.
      pair: (desk) => desk.pairRound({ r1: 'gone' }),
      told: refused("built on round 1 gone, which did not stand (this event's round 1: r1) (swiss round 2)"),
    },
    {
      desk: teams().append('SET_CLINCH_RULE', { clinchRule: 'order' }),
      pair: (desk) => desk.startKnockout({ cr: undefined }),
      told: refused("built without this event's clinch rule — an older console? (knockout round 1)"),
    },
    {
      // The other desk's round 2 was refused, and it went on from there.
      desk: swiss()
        .pairRound({ roundId: 'r2' })
        .append('PAIR_ROUND', { ...pairing, roundId: 'theirs', roundNumber: 2 }),
      // Round 2 is taken by r2, so theirs was refused. A round 3 that follows theirs is refused as
      // well, though its number would fit.
      pair: (desk) => desk.pairRound({ after: 'theirs' }),
      told: [
        'structural_conflict: swiss round 2 already paired',
        ...refused('built on a round whose own pairing was refused (swiss round 3)'),
      ],
    },
  ])('$told.0', ({ desk, pair, told }) => {
    // Taken before the op, since some rows start with rounds and others with none.
    const { length } = desk.event.rounds;
    pair(desk);
    expect(desk.told).toEqual(told);
    expect(desk.event.rounds).toHaveLength(length);
  });
});

test('a round that was stepped back is paired again, only by desks that know', () => {
  const desk = swiss().finishRound().pairRound({ roundId: 'r2' });
  desk.append('STEP_BACK_ROUND', { roundId: 'r2', roundNumber: 2 });
  // Matches of the round are kept by match id after the step back, with the round they came from.
  expect(desk.result.steppedBack).toMatchObject({ 'r2-1': { roundId: 'r2', match: { status: 'upcoming' } } });
  // Four pairings that don't fit: two with an epoch from before the step back, one that follows
  // the round taken away, and one that skips number 2.
  desk.pairRound({ sb: 0 }).pairRound({ sb: undefined }).pairRound({ after: 'r2' }).pairRound({ roundNumber: 3 });
  expect(desk.told).toEqual([
    ...refused('built before step-back 1 (its epoch: 0) (swiss round 2)'),
    ...refused('built before step-back 1 (its epoch: none) (swiss round 2)'),
    ...refused('built on an out-of-date view after a step-back (swiss round 2)'),
    'structural_conflict: swiss round 3 paired out of order after a step-back',
  ]);
  // With the same id the matches return to the round and leave steppedBack, but the step back
  // itself stays on record in stepBacks.
  desk.pairRound({ roundId: 'r2' });
  expect(desk.event.rounds.map(({ id }) => id)).toEqual(['r1', 'r2']);
  expect(desk.result).toMatchObject({ stepBacks: [{ roundId: 'r2', roundNumber: 2 }] });
  expect(desk.result.steppedBack, 'its matches are back').toBeUndefined();
});

// Each desk has a second round to step back, and one fact that forbids it. In the round robin that
// round is even the newest.
test.each<{ desk: TestDesk; reason: string }>([
  { desk: roundRobin().pairRound().pairRound(), reason: 'a round robin never steps back' },
  { desk: swiss().pairRound().pairRound(), reason: 'swiss round 3 is newer — only the newest swiss round steps back' },
  { desk: swiss().pairRound().startKnockout(), reason: 'a knockout round exists' },
  { desk: swiss().pairRound().append('CROWN_CHAMPION', { playerId: 'ana' }), reason: 'the event is completed' },
  { desk: swiss().pairRound().append('SET_BROADCAST', { stage: 'cut' }), reason: 'the cut was announced' },
])('no step back: $reason', ({ desk, reason }) => {
  // The second round of the event, which in the Swiss with three rounds is no longer the newest.
  const { id: roundId } = desk.event.rounds[1]!;
  desk.append('STEP_BACK_ROUND', { roundId, roundNumber: 2 });
  expect(desk.told).toEqual([`structural_conflict: step-back of round ${roundId} refused — ${reason}`]);
});

test('round 1 may be shuffled again while it is the only one, even with results', () => {
  // A final of 4-1 is already in, and the round still goes.
  const desk = swiss().final(1, '4-1').append('UNPAIR_ROUND', { roundId: 'r1' });
  expect(desk.event.rounds).toEqual([]);
  desk.pairRound({ roundId: 'again' }).pairRound().append('UNPAIR_ROUND', { roundId: 'again' });
  // Two rounds stand here, yet the report is about the format, so that check comes before the one
  // for a single round.
  desk.append('UNPAIR_ROUND', { roundId: 'again', ph: 'rr' }).append('UNPAIR_ROUND', { roundId: 'r1' });
  expect(desk.told).toEqual([
    'structural_conflict: round again is not the only round — round 2+ is paired, the event is locked',
    "structural_conflict: unpair of round again refused — not built for this event's format (its format was changed)",
    'orphan: no round r1',
  ]);
});

test('the start of a knockout can be taken back until somebody plays', () => {
  // One tap is enough to put a match in play; no result is needed.
  const bracket = straight().startKnockout({ roundId: 'ko', after: null }).tap(1, 'a', { tapId: 't' });
  bracket.append('UNPAIR_ROUND', { roundId: 'ko', bracket: true });
  expect(bracket.told).toEqual(['structural_conflict: knockout round ko can no longer be undone — a match is in play']);

  // Nobody has played yet, so the knockout goes and the group round remains. Started again under
  // the same id and played to 2-0, it has to stay.
  const team = teams().pairRound().startKnockout({ roundId: 'ko' }).append('UNPAIR_ROUND', { roundId: 'ko' });
  expect(team.event.rounds).toHaveLength(1);
  team.startKnockout({ roundId: 'ko' }).final(1, '2-0').append('UNPAIR_ROUND', { roundId: 'ko' });
  expect(team.told).toEqual([
    'structural_conflict: knockout round ko has a match in play — it can no longer be undone',
  ]);
});

describe('a knockout that two desks drew differently', () => {
  const OTHER = 'built on another draw of the knockout';
  // Four players make two semifinals, and with both finished the next round is the final.
  const semifinals = () => straight().startKnockout({ after: null }).finishRound();
  // Without a kd the crown says nothing about the draw it was built on.
  const crown = (desk: TestDesk, kd?: number) => desk.append('CROWN_CHAMPION', { playerId: 'ana', kd });

  test('goes on from the draw that stands, and ends with it', () => {
    const desk = semifinals();
    // Both the final and the crown claim another draw, so neither takes effect and no champion is
    // set yet.
    crown(desk.pairRound({ kd: 1 }), 1);
    expect(desk.told).toEqual([
      ...refused(`${OTHER} (knockout round 2)`),
      `structural_conflict: crown refused — ${OTHER}`,
    ]);
    // Now both match the draw that stands. The number of reports stays at 2, so these two ops
    // added none.
    crown(desk.pairRound(), builtOnMarker(desk.event).kd);
    expect([desk.event.rounds.length, desk.result.championId, desk.told.length]).toEqual([2, 'ana', 2]);
  });

  test('ends with no crown whose knockout is missing', () => {
    // A kd is given, but there is only a Swiss round and no knockout it could belong to.
    expect(crown(swiss(), 1).told).toEqual([`structural_conflict: crown refused — ${OTHER}`]);
  });

  test('takes what an older build made', () => {
    // Neither the final nor the crown names a draw, and both are accepted.
    expect(crown(semifinals().pairRound({ kd: undefined })).told).toEqual([]);
  });

  test('keeps a later round whose first one was taken back, and then only that first one fits', () => {
    const desk = teams().startKnockout({ roundId: 'ko' });
    const { event } = desk;
    // Read while the first round still stands, because the round 2 below has to carry the marker
    // of that draw.
    const { kd } = builtOnMarker(event);
    desk.append('UNPAIR_ROUND', { roundId: 'ko' }).pairRound({ stage: 'knockout', roundNumber: 2, kd });
    // This event was taken before the unpair and still holds the first round, so its pairings can
    // be sent again.
    const [{ matches }] = event.rounds as [Round];
    const pairings = matches.map(({ id: matchId, playerAId, playerBId }) => ({ matchId, playerAId, playerBId }));
    // The same pairs in reverse order count as another draw and are refused; in the old order they
    // fit.
    desk.startKnockout({ roundId: 'ko', pairings: pairings.toReversed() }).startKnockout({ roundId: 'ko', pairings });
    expect(desk.told).toEqual(refused(`${OTHER} (knockout round 1)`));
    // Rounds are listed as they came in, so the returned first round stands after round 2.
    expect(desk.event.rounds.map(({ roundNumber }) => roundNumber)).toEqual([2, 1]);
  });

  test('keeps no round without the one before it, which had given way, also once it is drawn as that one was', () => {
    // This kd comes from a desk with the default bracket, while the desk below draws a winners
    // bracket, so the two don't match.
    const { kd } = builtOnMarker(teams().startKnockout().event);
    const desk = teams().startKnockout({ roundId: 'ko', bracket: 'winners' });
    const playOn = (roundNumber: number) => desk.pairRound({ stage: 'knockout', roundNumber, kd });
    playOn(2).append('UNPAIR_ROUND', { roundId: 'ko' });
    // The new start gives the draw that kd belongs to, but round 2 was refused and doesn't come
    // back with it.
    playOn(3).startKnockout();
    // The last round 3 matches the draw at last and is still refused, since no round 2 stands
    // before it. That makes one refusal for round 2 and two for round 3.
    expect(playOn(3).told).toEqual([2, 3, 3].flatMap((round) => refused(`${OTHER} (knockout round ${round})`)));
  });
});
