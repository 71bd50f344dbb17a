/*
 * Warns about players whom losersWhoPlayOn reports as going on in the bracket despite a loss. It
 * only informs: the button marks the shown matches as read and leaves the event untouched.
 */
import { useState } from 'react';
import { losersWhoPlayOn } from '../../../engine/bracket/losersWhoPlayOn';
import type { EventState } from '../../../engine/model/event';
import { createPairTexts } from '../../../engine/roster/pairTexts';
import { Button } from '../../../kit/controls/Button';
import { Notice } from './Notice';

/** A corrected result came too late for the bracket: without a word the wrong player would go on. */
export function PlaysOnNotice({ event }: { event: EventState }) {
  // Match ids are kept in this component's state alone, so an unread warning returns after a new
  // mount.
  const [read, setRead] = useState<string[]>([]);
  // Filtering by match id lets a match found later raise the alert again, while those already read
  // stay hidden.
  const found = losersWhoPlayOn(event).filter(({ match }) => !read.includes(match.id));
  if (found.length === 0) return null;
  const texts = createPairTexts(event);
  return (
    <Notice
      live="alert"
      tone="loss"
      actions={
        <Button variant="secondary" size="sm" onClick={() => setRead([...read, ...found.map(({ match }) => match.id)])}>
          Got it
        </Button>
      }
    >
      {found.map(({ match, loserId }) => (
        <p key={match.id} style={{ margin: 0 }}>
          <b>⚠ {texts.entry(loserId)} plays on after a loss</b> — {texts.pair(match)} was corrected while another laptop
          paired the next round. The bracket stays as it was paired: settle it with both players.
        </p>
      ))}
    </Notice>
  );
}
