/*
 * Reads whether the player follows, and on a press shows the opposite before the server has
 * answered. The follower count is not read again: it is the number from the page, moved by the
 * difference between the first known state and the present one. When a change fails and the state
 * goes back, the count therefore goes back with it.
 */
import { useCallback, useState } from 'react';
import { useChange } from '../../backend/client/useChange';
import { followRef, isFollowingRef, unfollowRef, type FollowType } from '../../backend/communities/communities';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';

/**
 * Number(isFollowing) picks the text: 0 for the first, 1 for the second.
 */
const LABELS: Record<FollowType, [follow: string, following: string]> = {
  player: ['Follow', 'Following ✓'],
  community: ['☆ Follow', '★ Following'],
};

type FollowButtonProps = { type: FollowType; of: string; initialCount?: number };

/** Follows a player or a community at once, and shows what the server has when that fails. */
export function FollowButton({ type, of, initialCount }: FollowButtonProps) {
  // useCallback keeps the function the same between renders until type or of changes.
  const read = useRead(useCallback(() => isFollowingRef(type, of), [type, of]));
  const { data: isFollowing = false, busy, change } = useChange(read);
  // The count was read together with the page; whoever follows since then is the player alone.
  const [counted] = useState(initialCount);
  const [wasFollowing, setWasFollowing] = useState(read.data);
  // Keeps the first answer only. Setting state while rendering is fine here because the condition
  // is false right after.
  if (wasFollowing === undefined && read.data !== undefined) setWasFollowing(read.data);
  // From 10 while following, unfollowing gives 0 - 1 = -1 and shows 9; following again gives 0 and
  // shows 10. Before the first answer nothing is added.
  const since = wasFollowing === undefined ? 0 : Number(isFollowing) - Number(wasFollowing);
  const count = counted === undefined ? undefined : Math.max(0, counted + since);

  const press = () =>
    change(() => (isFollowing ? unfollowRef : followRef)(type, of), {
      of,
      // Compares with the state at the moment of the press, the same one that chose between follow
      // and unfollow.
      isDone: (now) => now !== isFollowing,
      shown: () => !isFollowing,
      atOnce: true,
    });

  return (
    <span className="bx-row">
      <Button
        size="sm"
        variant={type === 'player' && !isFollowing ? 'primary' : 'secondary'}
        aria-pressed={isFollowing}
        disabled={busy !== null || read.data === undefined}
        onClick={() => void press()}
      >
        {LABELS[type][Number(isFollowing)]}
        {type === 'community' && count !== undefined && ` · ${count}`}
      </Button>
      {type === 'player' && count !== undefined && (
        <span className="bx-hint">
          {count} follower{count !== 1 && 's'}
        </span>
      )}
    </span>
  );
}
