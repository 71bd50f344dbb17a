/*
 * Renders one row with a save that stays pending until the test rejects it, and looks at the
 * status select before and after.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { BoardPost } from '../backend/events/orgBoardPosts';
import { EditedPostRow } from './EditedPostRow';

test('a chosen status stays chosen while it is saved; refused, the old one comes back with the reason', async () => {
  // Does nothing until save has run: the promise there puts its own reject in this place, which
  // the test then calls.
  let refuse = (_reason: Error) => {};
  const save = () => new Promise<void>((_, reject) => (refuse = reject));
  const post = { id: 'p1', title: 'Spring Cup', status: 'upcoming', eventFormat: null, teamSize: null } as BoardPost;
  const none = async () => {};
  render(<EditedPostRow post={post} isEdited={false} disabled={false} onStatus={save} onEdit={none} onDelete={none} />);
  const status = screen.getByLabelText<HTMLSelectElement>('Status of Spring Cup');
  fireEvent.change(status, { target: { value: 'live' } });
  expect([status.value, status.disabled]).toEqual(['live', true]);
  // Inside act, the rejection and the state updates it causes settle before the next expectations.
  await act(async () => refuse(new Error('This event no longer exists.')));
  expect([status.value, status.disabled]).toEqual(['upcoming', false]);
  expect(screen.getByRole('alert').textContent).toBe('This event no longer exists.');
});
