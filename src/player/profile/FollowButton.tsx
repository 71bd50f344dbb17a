import { useCallback, useState } from 'react';
import { followRef, isFollowingRef, unfollowRef, type FollowType } from '../../backend/communities/communities';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';

const LABELS: Record<FollowType, [follow: string, following: string]> = {
  player: ['Follow', 'Following ✓'],
  community: ['☆ Follow', '★ Following'],
};

type FollowButtonProps = { type: FollowType; of: string; initialCount?: number };

/** Follows a player or a community at once, and takes it back when the server refuses. */
export function FollowButton({ type, of, initialCount }: FollowButtonProps) {
  const following = useRead(useCallback(() => isFollowingRef(type, of), [type, of]));
  const [count, setCount] = useState(initialCount);
  const [isBusy, setBusy] = useState(false);
  const isFollowing = following.data ?? false;

  async function press() {
    const before = count;
    setBusy(true);
    following.setData(() => !isFollowing);
    if (count !== undefined) setCount(Math.max(0, count + (isFollowing ? -1 : 1)));
    try {
      await (isFollowing ? unfollowRef : followRef)(type, of);
    } catch {
      following.setData(() => isFollowing);
      setCount(before);
    }
    setBusy(false);
  }

  return (
    <span className="bx-row">
      <Button
        size="sm"
        variant={type === 'player' && !isFollowing ? 'primary' : 'secondary'}
        aria-pressed={isFollowing}
        disabled={isBusy || following.data === undefined}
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
