/*
 * Guards against a dialog reopening by itself: the open notice disappears, a different one
 * arrives, and the dialog must stay closed until the line is pressed again.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { NoticeLine } from './NoticeLine';

test('a notice that goes while it is read opens no later one', () => {
  const { rerender } = render(<NoticeLine notices={[{ tone: 'amber', text: 'Bea is also on this match' }]} />);
  fireEvent.click(screen.getByRole('button'));
  expect(screen.queryByRole('dialog')).not.toBeNull();
  rerender(<NoticeLine notices={[null]} />);
  rerender(<NoticeLine notices={[{ tone: 'loss', text: 'Not counted' }]} />);
  expect(screen.queryByRole('dialog')).toBeNull();
});
