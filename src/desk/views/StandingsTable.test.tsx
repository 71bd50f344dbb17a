/*
 * Renders the standings from short written stories and compares the text of the rows, so a change
 * in the order or format of the cells shows up here. The order comes from rankStandings itself,
 * not from rows made by hand.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { eventWhere, type Story } from '../../../tests/kit/eventWhere';
import { rankStandings } from '../../engine/standings/rankStandings';
import { StandingsTable } from './StandingsTable';

function draw(story: Story, props: { variant?: 'compact'; historyEnabled?: boolean } = {}) {
  const event = eventWhere(story);
  const { container } = render(<StandingsTable tournament={event} ranked={rankStandings(event)} {...props} />);
  // Group headings are collected along with the rows, in page order.
  return [...container.querySelectorAll('[data-glide], .bx-ls-group')].map((row) => row.textContent);
}

const SWISS: Story = {
  players: 'ana ben cem dia eva',
  swiss: ['ana 4-0 dia, ben 4-1 cem, eva bye', 'ana 4-2 ben, eva 4-3 dia, cem bye'],
};

// The cells run together in the text: "2–021" is a 2–0 record, 2 points and Buchholz 1. Ana's 1 is
// the sum of her opponents' points, Dia's 0 and Ben's 1.
test('a row says which tiebreaker put it above the next', () => {
  // Ana and Eva won twice; Ben and Cem once. Both ties are decided by Buchholz, which has its own column.
  expect(draw(SWISS)).toEqual([
    expect.stringMatching(/^1.*ana.*2–021$/),
    expect.stringMatching(/^2.*eva.*2–020$/),
    expect.stringMatching(/^3.*ben.*1–113$/),
    expect.stringMatching(/^4.*cem.*1–111$/),
    expect.stringMatching(/^5.*dia.*0–204$/),
  ]);
  expect(draw(SWISS, { variant: 'compact' })[0]).toMatch(/2–02Buch 1$/);
  // This tiebreaker has no column of its own, so the full table must name it in a tag.
  const tied = { ...SWISS, config: { tiebreakerChain: ['sonneborn_berger' as const] } };
  expect(draw(tied)[0]).toContain('▸ SB 1');
});

test('each group of a round robin has its own first place and its own leader', () => {
  const rows = draw({
    players: 'ana ben cem dia',
    groups: ['ana ben', 'cem dia'],
    swiss: ['ana 4-1 ben, cem 2-4 dia'],
  });
  // The last number is the game difference: 4-1 gives 3 and -3.
  expect(rows).toEqual([
    'Bracket A',
    expect.stringMatching(/^1.*ana👑.*3$/),
    expect.stringMatching(/^2.*ben.*-3$/),
    'Bracket B',
    expect.stringMatching(/^1.*dia👑.*2$/),
    expect.stringMatching(/^2.*cem.*-2$/),
  ]);
});

test('a row opens to the matches of its entry, by mouse or key, where there is a history', () => {
  draw(SWISS);
  expect(screen.queryAllByRole('button')).toEqual([]);
  draw(SWISS, { historyEnabled: true });
  // The first table is still on the page, but its rows carry no such title, so index 3 is Cem,
  // fourth in the second table.
  fireEvent.keyDown(screen.getAllByTitle('View match history')[3]!, { key: 'Enter' });
  const popup = screen.getByRole('dialog').textContent;
  expect(popup).toContain('1–1 · 1 pts · Buch 1');
  expect(popup).toContain('LSwiss R1vs ben1–4BYESwiss R2Bye—');
});
