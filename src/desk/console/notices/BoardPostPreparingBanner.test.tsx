/*
 * Checks that the reason for a failed press stays readable after the post is gone, and that
 * dismissing it leaves nothing on screen.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { BoardPostLink } from '../../../backend/events/boardPosts';
import { BoardPostPreparingBanner } from './BoardPostPreparingBanner';

test('whoever puts a post live that another laptop has deleted reads why nothing happens', async () => {
  // The post vanishes before the promise rejects, so the error arrives in a banner that already
  // has no post. The rerender used here is assigned further down, which is in time because only
  // the click calls this.
  async function goLive() {
    rerender(banner(null));
    throw new Error('Not linked to a board post.');
  }
  const banner = (post: BoardPostLink | null) => (
    <BoardPostPreparingBanner post={post} started={false} team={false} goLive={goLive} />
  );
  const { rerender, container } = render(banner({ id: 'post', status: 'upcoming', accepting: true }));
  fireEvent.click(screen.getByText('Run — go live'));
  await screen.findByText('Not linked to a board post.');
  fireEvent.click(screen.getByText('Dismiss'));
  expect(container.textContent).toBe('');
});
