/*
 * Renders the awards panel for small events and compares its plain text, then checks the award
 * wording functions on their own. The text of neighbouring elements runs together without spaces,
 * which explains expectations such as "AwardsConfirmed". The score and the finishes of a match are
 * set separately, so a test can leave points without a finish type.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import type { EventState, FinishCounts } from '../../engine/model/event';
import { AwardsPanel } from './AwardsPanel';
import { awardSourceText, awardValueText } from './awardTexts';

const spins = (spin: number): FinishCounts => ({ spin, over: 0, burst: 0, xtreme: 0 });

/** One match, and the finishes that are known of it. */
function played(topCut: number, result: string, spinsA: number, spinsB: number): EventState {
  // The finishes are added to the built match by hand and may cover fewer points than the result
  // says.
  const event = eventWhere({ players: 'ana ben', swiss: [result], config: { topCut } });
  Object.assign(event.rounds[0]!.matches[0]!, { finishesA: spins(spinsA), finishesB: spins(spinsB) });
  return event;
}

const draw = (event: EventState) =>
  render(<AwardsPanel t={event} championId={null} mode="final" />).container.textContent;

test('awards are confirmed once every point has its finish', () => {
  // Without a top cut the title is plain "Awards", and 4 spins account for all 4 points of ana.
  const text = draw(played(0, 'ana 4-1 ben', 4, 1));
  expect(text).toMatch(/^AwardsConfirmed/);
  expect(text).toContain('ana #14 battles · 1.00 avg4 spin pts');
  expect(text).toContain('100% of points have a finish type.');
  fireEvent.click(screen.getByRole('button', { name: '▸ All player stats (2)' }));
  // Row 0 is the head. The cells read: rank 1, "#1 ana", 1 match, 4 battles, 4 points, an empty
  // untyped cell, finishes 4, 0, 0, 0, an empty penalty cell, average 1.00, shares 100/0/0/0.
  expect(screen.getAllByRole('row')[1]!.textContent).toBe('1#1 ana14440001.00100/0/0/0');
});

test('the number stays behind an Arabic name', () => {
  const event = played(0, 'ana 4-1 ben', 4, 1);
  event.players[0]!.displayName = 'ليلى';
  // The two invisible characters isolate the direction of the name, so that it can't pull the
  // number to its other side.
  expect(draw(event)).toContain('\u2068ليلى\u2069 #1');
});

test('points without a finish leave them open, and say where', () => {
  // ana has 4 - 3 = 1 point without a finish and ben 3 - 1 = 2. The line looked for is the one
  // with 2.
  const text = draw(played(4, 'ana 4-3 ben', 3, 1));
  expect(text).toMatch(/^Awards · on the live feed\d provisional/);
  expect(text).toContain('R1 · #1 vs #2 — 2 pts with no finish type');
  // With no match there are no awards, and no badge stands between the title and the text.
  expect(draw(eventWhere({ players: 'ana ben' }))).toMatch(
    /feedNo battle points recorded yet.Every scored match adds to these.$/,
  );
});

test('what an award is worth, and what could still change it, in words', () => {
  expect(awardValueText({ key: 'league_mvp', value: 1 })).toBe('1 pt');
  // The opponent's side is null, which is worded as "?".
  const source = { matchId: 'm', round: 'Group R2', a: 3, b: null, board: 2, side: 'a' as const };
  expect(awardSourceText({ ...source, kind: 'missing' }, true)).toBe('Group R2 · T3 vs ? · board 2 — not recorded');
  expect(awardSourceText({ ...source, kind: 'unnamed' }, true)).toContain('board 2 — no player named for T3');
});
