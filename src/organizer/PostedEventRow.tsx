/*
 * Shows one post as a list item: its title, status and place, the buttons that lead into its
 * event, and a fold with those who signed up. The status and the presence of a tournament decide
 * which buttons appear. Work on the event itself is handed to the callbacks in PostActions, while
 * deletion is done here through deletePost and followed by a reload. The fold picks the team list
 * or the solo list by the same field that countText uses for the button's wording, so the two
 * agree.
 */
import { Activity, useState } from 'react';
import type { PostedEvent } from '../backend/communities/orgDashboard';
import { AsyncButton } from '../kit/controls/AsyncButton';
import { Button } from '../kit/controls/Button';
import { Badge } from '../kit/layout/Badge';
import { mutedTextStyle } from '../kit/style/styleTokens';
import { livePage } from '../platform/sitePages';
import { formatBoardDate } from './boardEventForm';
import { deletePost } from './deletePost';
import { SoloRegistrations } from './SoloRegistrations';
import { statusTone } from './statusTone';
import { TeamRegistrations } from './TeamRegistrations';

/**
 * What a row can ask of its owner. PostedEventsList takes the same set and passes it through
 * untouched, so an action added here reaches the row without a change there.
 */
export type PostActions = {
  /** Opens the post's event, makes it when there is none, and puts it live. */
  onRunEvent: (post: PostedEvent) => Promise<unknown>;
  /** The same without going live. */
  onPrepareEvent: (post: PostedEvent) => Promise<unknown>;
  /**
   * Takes the tournament's id and not the post, because it is offered only where a tournament
   * exists.
   */
  onOpenEvent: (tournamentId: string) => Promise<void>;
  onEdit: (post: PostedEvent) => void;
};

/**
 * The actions come flat beside the post, so the list can spread them onto each row.
 */
type PostedEventRowProps = PostActions & {
  post: PostedEvent;
  /** Reads all posts again. */ reload: () => Promise<unknown>;
};

/** One of the organization's posts: who is coming, and the way into its event. */
export function PostedEventRow({ post, reload, ...actions }: PostedEventRowProps) {
  // The rest props hold exactly the PostActions, since post and reload were taken out in the
  // signature.
  const { onRunEvent, onPrepareEvent, onOpenEvent, onEdit } = actions;
  const { title, status, published, tournamentId } = post;
  const [isOpen, setOpen] = useState(false);
  // Compared with undefined and not by truthiness: a team post with 0 teams is still a team post
  // and must show the team list.
  const isTeamPost = post.teamsCount !== undefined;
  // Without a tournament the row offers Run whatever the status; with one, only while the status
  // is upcoming. A post with a tournament and the status live gets the Open button instead. The
  // separate button that prepares the event without going live depends on the status alone, so an
  // upcoming post shows both.
  const isRunnable = !tournamentId || status === 'upcoming';
  // The page is asked for only when the post isn't runnable, where tournamentId must be set.
  // TypeScript follows that through the isRunnable constant, so neither this call nor the Open
  // button needs a check of its own.
  const page = isRunnable ? '' : livePage(tournamentId);

  // Going live is visible to the public, so this way asks first; preparing and opening don't. A
  // refusal ends the handler without calling onRunEvent. The promise is awaited so that the
  // button's handler lasts as long as the action.
  async function run() {
    const way = tournamentId ? 'opens it and shows it' : 'creates + opens its tournament and shows it';
    const question = `Run "${title}" now? This ${way} LIVE on the board. Pre-registration stays open until you lock it or start round 1.`;
    if (window.confirm(question)) await onRunEvent(post);
  }

  // The question is passed to deletePost instead of being asked here. The list is read again only
  // when deletePost answers with something truthy, so otherwise the row stays as it is.
  async function cancel() {
    const question = `Delete "${title}" from the community board?\n\nThis cancels the event and removes everyone who RSVP'd — it cannot be undone. To fix a detail (name, date, location, poster), use Edit instead.`;
    if (await deletePost(post.id, question)) await reload();
  }

  // Activity keeps the registrations mounted while the fold is closed, so their state survives
  // closing and opening; React takes their effects down while hidden and runs them again when
  // shown.
  return (
    <li className={published ? undefined : 'org-list__hidden'}>
      <div className="org-list__text">
        <div className="org-title">
          <strong>{title}</strong>
          <Badge tone={statusTone(status)}>{status}</Badge>
          {!published && <Badge>Hidden</Badge>}
        </div>
        <p style={mutedTextStyle}>{[formatBoardDate(post.eventDate), post.location].filter(Boolean).join(' · ')}</p>
      </div>
      <fieldset className="bx-row" aria-label={title}>
        {isRunnable ? (
          <AsyncButton
            variant="outline"
            size="sm"
            busyText="Opening…"
            title={
              tournamentId
                ? 'Open this event and put it live on the board'
                : "Create + open this event's tournament and put it live"
            }
            onClick={run}
          >
            Run →
          </AsyncButton>
        ) : (
          <AsyncButton
            variant="secondary"
            size="sm"
            busyText="Opening…"
            title="Reopen this event's tournament in the console"
            onClick={() => onOpenEvent(tournamentId)}
          >
            Open →
          </AsyncButton>
        )}
        {status === 'upcoming' && (
          <AsyncButton
            variant="secondary"
            size="sm"
            busyText="Opening…"
            title="Set it up in the console WITHOUT going live — players can still pre-register while you check decks and check people in"
            onClick={() => onPrepareEvent(post)}
          >
            Open event
          </AsyncButton>
        )}
        {page && (
          <a className="bx-btn bx-btn--ghost bx-btn--sm" href={page} target="_blank" rel="noopener noreferrer">
            {status === 'live' ? 'Watch ↗' : 'Feed ↗'}
          </a>
        )}
        <Button
          variant="ghost"
          size="sm"
          aria-expanded={isOpen}
          onClick={() => {
            // isOpen keeps the value of this render even after setOpen, so the test below still
            // sees the old state: false means the fold is just being opened. Closing therefore
            // reads nothing.
            setOpen(!isOpen);
            // Who signed up is read anew: the count must not say otherwise.
            if (!isOpen) void reload();
          }}
        >
          {countText(post)} {isOpen ? '▲' : '▾'}
        </Button>
        {/* They stay together on a phone, where not all fit beside each other. */}
        <div className="bx-row">
          <Button
            variant="secondary"
            size="sm"
            title="Change the name, date, location or poster — keeps the RSVPs"
            onClick={() => onEdit(post)}
          >
            Edit
          </Button>
          <AsyncButton
            variant="ghost"
            size="sm"
            busyText="…"
            title="Delete / cancel this event from the board (also removes its RSVPs)"
            onClick={cancel}
          >
            Cancel
          </AsyncButton>
        </div>
      </fieldset>
      <Activity mode={isOpen ? 'visible' : 'hidden'}>
        <div className="org-list__wide">
          {isTeamPost ? <TeamRegistrations postId={post.id} /> : <SoloRegistrations postId={post.id} />}
        </div>
      </Activity>
    </li>
  );
}

/**
 * Words the fold's button. A solo post with goingCount 12 gives "12 going". A team post with
 * teamsCount 1 and no teamsReady gives "1 team · 0 ready", and 0 teams takes the plural.
 */
function countText({ goingCount, teamsCount, teamsReady = 0 }: PostedEvent): string {
  if (teamsCount === undefined) return `${goingCount} going`;
  return `${teamsCount} ${teamsCount === 1 ? 'team' : 'teams'} · ${teamsReady} ready`;
}
