/*
 * Presses the follow button against a backend that refuses, and checks that label and count first
 * change at once and then go back. The refusal is held until the test releases it, so the state in
 * between can be seen.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { followRef, isFollowingRef, unfollowRef } from '../../backend/communities/communities';
import { FollowButton } from './FollowButton';

vi.mock('../../backend/communities/communities', () => ({
  isFollowingRef: vi.fn(),
  followRef: vi.fn(),
  unfollowRef: vi.fn(),
}));

test.each([
  { following: false, count: 1, meanwhile: '2 followers', because: 'one more' },
  { following: true, count: 0, meanwhile: '0 followers', because: 'never below none' },
])('a refused press puts back the count of $count ($because)', async ({ following, count, meanwhile }) => {
  let refuse = () => {};
  // Each call stores its own reject, so refuse() does something only after the press has reached
  // the backend.
  const refused = () => new Promise<never>((_, reject) => (refuse = () => reject(new Error('offline'))));
  vi.mocked(isFollowingRef).mockResolvedValue(following);
  vi.mocked(followRef).mockImplementation(refused);
  vi.mocked(unfollowRef).mockImplementation(refused);
  render(<FollowButton type="player" of="mia" initialCount={count} />);
  const before = following ? 'Following ✓' : 'Follow';

  const button = await screen.findByRole('button', { name: before, pressed: following });
  // "Follow" is on the button even before the first answer, but the button is disabled until then
  // and a click would be lost.
  await expect.poll(() => button).toHaveProperty('disabled', false);
  fireEvent.click(button);
  await screen.findByText(meanwhile);
  // With a count of 0 the text is "0 followers" before and after the press, so only the label
  // proves that something happened.
  expect(button.textContent).not.toBe(before);
  refuse();
  await screen.findByRole('button', { name: before });
  expect(screen.getByText(count === 1 ? '1 follower' : '0 followers')).toBeTruthy();
});
