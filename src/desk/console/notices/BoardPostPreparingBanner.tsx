/*
 * Draws the notice for a board post that is still upcoming, with a button that puts it live. One
 * state blocks the button while the call runs, the other keeps the text of a failure. The post
 * decides the rest: upcoming gives the full notice, no post with a kept error gives that error
 * alone, and otherwise nothing is drawn.
 */
import { useState } from 'react';
import type { BoardPostLink } from '../../../backend/events/boardPosts';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { errorTextStyle } from '../../../kit/style/styleTokens';
import { errorMessage } from '../../../shared/errorMessage';
import { Notice } from './Notice';

type BoardPostPreparingBannerProps = {
  post: BoardPostLink | null;
  /** The event has rounds. */
  started: boolean;
  team: boolean;
  goLive: () => Promise<void>;
};

/** Reminds the desk that the events board still announces the event as upcoming. */
export function BoardPostPreparingBanner({ post, started, team, goLive }: BoardPostPreparingBannerProps) {
  const [going, setGoing] = useState(false);
  // Kept apart from the post, so the text survives a render in which the post has become null.
  const [error, setError] = useState<string | null>(null);
  // Another laptop has deleted the post, as the press has shown.
  if (!post && error) {
    return (
      <Notice
        live="alert"
        tone="accent"
        actions={
          <Button variant="ghost" size="sm" onClick={() => setError(null)}>
            Dismiss
          </Button>
        }
      >
        {error}
      </Notice>
    );
  }
  // A null post ends here too, as its status reads as undefined. The hooks stand above both early
  // returns, because React needs them in the same order on each render.
  if (post?.status !== 'upcoming') return null;

  async function run() {
    setGoing(true);
    // Clears the last failure first, so a second press does not run beneath an old error.
    setError(null);
    try {
      await goLive();
    } catch (reason) {
      // The button drops the promise of run, so a rejection has to end here as text.
      setError(errorMessage(reason));
    } finally {
      // Runs after success as well: the button is free again even if the post still reads as
      // upcoming.
      setGoing(false);
    }
  }

  return (
    <Notice
      live="polite"
      tone="accent"
      actions={
        <Button
          size="sm"
          disabled={going}
          title="Show this event as LIVE on the board — the same thing Run does"
          onClick={() => void run()}
        >
          {going ? 'Going live…' : 'Run — go live'}
        </Button>
      }
    >
      <Badge tone="accent" solid>
        Preparing
      </Badge>{' '}
      <strong>Preparing — not live yet.</strong> {preparingText(post, started, team)} Press <strong>Run</strong> when
      you're ready to go live.
      {error && (
        <p role="alert" style={errorTextStyle}>
          {error}
        </p>
      )}
    </Notice>
  );
}

/**
 * The first reason that fits wins: rounds already played outrank the team text, and that outranks
 * the state of registration. A team size on the post is enough for the team text, even when the
 * event itself is not a team event. Only an explicit false reads as closed.
 */
function preparingText(post: BoardPostLink, started: boolean, team: boolean): string {
  if (started) return 'Play has started, but the board still lists this event as upcoming.';
  if (team || post.teamSize) {
    return 'Teams register at the desk — teams that pre-registered online are listed under “Pre-registered” on the Teams tab.';
  }
  return post.accepting === false
    ? 'Pre-registration is closed right now (locked, or outside its window — see the roster).'
    : 'Players can still pre-register.';
}
