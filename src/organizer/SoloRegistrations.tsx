/*
 * Reads the registrations of one post and shows those still coming as chips, with a button that
 * copies their handles. The read is bound to the post's id. Until there is data the component
 * shows either the trouble or a loading note; after that the list stays, and later trouble appears
 * above it.
 */
import { useCallback } from 'react';
import { listEventRegistrations, type EventRegistration } from '../backend/events/registrations';
import { Button } from '../kit/controls/Button';
import { useCopied } from '../kit/hooks/useCopied';
import { useRead } from '../kit/hooks/useRead';
import { ReadTrouble } from '../kit/layout/ReadTrouble';
import { auraPalette, GOLD_AURA } from '../kit/people/auraPalette';
import { ACCENT_COLOR, hintTextStyle, monoDigitsStyle, WIN_COLOR } from '../kit/style/styleTokens';
import { formatClock } from '../shared/dates';

/** Who signed up for a post, with the decks they declared. */
export function SoloRegistrations({ postId }: { postId: string }) {
  // useCallback gives the reader a new identity only when postId changes. An inline function would
  // be new on each render, and useRead could not tell it from a different read.
  const read = useRead(useCallback(() => listEventRegistrations(postId), [postId]));
  const { isCopied, copy } = useCopied();
  // Data is checked before the error, so a failed later read doesn't wipe a list that is already
  // there.
  if (!read.data) {
    return read.error ? (
      <ReadTrouble read={read} text="Couldn't read who is coming — check your connection." />
    ) : (
      <p style={hintTextStyle}>Loading…</p>
    );
  }
  // Those whom the organizer took off the list are not coming.
  const coming = read.data.filter(({ droppedAt }) => !droppedAt);
  return (
    <div className="bx-stack bx-stack--tight">
      <ReadTrouble read={read} />
      {coming.length === 0 ? (
        <p style={hintTextStyle}>No RSVPs yet.</p>
      ) : (
        <>
          <ul className="org-chips">
            {coming.map((person) => (
              <RegistrationChip key={person.handle} {...person} />
            ))}
          </ul>
          <div>
            <Button
              variant="ghost"
              size="sm"
              onClick={() => void copy(coming.map(({ handle }) => `@${handle}`).join(' '))}
            >
              {isCopied ? 'Copied ✓' : `Copy ${coming.length} ${coming.length === 1 ? 'handle' : 'handles'}`}
            </Button>
          </div>
        </>
      )}
    </div>
  );
}

/**
 * The deck count appears only from 2 upwards, whereas the declared names appear from the first
 * one, as the two come from separate fields.
 */
function RegistrationChip({ handle, avatarUrl, auraColor, deckCount, decks, checkedInAt }: EventRegistration) {
  // Falls back to gold when no palette is found. The colour is used only for the dot that replaces
  // a missing avatar.
  const { rgb } = auraPalette(auraColor) ?? GOLD_AURA;
  return (
    <li>
      {avatarUrl ? <img src={avatarUrl} alt="" /> : <span className="org-dot" style={{ background: `rgb(${rgb})` }} />}
      <span style={monoDigitsStyle}>@{handle}</span>
      {deckCount > 1 && (
        <span style={{ color: ACCENT_COLOR }} title={`Registered with ${deckCount} decks`}>
          ×{deckCount}
        </span>
      )}
      {decks.length > 0 && (
        <span title="Declared decks — compare against the bag at check-in">🧩 {decks.join(' · ')}</span>
      )}
      {checkedInAt && (
        <span style={{ color: WIN_COLOR }} title={`Checked in ${formatClock(checkedInAt)}`}>
          ✓ in
        </span>
      )}
    </li>
  );
}
