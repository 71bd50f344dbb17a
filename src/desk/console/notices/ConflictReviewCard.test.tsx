/*
 * Checks which conflicts the desk may put away and how they are worded. A crown needs a champion
 * first, and a result has to be locked by a later round or by the crown; until then the card
 * offers no "Got it" for it.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import { ConflictReviewCard } from './ConflictReviewCard';

test('a crown that was undone cannot be put away until there is a champion again', () => {
  const event = eventWhere({ players: 'red blue' });
  // A refused crown carries a crownedId and no matchId, which is how the card tells it from a
  // result.
  const refused = { opId: 'crown', detail: 'crown refused', matchId: null, crownedId: 'red' };
  const { rerender } = render(<ConflictReviewCard event={event} conflicts={[refused]} championId={null} />);
  expect(screen.getByText(/#1 red was crowned, but .* The champion has to be crowned again\.$/)).toBeTruthy();
  expect(screen.queryByRole('button', { name: 'Got it' })).toBeNull();
  // The new champion is somebody else, and that is enough: the card asks whether there is a
  // champion, not whether it is red.
  rerender(<ConflictReviewCard event={event} conflicts={[refused]} championId="blue" />);
  expect(screen.getByText(/#1 red was crowned, but .* #2 blue is the champion\.$/)).toBeTruthy();
  screen.getByRole('button', { name: 'Got it' });
});

test('a conflict names its match; only what can no longer be changed is put away', () => {
  // The second round rests on the first, so the first result is locked while the second can still
  // be changed.
  const event = eventWhere({ players: 'ana ben', swiss: ['ana 4-1 ben', 'ben 4-1 ana'] });
  const [locked, open] = event.rounds.map(({ matches }) => ({
    opId: matches[0]!.id,
    matchId: matches[0]!.id,
    crownedId: null,
    detail: `match ${matches[0]!.id}: ben → ana`,
  }));
  const { rerender } = render(<ConflictReviewCard event={event} conflicts={[locked!, open!]} championId={null} />);
  fireEvent.click(screen.getByRole('button', { name: 'Details' }));
  const texts = () => screen.getAllByRole('listitem').map((item) => item.textContent);
  // The detail is written with bare ids, "ben → ana", and is expected with the names and numbers
  // the desk sees.
  const detail = '#2 ben → #1 ana';
  expect(texts()[0]).toBe(`match #1 ana vs #2 ben: ${detail} — it stands: a later round or the crown rests on it`);
  fireEvent.click(screen.getByRole('button', { name: 'Got it' }));
  expect(texts()).toEqual([`match #2 ben vs #1 ana: ${detail}`]);
  expect(screen.queryByRole('button', { name: 'Got it' })).toBeNull();
  expect(screen.getByText(/Re-open it and re-save to confirm/)).toBeTruthy();
  // With a champion the last result is locked as well, so the advice to re-open it has to go.
  rerender(<ConflictReviewCard event={event} conflicts={[open!]} championId="ana" />);
  expect(screen.queryByText(/Re-open it/)).toBeNull();
});
