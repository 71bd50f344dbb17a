/*
 * Builds events from short match notations, runs them through buildJudgeSnapshot and compares the
 * result with what a phone would read. The first test covers player matches and their deck checks,
 * the second team matches with rosters, boards and the separate mx list. Both go through listOf,
 * so an expected object holds just the fields that survive JSON and the snapshot format.
 */
import { expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { finishesOf, teamEventWhere } from '../../../tests/kit/teamEventWhere';
import type { EventState } from '../../engine/model/event';
import { snapshotFormat } from '../channel/judgeSnapshot';
import { readAs } from '../channel/readable';
import { buildJudgeSnapshot } from './buildJudgeSnapshot';

const imageBase = 'https://pictures.example/';

/** The list as a phone reads it. */
function listOf(event: EventState, { held = '', liveNowVersion = 0, races = {} as Record<string, number> } = {}) {
  const holders = new Map([[held, { id: 'j1', name: 'Judy' }]]);
  const raceOverrideOf = (matchId: string) => races[matchId];
  const built = buildJudgeSnapshot(event, { holders, raceOverrideOf, liveNowVersion, isOver: false, imageBase });
  // The trip through JSON drops undefined fields, as sending would; readAs then gives null if the
  // format refuses the list, which makes the comparison fail.
  return readAs(snapshotFormat, JSON.parse(JSON.stringify(built)))!;
}

// Of the four pairings two remain: the bye and the finished match of eva and fay are left out.
test('round 1: open matches with their scores; decks show once a judge holds the match', () => {
  const bey = { blade: 'Dran' };
  // Two decks of three combos each: a held match lists them as one check with six combos, named
  // "Main + Spare".
  const decks = ['Main', 'Spare'].map((name) => ({ name, combos: [bey, bey, bey] }));
  const event = eventWhere({
    players: 'ana ben cem dia eva fay gil',
    entries: { ana: { decks }, dia: { decks } },
    swiss: ['ana 2:1 ben, cem v dia, eva 4-0 fay, gil bye'],
  });
  // Two taps more than the list keeps, so t0 and t1 must be missing.
  const taps = Array.from({ length: 14 }, (_, i) => ({ id: `t${i}` }));
  Object.assign(event.rounds[0]!.matches[0]!, { taps, finishesA: finishesOf('s'), finishesB: finishesOf('p') });

  const check = { entryLabel: 'ana', playerId: 'ana', deckName: 'Main + Spare' };
  const open = { stage: 'swiss', done: false };
  // The first match is held and shows its combos; the second isn't, so dia's check arrives with no
  // combos and cw 1. The race override of 5 applies to the second match alone, while the first
  // keeps the event's 4.
  expect(listOf(event, { held: 'swiss-1-m1', races: { 'swiss-1-m2': 5 } })).toEqual({
    tournamentName: 'Friday Cup',
    finishPoints: event.config.scoring.finishPoints,
    v: 2,
    mx: [],
    matches: [
      {
        ...open,
        id: 'swiss-1-m1',
        aName: 'ana',
        bName: 'ben',
        aNo: 1,
        bNo: 2,
        aScore: 2,
        bScore: 1,
        firstTo: 4,
        judgedBy: 'Judy',
        judgedById: 'j1',
        una: 1,
        penB: 1,
        recentTaps: taps.slice(2).map((tap) => tap.id),
        deckChecks: [
          {
            ...check,
            side: 'a',
            combos: [bey, bey, bey, bey, bey, bey],
          },
        ],
      },
      {
        ...open,
        id: 'swiss-1-m2',
        aName: 'cem',
        bName: 'dia',
        aNo: 3,
        bNo: 4,
        aScore: 0,
        bScore: 0,
        firstTo: 5,
        deckChecks: [
          {
            ...check,
            playerId: 'dia',
            entryLabel: 'dia',
            side: 'b',
            combos: [],
            cw: 1,
          },
        ],
      },
    ],
  });

  // An added second round ends the deck checks, even for the open matches of round 1 that are
  // still listed.
  const later = { ...event, rounds: [...event.rounds, { ...event.rounds[0]!, id: 'r2', roundNumber: 2, matches: [] }] };
  expect(listOf(later).matches.map((match) => match.deckChecks)).toEqual([undefined, undefined]);
});

test('team matches bring rosters and boards; a best-of-5 final of three stands apart', () => {
  const deck = [{ blade: 'Dran' }];
  // Red's logo lies under imageBase and shrinks to its path; blue's lies elsewhere and is over 300
  // characters long, so no bLogo is expected.
  const event = teamEventWhere({
    teams: { red: 'ron rio', blue: 'ben bob' },
    records: {
      red: { captainMid: 'ron', logoUrl: `${imageBase}logos/red.png`, members: [{ mid: 'ron', name: 'Ron', deck }] },
      blue: { logoUrl: `https://else.example/${'x'.repeat(300)}` },
    },
    format: { countTo: 'clinch', finalBo: 5 },
    swiss: ['red 1:0 blue'],
    knockout: ['winners 1: red v blue'],
    boards: { 'swiss-1-m1': ['ron 4-0 ben', 'ron > bob'] },
  });
  const { matches, mx } = listOf(event, { held: 'swiss-1-m1', liveNowVersion: 7 });
  const names = { aName: 'red', bName: 'blue', aNo: 1, bNo: 2, aLogo: 'logos/red.png', done: false, tb: 1, nw: 7 };
  const blue = { m: ['ben', 'bob'].map((mid) => ({ mid, name: mid })) };
  // Holding the match brings ron's deck as d. The board noted as 4-0 carries points, the one noted
  // with ">" just its winner.
  expect(matches).toEqual([
    {
      ...names,
      id: 'swiss-1-m1',
      stage: 'swiss',
      aScore: 1,
      bScore: 0,
      judgedBy: 'Judy',
      judgedById: 'j1',
      firstTo: 2,
      toWin: 2,
      boards: 3,
      ck: 1,
      ra: {
        m: [
          {
            mid: 'ron',
            name: 'Ron',
            d: deck,
          },
        ],
        cap: 'ron',
      },
      rb: blue,
      bd: [
        {
          n: 1,
          a: 'ron',
          b: 'ben',
          pa: 4,
          pb: 0,
        },
        {
          n: 2,
          a: 'ron',
          b: 'bob',
          w: 'a',
        },
      ],
    },
  ]);
  // The final is best of 5, so 3 wins decide it, and ls is sent because the lineup of 3 differs
  // from the 5 boards. Nobody holds it: the same roster comes without d.
  expect(mx).toEqual([
    {
      ...names,
      id: 'knockout-winners1-m1',
      stage: 'knockout',
      aScore: 0,
      bScore: 0,
      firstTo: 3,
      toWin: 3,
      boards: 5,
      ls: 3,
      ra: {
        m: [
          {
            mid: 'ron',
            name: 'Ron',
          },
        ],
        cap: 'ron',
      },
      rb: blue,
    },
  ]);
});
