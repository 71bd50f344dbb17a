/*
 * Sends ops through a test desk and compares the event that comes out with the reports given on
 * the way. The desk keeps its log, so each append builds on the earlier ones and the order of the
 * calls is part of what is tested. The reports are compared as a whole list, so an unexpected one
 * fails a test just as a missing one does.
 */
import { expect, test } from 'vitest';
import { newDesk, type TestDesk } from '../../../tests/kit/newDesk';
import { TEAM_FORMAT_3V3 } from '../team/teamFormatPreset';

const four = ['ana', 'ben', 'cem', 'dia'];
/**
 * The format has to come before the entries, since setFormat refuses once players are registered.
 * It is a function because append changes the desk: each test needs one of its own.
 */
const teams = () =>
  newDesk()
    .append('SET_FORMAT', { patch: { teamSize: 3 } })
    .register(...four);

test('an event becomes one of teams only while it is empty', () => {
  // The phases are set first so that the change to a team event has something to delete.
  const desk = newDesk()
    .append('SET_PHASES', { patch: { first: 'rr' } })
    .append('SET_FORMAT', { patch: { advance: 4 } });
  expect(desk.event.format).toEqual({ ...TEAM_FORMAT_3V3, advance: 4 });
  expect(desk.event).not.toHaveProperty('phases');

  const solo = newDesk().register('ana').append('SET_FORMAT', { patch: {} });
  expect(solo.told).toEqual(['structural_conflict: team format refused — players are already registered']);
  // Another desk had paired single players before it heard of the format, which comes first in the order.
  const late = newDesk().appendRaw('PAIR_ROUND', { roundId: 'r', roundNumber: 1, pairings: [] }, { lamport: 5 });
  // Appended second, but lamport 1 sorts before 5. No round exists yet when the format is folded,
  // so the refusal can only come from fold.concurrency.soloPaired.
  late.appendRaw('SET_FORMAT', { patch: {} }, { lamport: 1 });
  expect(late.told).toEqual(['structural_conflict: team format refused — rounds are already paired as a solo event']);
});

test('settings freeze as rounds are paired, one by one', () => {
  const desk = teams().pairRound();
  // Paired rounds freeze teamSize, boards and groups, yet only teamSize is reported: boards is 3
  // already, and null for absent groups changes nothing. warnLimit and advance are still open and
  // go through.
  desk.append('SET_FORMAT', { patch: { teamSize: 5, warnLimit: 2, boards: 3, groups: null, advance: 4 } });
  expect(desk.event.format).toMatchObject({ teamSize: 3, warnLimit: 2, advance: 4 });
  // Now advance is frozen too and stays at 4. The place rule has no freeze, so koPlaces arrives
  // without a report.
  desk.startKnockout().append('SET_FORMAT', { patch: { drawId: 'x', advance: 1, rankChain: [] } });
  desk.append('SET_RANK_RULE', { bdAfterPd: 'decides' }).append('SET_PLACE_RULE', { koPlaces: 'round' });
  expect(desk.told).toEqual([
    'ignored: team format frozen: teamSize (rounds are paired)',
    'ignored: team format frozen: drawId (round 1 carries the draw), advance (the knockout is paired), rankChain (the knockout is paired)',
    'ignored: rank rule frozen: bdAfterPd (the knockout is paired)',
  ]);
  expect(desk.event.format!.koPlaces).toBe('round');
});

// A row without phases expects the event to end up with none. told also covers the ops that built
// the desk, so those must pass without a report.
test.each<{ desk: TestDesk; patch: object; team?: true; told: string[]; phases?: object }>([
  { desk: newDesk(), patch: { first: 'rr', brackets: 2 }, told: [], phases: { first: 'rr', ko: true, brackets: 2 } },
  {
    desk: newDesk(),
    patch: { first: 'swiss' },
    told: ['ignored: unknown op type SET_PHASES — this bundle cannot run a solo Swiss in phases'],
  },
  {
    desk: newDesk(),
    patch: { first: 'swiss' },
    team: true,
    told: [
      'structural_conflict: phases refused — a 3v3 first phase, but the 3v3 format was refused (the event stayed solo)',
    ],
  },
  { desk: newDesk(), patch: { ko: false }, told: ['ignored: phases ignored — no first phase to patch'] },
  {
    desk: teams().pairRound(),
    patch: { first: 'rr' },
    told: ['structural_conflict: phases refused — rounds are already paired'],
  },
  {
    desk: teams(),
    patch: { first: 'swiss', ko: false, drawId: 'x', advance: 2 },
    told: ['ignored: phases frozen: advance (not used by a team event), drawId (not used by a team event)'],
    phases: { first: 'swiss', ko: false },
  },
  {
    desk: newDesk()
      .append('SET_PHASES', { patch: { first: 'rr' } })
      .register(...four)
      .pairRound(),
    patch: { first: null },
    told: ['ignored: phases frozen: rounds are paired'],
    phases: { first: 'rr', ko: true },
  },
  {
    desk: newDesk()
      .append('SET_PHASES', { patch: { first: 'rr' } })
      .register(...four)
      .pairRound(),
    patch: { ko: false, brackets: 2, drawId: 'x', advance: 2 },
    told: ['ignored: phases frozen: brackets (round 1 carries the draw), drawId (round 1 carries the draw)'],
    phases: { first: 'rr', ko: false, advance: 2 },
  },
])('first phase $patch: $told', ({ desk, patch, team, told, phases }) => {
  desk.append('SET_PHASES', { patch, ...(team && { team }) });
  expect(desk.event.phases).toEqual(phases);
  expect(desk.told).toEqual(told);
});

test('round 1 of a team event brings its draw into the format', () => {
  const groups = [
    ['ana', 'ben'],
    ['cem', 'dia'],
  ];
  // The groups and the drawId come in with the pairing here, not through SET_FORMAT, which can no
  // longer change them once round 1 stands.
  expect(teams().pairRound({ groups, drawId: 'draw' }).event.format).toMatchObject({ groups, drawId: 'draw' });
});

test('notes of one judge on a board count in the order in which the judge wrote them', () => {
  const desk = teams().pairRound({ roundId: 'r' });
  // The value pa shows which note won, and o is the place of a note in the order of its judge.
  const write = (jid: string, o: number, pa: number) =>
    desk.append('TEAM_NOTE', { matchId: 'r-1', board: { n: 1, a: 'x', b: 'y', pa }, jid, o });
  // Order 3 arrives after order 5 of the same judge and is ignored, so pa stays at 4.
  write('jo', 5, 4);
  write('jo', 3, 1);
  expect(desk.event.teamNotes!['r-1']!.boards!['1']!.pa).toBe(4);
  // Orders are compared within one judge only: kim's 1 counts although jo has already reached 5,
  // and kim becomes the writer of the board.
  write('kim', 1, 2);
  expect(desk.event.teamNotes!['r-1']!.boards!['1']!.pa).toBe(2);
  expect(desk.result.boardWriters).toEqual({ 'r-1': { 1: 'kim' } });
  // This note has a board number but no board, so it writes nothing and only raises jo's order on
  // board 1 to 9. The next note with 8 is therefore stale, and kim's 2 stands.
  desk.append('TEAM_NOTE', { matchId: 'r-1', jid: 'jo', o: 9, nb: 1 });
  write('jo', 8, 3);
  expect(desk.told).toEqual([
    'ignored: stale board note: board 1 — judge jo already sent a later one',
    "ignored: refused board note: board 1 — judge jo's order kept",
    'ignored: stale board note: board 1 — judge jo already sent a later one',
  ]);
  // Clearing the only board leaves nothing in the note, so the note goes, and the writer of the
  // board with it.
  desk.append('TEAM_NOTE', { matchId: 'r-1', board: { n: 1, clear: true } });
  expect(desk.event.teamNotes, 'an empty note goes').toEqual({});
  expect(desk.result.boardWriters).toBeUndefined();
});

test('a later lineup of somebody else is kept beside the first', () => {
  const desk = teams().pairRound({ roundId: 'r' });
  const lineup = (a: string[], by?: string) => desk.append('TEAM_NOTE', { matchId: 'r-1', lineup: { a, b: [] }, by });
  lineup(['x'], 'Jo');
  // The same lineup from another person is no contradiction and leaves no reentry.
  lineup(['x'], 'Kim');
  expect(desk.event.teamNotes!['r-1']).toEqual({ lineup: { a: ['x'], b: [] } });
  // A different lineup with a name goes beside the first one, which still counts.
  lineup(['z'], 'Kim');
  expect(desk.event.teamNotes!['r-1']).toMatchObject({ lineup: { a: ['x'] }, reentry: { a: ['z'], by: 'Kim' } });
  // Without a name the lineup replaces the first one and settles the open reentry.
  lineup(['z']);
  expect(desk.event.teamNotes!['r-1']).toEqual({ lineup: { a: ['z'], b: [] } });
});

test('a team that withdrew from a round robin and comes back plays its open matches', () => {
  const desk = teams()
    .pairRound()
    .append('SET_TEAM', {
      teamId: 'ana',
      patch: { withdrawal: { reason: 'ill', annul: false }, logoUrl: 'logo' },
    });
  desk.append('WALKOVER', { playerId: 'ana', on: true });
  expect(desk.event.rounds[0]!.matches.some((match) => match.wo)).toBe(true);
  // Null takes only the withdrawal away, and the logo stays. With it goes the reason for the
  // walkover, so the matches open again. The op for the unknown team x leaves no record in teams.
  desk
    .append('SET_TEAM', { teamId: 'ana', patch: { withdrawal: null } })
    .append('SET_TEAM', { teamId: 'x', patch: {} });
  expect(desk.event.rounds[0]!.matches.some((match) => match.wo)).toBe(false);
  expect(desk.event.teams).toEqual({ ana: { members: [], logoUrl: 'logo' } });
  expect(desk.told).toEqual(['orphan: no team entry x']);
});
