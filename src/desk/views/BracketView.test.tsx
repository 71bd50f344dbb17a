/*
 * Checks how knockout rounds become columns and how the drawn tree marks winners, byes and search
 * hits. The column tests work on generated rounds in which only the number of matches counts. The
 * last test renders one round with finished, running and free matches and reads the classes of its
 * cells in order.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { playRound, randomField } from '../../../tests/kit/playRounds';
import type { Bracket, EventState } from '../../engine/model/event';
import { bracketColumns } from './bracketColumns';
import { BracketView } from './BracketView';

/** Rounds with so many matches each, all of one bracket. */
function knockout(sizes: number[], bracket: Bracket = 'winners', event: EventState = randomField('tree', 64)) {
  // Each step plays one more round on the event of the step before, numbered from 1. The second
  // match of every round is e3 against e4, whoever won earlier: the columns are tested for their
  // shape, not for who advances. The default field of 64 covers the 32 ids a round of 16 needs.
  return sizes.reduce(
    (played, size, index) =>
      playRound(
        played,
        { stage: 'knockout', bracket, roundNumber: index + 1 },
        Array.from({ length: size }, (_, match) => ({
          playerAId: `e${2 * match + 1}`,
          playerBId: `e${2 * match + 2}`,
        })),
      ),
    event,
  );
}

/**
 * Needed where one event holds both brackets, since the columns are built for one at a time.
 */
const roundsOf = (event: EventState, bracket: Bracket) => event.rounds.filter((round) => round.bracket === bracket);

test('a tree of 32 is folded around its final, one of 16 is not', () => {
  const top32 = knockout([16, 8, 4, 2, 1]);
  const { mirror, columns } = bracketColumns(top32, top32.rounds);
  expect(mirror).toBe(true);
  // Each round before the final is split in two: 16 becomes 8 and 8, and so on inwards, with the
  // single final in the middle as the fifth column.
  expect(columns.map((column) => column.cells.length)).toEqual([8, 4, 2, 1, 1, 1, 2, 4, 8]);
  // The right half goes on counting where the left one stopped, so a match keeps its number within
  // the round.
  expect(columns.at(-1)!.cells.map((cell) => cell.number)).toEqual([9, 10, 11, 12, 13, 14, 15, 16]);
  const top16 = knockout([8, 4, 2, 1]);
  expect(bracketColumns(top16, top16.rounds)).toMatchObject({ mirror: false, columns: { length: 4 } });
});

test('the losers bracket names its final and joins only the rounds that halve', () => {
  // The losers rounds are added to an event that already has four winners rounds.
  const event = knockout([4, 4, 2, 2, 1, 1], 'losers', knockout([8, 4, 2, 1]));
  const { columns } = bracketColumns(event, roundsOf(event, 'losers'));
  expect(columns.at(-1)!.label).toBe('Losers Final');
  expect(columns[0]!.label).toBe('Losers Round 1');
  // From 4 to 4 or 2 to 2 each match feeds one match, hence "single". From 4 to 2 or 2 to 1 two
  // matches join, hence "pairs". The last column feeds nothing.
  expect(columns.map((column) => column.feeds)).toEqual(['single', 'pairs', 'single', 'pairs', 'single', 'nothing']);
  expect(bracketColumns(event, roundsOf(event, 'winners')).columns.at(-1)!.label).toBe('Winners Final');
});

test('a lead marks no winner, a bye cannot be chosen, and a search rings what it finds', () => {
  // A hyphen writes a finished result and a colon a running one, so cem leads 3:1 without having
  // won. Five matches are also enough for the compact cards.
  const event = eventWhere({
    players: 'ana ben cem dia eva fay gil hal ida',
    knockout: ['winners 1: ana 4-1 ben, cem 3:1 dia, eva 4-0 fay, gil bye, hal 2:2 ida'],
  });
  const onSelect = vi.fn();
  // The spaces around the number must not matter: "#3" is cem, the third player entered.
  const { container } = render(
    <BracketView tournament={event} rounds={event.rounds} onSelect={onSelect} query=" #3 " />,
  );
  const cells = [...container.querySelectorAll('.bx-bk-cell')];
  // The fourth cell is gil's bye, which isn't marked as won.
  expect(cells.map((cell) => cell.classList.contains('bx-bk-won'))).toEqual([true, false, true, false, false]);
  // Only cem's match is found, and it is still open, so it also gets the active mark.
  expect(cells.map((cell) => cell.classList.contains('bx-bk-hit-active'))).toEqual([false, true, false, false, false]);
  const cards = screen.getAllByRole('button', { name: /^[A-Z]?(ana|cem|eva|hal)/ });
  expect(cards).toHaveLength(4);
  fireEvent.click(cards[1]!);
  // The second card stands for the second match, and one click reports its id exactly once.
  expect(onSelect).toHaveBeenCalledExactlyOnceWith('knockout-winners1-m2');
});
