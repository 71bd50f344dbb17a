/*
 * Pins the wording of the stat card: which figure becomes the headline, which three stand beside
 * it, and how titles and tags are joined.
 */
import { expect, test } from 'vitest';
import { statCardTiles, tagLine, titleLine } from './statCardTexts';

// The rows reach the four returns of statCardTiles in order: a title won, 7 + 4 = 11 matches, wins
// in only 5 matches, and no figures at all.
test.each([
  {
    stats: { championships: 2, events: 5, wins: 20, losses: 4, winRate: 0.833 },
    shown: ['2 TITLES', '5 EVENTS', '83% WIN RATE', '20–4 RECORD'],
  },
  {
    stats: { events: 3, wins: 7, losses: 4, winRate: 0.636, bestPlacement: 12 },
    shown: ['64% WIN RATE', '3 EVENTS', '0 TITLES', '12th BEST FINISH'],
  },
  {
    stats: { events: 1, wins: 3, losses: 2, winRate: 0.6 },
    shown: ['3–2 CAREER RECORD', '1 EVENTS', '0 TITLES', '60% WIN RATE'],
  },
  { stats: {}, shown: ['0 EVENTS', '0 TITLES', '0% WIN RATE', '— BEST FINISH'] },
])('$shown is what a player with $stats can show', ({ stats, shown }) => {
  const { headline, tiles } = statCardTiles(stats);
  expect([headline, ...tiles].map(({ value, label }) => `${value} ${label}`)).toEqual(shown);
});

test('titles are counted, and two tags are enough', () => {
  expect(titleLine({ swissKings: 3, kingSlayers: 1 })).toBe('SWISS KING ×3   ·   KING SLAYER');
  expect(tagLine(['developer', 'vip', 'og'])).toBe('DEVELOPER   ·   VIP');
});
