import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import { ConflictReviewCard } from './ConflictReviewCard';

test('a conflict names the match that the desk has to open again', () => {
  const event = eventWhere({ players: 'ana ben', swiss: ['ana 4-1 ben'] });
  const detail = `match ${event.rounds[0]!.matches[0]!.id}: ben → ana`;
  render(<ConflictReviewCard event={event} audit={[{ opId: 'op', action: 'result_conflict', detail }]} />);
  fireEvent.click(screen.getByRole('button', { name: 'Details' }));
  expect(screen.getByRole('listitem').textContent).toBe('match #1 ana vs #2 ben: #2 ben → #1 ana');
});
