/*
 * Plays a change from another laptop that arrives during the sync, and checks that the first press
 * starts nothing while the second saves both laptops' choices together.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import { SwissStartReview } from './SwissStartReview';

test('what another laptop saved a moment ago comes into the review before anything starts, and is not put back', async () => {
  const saved = vi.fn();
  const started = vi.fn();
  const eventWith = (topCut: number) => eventWhere({ players: 'ana ben cem dia', config: { swissRounds: 4, topCut } });
  const review = (topCut: number) => (
    <SwissStartReview
      tournament={eventWith(topCut)}
      activeCount={4}
      newestEvent={async () => {
        // Brings the new cut to the screen before the promise resolves, as a live update would.
        // The name is declared further down, but this runs only after a click.
        rerender(review(8));
        return eventWith(8);
      }}
      onUpdateConfig={saved}
      onSetPhases={vi.fn()}
      onConfirm={started}
      onCancel={() => {}}
    />
  );
  const { rerender } = render(review(4));
  const start = () => act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Start Swiss →' })));
  fireEvent.change(screen.getByLabelText('Swiss rounds'), { target: { value: '5' } });
  await start();
  expect(screen.getByRole('alert').textContent).toMatch(/^The event changed while syncing/);
  // The calls of both mocks in one list: neither saved nor started.
  expect([saved, started].flatMap((call) => call.mock.calls)).toEqual([]);
  await start();
  // The 5 rounds typed here survive the update, and the other laptop's cut of 8 is not set back to
  // 4.
  expect(saved).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ swissRounds: 5, topCut: 8 }));
  expect(started).toHaveBeenCalledOnce();
});
