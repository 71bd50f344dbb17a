/*
 * Checks when entries of a drawn knockout are reported as wrongly drawn, and who is named in their
 * place. Each case builds an event from short score lines, passes it to wronglyDrawn and compares
 * either the result itself or its text "qualified for drawn". The first cases use single players,
 * the later ones teams, where people who go home and undecided ties make the answer harder.
 */
import { expect, test } from 'vitest';
import { eventWhere, type Story } from '../../../tests/kit/eventWhere';
import { teamEventWhere } from '../../../tests/kit/teamEventWhere';
import { wronglyDrawn } from './wronglyDrawn';

const PLAYED = 'ana 4-0 eva, ben 4-1 fay, cem 4-2 gil, dia 4-3 hal';
const CORRECTED = 'ana 4-0 eva, ben 4-1 fay, cem 4-2 gil, dia 3-4 hal';
const DRAWN = 'winners 1: ana vs dia, ben vs cem';

// A row without `wrong` expects null. In the row with `topCut: 0` four entries were drawn, and
// that number sets the cut instead of the setting, so hal is still found. Scores with a colon are
// still open: in the knockout such a match means that play has begun, in the Swiss stage that the
// standings aren't settled.
test.each<Omit<Story, 'players'> & { wrong?: string; because: string }>([
  { swiss: [PLAYED], knockout: [DRAWN], because: 'the four winners were drawn' },
  { swiss: [CORRECTED], knockout: [DRAWN], wrong: 'hal for dia', because: 'hal won that match' },
  { swiss: [CORRECTED], knockout: [DRAWN], config: { topCut: 0 }, wrong: 'hal for dia', because: 'the draw counts' },
  { swiss: [CORRECTED], knockout: ['winners 1: ana vs dia, ben 1:0 cem'], because: 'a match has begun' },
  {
    swiss: [CORRECTED],
    knockout: ['winners 1: ana bye, ben vs dia'],
    wrong: 'cem for dia',
    because: 'a bye is no beginning',
  },
  {
    swiss: ['ana 4-0 eva, ben 4-1 fay, cem 4-2 gil, dia 2:3 hal'],
    knockout: [DRAWN],
    because: 'a result is open',
  },
  { swiss: [PLAYED], knockout: [DRAWN], entries: { dia: { droppedRound: 1 } }, because: 'dia left after the draw' },
  { swiss: [], knockout: [DRAWN], because: 'no round came before it' },
])('drawn wrongly: $wrong, because $because', ({ wrong, because: _because, ...story }) => {
  const found = wronglyDrawn(eventWhere({ players: 'ana ben cem dia eva fay gil hal', ...story }));
  expect(found && `${found.qualifiedIds.join()} for ${found.drawnIds.join()}`).toBe(wrong ?? null);
});

// Red has beaten both others, so the last match alone decides who is second of the two that
// advance. When grey wins it, the drawn gold has to make way.
test.each([
  { last: 'gold 2-0 grey', wrong: null },
  { last: 'gold 0-2 grey', wrong: { qualifiedIds: ['grey'], drawnIds: ['gold'], isTied: false } },
])('of teams, after $last: $wrong', ({ last, wrong }) => {
  const event = teamEventWhere({
    teams: { red: 'ron', gold: 'gia', grey: 'guy' },
    groups: ['red gold grey'],
    swiss: ['red 2-0 gold', 'red 2-0 grey', last],
    knockout: ['winners 1: red vs gold'],
    format: { groups: [['red', 'gold', 'grey']], advance: 2, koSize: 2 },
  });
  expect(wronglyDrawn(event)).toEqual(wrong);
});

// Red and rose are first and second. Behind them ruby, gold and grey have one win each, with
// boards 2-3, 3-3 and 3-2, so grey is third while all stay. Once ruby is gone, only gold's win
// over grey is left between those two, and gold would pass. The draw is judged with ruby put back,
// which makes grey right.
test.each([
  { left: 'ruby', drawn: 'red bye, rose vs grey', wrong: null, because: 'gold was behind grey until ruby left' },
  { left: 'ruby red', drawn: 'rose vs grey', wrong: null, because: 'red had qualified, and left before the draw' },
  { left: 'gold', drawn: 'red bye, rose vs ruby', wrong: 'grey for ruby', because: 'grey was ahead of ruby' },
])('of teams, with "$drawn" drawn and $left gone home: $wrong, as $because', ({ left, drawn, wrong }) => {
  const gone = left.split(' ');
  // `droppedRound` is the last Swiss round, so these teams may have left before or after the draw.
  // wronglyDrawn has to work out which: red is missing from the second draw although it had
  // qualified, so it must have left earlier.
  const event = teamEventWhere({
    teams: { red: 'ron', rose: 'ria', ruby: 'rob', gold: 'gia', grey: 'guy' },
    entries: Object.fromEntries(gone.map((id) => [id, { droppedRound: 2 }])),
    records: Object.fromEntries(gone.map((id) => [id, { withdrawal: { reason: 'Train', annul: false } }])),
    groups: ['red rose ruby gold grey'],
    swiss: [
      'red 2-0 rose, red 2-0 ruby, red 2-0 gold, red 2-0 grey, rose 2-0 ruby, rose 2-0 gold, rose 2-0 grey',
      // Each of them beat one of the others, and grey won most boards.
      'ruby 2-1 gold, gold 2-1 grey, grey 2-0 ruby',
    ],
    knockout: [`winners 1: ${drawn}`],
    format: { advance: 3 },
  });
  const found = wronglyDrawn(event);
  expect(found && `${found.qualifiedIds.join()} for ${found.drawnIds.join()}`).toBe(wrong);
});

test('of teams with the same record nobody has qualified before the organizer says who', () => {
  // Three teams won 2-0 and two places were drawn. The seeds put gold ahead of grey for now, and
  // `isTied` tells the caller that this is not yet decided.
  const event = teamEventWhere({
    teams: { red: 'ron', gold: 'gia', grey: 'guy', blue: 'bea', pink: 'pia', lime: 'lea' },
    phases: { first: 'swiss', ko: true },
    swiss: ['red 2-0 blue, gold 2-0 pink, grey 2-0 lime'],
    knockout: ['winners 1: red vs grey'],
  });
  expect(wronglyDrawn(event)).toEqual({ qualifiedIds: ['gold'], drawnIds: ['grey'], isTied: true });
});
