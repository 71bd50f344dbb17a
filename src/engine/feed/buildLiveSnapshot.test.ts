/*
 * Checks the public live document as a whole, from short event stories written as text. The first
 * group covers 1v1 events from the empty table to the crowned champion, the second covers team
 * events with their boards, award race and recap. Both go through one helper that fills in neutral
 * options, so a test names just the options it is about. The last table checks the board heat rule
 * directly, without an event.
 */
import { describe, expect, test } from 'vitest';
import { eventWhere, type Story } from '../../../tests/kit/eventWhere';
import { finishesOf, teamEventWhere } from '../../../tests/kit/teamEventWhere';
import type { EventState } from '../model/event';
import { buildLiveSnapshot } from './buildLiveSnapshot';
import type { LiveSnapshotOptions } from './liveSnapshot';
import { boardHeat } from './liveTeamExtras';

function snapshotOf(event: EventState, options: Partial<LiveSnapshotOptions> = {}) {
  // The fixed time keeps the document the same on each run. The caller's options are spread last,
  // so they replace these defaults.
  const updatedAt = '2026-03-01T10:00:00.000Z';
  return buildLiveSnapshot(event, {
    slug: 's',
    championId: null,
    broadcast: null,
    awards: true,
    org: null,
    updatedAt,
    ...options,
  });
}

const standingsOf = (snapshot: ReturnType<typeof snapshotOf>) =>
  snapshot.standings.map((row) => `${row.rank} ${row.name} ${row.points}`);

describe('1v1 events', () => {
  // Ben loses to ana in the Swiss round but beats her 4-3 in the final, so the leader of the first
  // phase and the champion are different players.
  const cup: Story = {
    players: 'ana ben cem dia',
    entries: { ana: { accountHandle: 'ace', avatarUrl: 'ana.png' } },
    config: { swissRounds: 1, topCut: 4, placements: 8 },
    swiss: ['ana 4-1 ben, cem 4-2 dia'],
    knockout: ['winners 1: ana 4-1 dia, cem 2-4 ben', 'winners 2: ana 3-4 ben', 'bronze 2: dia 4-0 cem'],
  };

  test('before the first round there is a table and nothing else', () => {
    const snapshot = snapshotOf(eventWhere({ players: 'ana ben' }));
    expect(snapshot).toMatchObject({ phase: 'swiss', currentRound: null, bracket: null, champion: null });
    expect(standingsOf(snapshot)).toEqual(['1 ana 0', '2 ben 0']);
    // Comparing the key list pins both the order of the fields and their absence: history, recap,
    // race and the like must not appear even as undefined.
    expect(Object.keys(snapshot)).toEqual(
      'slug name updatedAt phase currentRound standings champion championRecord championFinal firstTo org bracket'.split(
        ' ',
      ),
    );
  });

  test('a crowned event tells its whole story', () => {
    const event = eventWhere(cup);
    // One xtreme and one spin for ana, which come back in her recap's finishes below. No other
    // match here is given any finishes.
    event.rounds[0]!.matches[0]!.finishesA = finishesOf('xs');
    const snapshot = snapshotOf(event, { championId: 'ben', broadcast: 'knockout' });
    // The champion's record counts the knockout alone: ben's 1-4 Swiss loss is not in the 2-0. The
    // 11 of the league MVP equals ana's points over her matches, 4 + 4 + 3.
    expect(snapshot).toMatchObject({
      phase: 'complete',
      currentRound: { label: 'Final', matches: [{ aName: 'ana', scoreB: 4, winner: 'B', aAvatar: 'ana.png' }] },
      champion: 'ben',
      championRecord: { wins: 2, losses: 0 },
      championFinal: { scoreFor: 4, scoreAgainst: 3, opponent: 'ana' },
      cutReveal: false,
      awarded: 8,
      bracket: { format: 'single', size: 4, winners: [{ label: 'Semifinals' }, { label: 'Final' }] },
      awards: {
        known: 12,
        list: [{ k: 'league_mvp', v: 11, w: [{ n: 'ana', s: 1, bt: 2, av: 2 }] }, { k: 'finals_mvp' }, {}, {}],
      },
    });
    expect(snapshot.history).toBeUndefined();
    // Dia and cem both lost their semifinal; the bronze match, 4-0 for dia, puts her third.
    expect(snapshot.recap?.map((row) => `${row.place} ${row.name}`)).toEqual(['1 ben', '2 ana', '3 dia', '4 cem']);
    // Scores in the run are seen from ana's side, so the lost final reads 3 to 4. A key with an
    // undefined value would pass `toEqual`, so this does not prove that such keys are missing.
    expect(snapshot.recap?.[1]).toEqual({
      place: 2,
      name: 'ana',
      seed: 1,
      handle: 'ace',
      avatar: 'ana.png',
      run: [
        { r: 'Swiss R1', vs: 'ben', sf: 4, sa: 1, o: 'w' },
        { r: 'Semifinals', vs: 'dia', sf: 4, sa: 1, o: 'w' },
        { r: 'Final', vs: 'ben', sf: 3, sa: 4, o: 'l' },
      ],
      finishes: { spin: 1, over: 0, burst: 0, xtreme: 1 },
    });
  });

  test('while the cut is held back nothing shows the bracket', () => {
    // The event already holds its full knockout; the broadcast option alone has to keep it out of
    // the document.
    const snapshot = snapshotOf(eventWhere(cup), { broadcast: 'cut' });
    expect(snapshot).toMatchObject({
      phase: 'swiss',
      currentRound: { label: 'Swiss Round 1' },
      bracket: null,
      cutReveal: true,
    });
  });

  test('the last eight rounds before the current one; byes, ghosts and finish codes', () => {
    // Round 11 is the current one, so the eight before it are 3 to 10, and rounds 1 and 2 fall out
    // of the history.
    const swiss = Array.from({ length: 11 }, () => 'ana 4-0 ben, cem bye, dia 4-2 __ghost__');
    const event = eventWhere({ players: 'ana ben cem dia __ghost__', swiss });
    // Ten spins must still fit one digit of the code, so the count stops at 9 and gives "9000".
    Object.assign(event.rounds[10]!.matches[0]!, { finishesA: finishesOf('s'.repeat(10)), finishesB: finishesOf('p') });
    const { history, currentRound, standings } = snapshotOf(event);
    expect(history?.map((round) => round.label)).toEqual([3, 4, 5, 6, 7, 8, 9, 10].map((n) => `Swiss Round ${n}`));
    expect(currentRound?.matches).toMatchObject([
      { fA: '9000', fB: '0000', xtA: 0 },
      { aName: 'cem', bName: null, bSeed: null, winner: 'A', isBye: true },
      { bName: 'Bye', bSeed: null },
    ]);
    expect(standings.map((row) => row.name)).not.toContain('Bye');
  });

  test('two groups are listed one after the other, each with its own ranks', () => {
    const event = eventWhere({
      players: 'ana ben cem dia',
      groups: ['ana cem', 'ben dia'],
      swiss: ['ana 1-4 cem, ben 4-0 dia'],
    });
    // Stamps each match with its group index. This works because the matches stand in the same
    // order as the groups: the first belongs to A, the second to B.
    event.rounds[0]!.matches.forEach((match, g) => Object.assign(match, { g }));
    const snapshot = snapshotOf(event);
    expect(standingsOf(snapshot)).toEqual(['1 A · cem 1', '2 A · ana 0', '1 B · ben 1', '2 B · dia 0']);
    expect(snapshot).toMatchObject({
      currentRound: { label: 'Round robin · Round 1', matches: [{ group: 'A' }, { group: 'B' }] },
      stages: { first: 'rr', ko: false, brackets: 2 },
    });
    // In a round robin the `buchholz` field carries the game difference: cem won 4-1, which makes
    // 3.
    expect(snapshot.standings[0]).toMatchObject({ group: 'A', buchholz: 3 });
  });

  // "dia v cem" has no score and so stays open, which brings the losers round forward although a
  // winners round is there too. In the second case both rounds are finished, and the one standing
  // later in the event wins.
  test.each([
    {
      last: ['losers 1: dia v cem', 'winners 2: ana 4-0 ben'],
      label: 'Losers Round 1',
      because: 'it has open matches',
    },
    { last: ['winners 4: ana 4-0 ben', 'losers 2: dia 4-0 cem'], label: 'Losers Final', because: 'it was paired last' },
  ])('of the two brackets of a double elimination $label comes first: $because', ({ last, label }) => {
    const knockout = ['winners 1: ana 4-0 dia, ben 4-0 cem', ...last];
    const event = eventWhere({ players: 'ana ben cem dia', knockout, config: { elimination: 'double' } });
    expect(snapshotOf(event).currentRound?.label).toBe(label);
  });

  test('equal scores name the rule that parts them, unless it is the Buchholz of the table', () => {
    // Cem (+4) and ana (+1) have equal scores, as do ben (-1) and dia (-4). The reason stands on
    // the upper row of each pair with that row's value; ana and ben differ in score, so ana gets
    // null, and dia has nobody below her.
    const config = { tiebreakerChain: ['game_diff' as const] };
    const event = eventWhere({ players: 'ana ben cem dia', config, swiss: ['ana 4-3 ben, cem 4-0 dia'] });
    expect(snapshotOf(event).standings.map((row) => row.tiebreak)).toEqual([
      { abbr: 'GD', label: 'Game diff', value: 4 },
      null,
      { abbr: 'GD', label: 'Game diff', value: -1 },
      null,
    ]);
  });
});

describe('team events', () => {
  const teams = { red: 'ron rio ria', blue: 'ben bob bea', gold: 'gil gus gem' };
  const swiss = ['red 2-0 blue', 'red 2-0 gold', 'red 1:1 blue, gold bye'];
  const boards = {
    'swiss-1-m1': ['ron xs: ben', 'rio 4-2 bob'],
    'swiss-2-m1': ['ron xs: gil', 'rio 4-2 gus'],
    // The third board is still open, and its note must not show.
    'swiss-3-m1': ['ron :bb ben', 'gone > bob', 'ria 4-0 bea'],
  };

  test('the boards of the current round, with who is worth watching', () => {
    const members = [{ mid: 'ben', name: 'ben', handle: '@Ben' }, ...['bob', 'bea'].map((mid) => ({ mid, name: mid }))];
    const event = teamEventWhere({ teams, swiss, boards, records: { blue: { members } } });
    // The running third board, which must show up as `now` and not among the finished boards.
    const live = { 'swiss-3-m1': { n: 3, a: 'ria', b: 'bea', pa: 2, pb: 1, lf: 's' as const, ls: 'a' as const } };
    Object.assign(event.rounds[2]!.matches[0]!, { claimedBy: { id: 'j1', name: 'Judge' } });
    const snapshot = snapshotOf(event, { live, caliber: { ben: 3 } });
    expect(snapshot.currentRound?.label).toBe('Group stage · Round 3');
    // The records include the board just finished: ron won twice and then lost to ben, so he shows
    // 2-1 and his unbeaten run counts as snapped. Ben's two bursts are the third digit of "0020".
    // "gone" is in no team and appears as a former member.
    expect(snapshot.currentRound?.matches[0]).toMatchObject({
      jn: 'Judge',
      ka: 'u2',
      bd: [
        { n: 1, a: 'ron', b: 'ben', w: 'b', fB: '0020', ra: '2-1', rb: '1-1', ta: 'm', tb: 't3', h: 'snapped' },
        { n: 2, a: 'Former member', b: 'bob', w: 'a', nb: 1 },
      ],
      now: { n: 3, a: 'ria', b: 'bea', pa: 2, pb: 1, lf: 's', ls: 'a' },
    });
    // Ron's two "xs" boards bring 8 points, 6 of them from the two xtremes. Rio reaches the same 8
    // with 4-2 twice, so both are listed.
    expect(snapshot.race).toEqual([
      {
        k: 'league_mvp',
        w: [
          { n: 'rio', v: 8 },
          { n: 'ron', v: 8 },
        ],
      },
      { k: 'xtreme_champion', w: [{ n: 'ron', v: 6 }] },
      { k: 'burst_god', w: [{ n: 'ben', v: 4 }] },
    ]);
    expect(snapshot).toMatchObject({
      team: { size: 3, boards: 3, toWin: 2, advance: 2, groups: 0 },
      stages: { first: 'rr', ko: true },
    });
    // Two 2-0 wins make a board difference of 4; the open 1:1 adds nothing. Nobody qualifies yet,
    // since neither groups nor a bracket have been drawn.
    expect(snapshot.standings[0]).toMatchObject({ name: 'red', wins: 2, boardDiff: 4, qualified: false, handle: null });
  });

  test('a best-of-5 final says so; a forfeited match shows no boards', () => {
    const event = teamEventWhere({
      teams,
      format: { finalBo: 5 },
      swiss: ['red 2-0 blue'],
      knockout: ['winners 1: red 3-0 gold'],
      boards: { 'knockout-winners1-m1': ['ron 4-0 gil'] },
      forfeits: { 'knockout-winners1-m1': { winner: 'a', reason: 'late' } },
    });
    // The final has its own length, so the match itself must state five boards and three to win.
    // The forfeit hides the board although a result was entered for it.
    const [final] = snapshotOf(event).currentRound!.matches;
    expect(final).toMatchObject({ nb: 5, tw: 3, ff: 1 });
    expect(final).not.toHaveProperty('bd');

    // A champion ends the award race, and the recap takes its place.
    const crowned = snapshotOf(event, { championId: 'red' });
    expect(crowned).not.toHaveProperty('race');
    expect(crowned.recap).toMatchObject([
      { place: 1, name: 'red', members: ['ron', 'rio', 'ria'], run: [{ r: 'Group R1' }, { r: 'Final' }] },
      { place: 2, name: 'gold' },
      { place: 3, name: 'blue' },
    ]);
  });

  // The tags carry a ladder rank, so t12 over t3 is nine ranks apart and t4 over t3 is one. A side
  // without a tag is undefined.
  test.each([
    { winner: 't12', loser: 't3', heat: 'upset', because: 'nine ranks apart' },
    { winner: 't4', loser: 't3', heat: 'clash', because: 'neighbours on the ladder' },
    { winner: undefined, loser: 'm', heat: 'upset', because: 'the best scorer lost to nobody known' },
    { winner: undefined, loser: 'u', heat: 'snapped', because: 'the first board lost' },
    { winner: 'u', loser: undefined, heat: 'perfect', because: 'still unbeaten' },
    { winner: 'x', loser: undefined, heat: undefined, because: 'as expected' },
  ])('$winner beats $loser: $heat, $because', ({ winner, loser, heat }) => {
    // Only the tag "u" marks an unbeaten player here, so the "snapped" and "perfect" cases depend
    // on it.
    const contender = (tag: string | undefined) => ({ tag, isUnbeaten: tag === 'u' });
    expect(boardHeat(contender(winner), contender(loser))).toBe(heat);
  });
});
