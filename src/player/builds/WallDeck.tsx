/*
 * Draws one deck of the build wall with a like button and a copy button. Each button has its own
 * `useChange`: likes work on the wall's list, copies on the player's own decks, so one can be busy
 * while the other is free. The deck is looked up by id in the wall's list at each render, which
 * lets a like change the heart and the count in place.
 */
import { useState } from 'react';
import { useChange } from '../../backend/client/useChange';
import {
  createDeckSaver,
  listBuildGallery,
  toggleDeckLike,
  type Deck,
  type GalleryDeck,
} from '../../backend/players/playerDecks';
import type { PartsIndex } from '../../gear/partsIndex';
import { Button } from '../../kit/controls/Button';
import type { Read } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { cutText } from '../../shared/cutText';
import { DeckBeys } from './DeckBeys';

const MAX_NAME = 40;
const COPIED_MS = 2500;

type WallDeckProps = {
  deckId: string;
  /** For the first places. */
  medal: string | undefined;
  wall: Read<GalleryDeck[]>;
  mine: Read<Deck[]>;
  idx: PartsIndex;
};

/** Somebody's deck on the build wall, to like and to copy. */
export function WallDeck({ deckId, medal, wall, mine, idx }: WallDeckProps) {
  const likeChange = useChange(wall);
  const copyChange = useChange(mine);
  // Kept in state so that a press after a failed copy goes through the same saver; a new one is
  // made only after a copy has succeeded. The function is passed uncalled, so React runs it for
  // the first render alone.
  const [saver, setSaver] = useState(createDeckSaver);
  const [isCopied, setCopied] = useState(false);
  // Looked up in the list that `useChange` gives out, not in `wall`, so that a like under way is
  // seen.
  const deck = likeChange.data?.find((other) => other.deckId === deckId);
  if (!deck) return null;
  const { name, combos, liked, displayName, handle } = deck;

  function like() {
    // A first guess: 4 likes become 5, or 3 when the like is taken back. `work` puts the server's
    // number in its place, and `shown` reads the variable at the time it is called.
    let likes = deck!.likes + (liked ? -1 : 1);
    const work = async () => {
      // The server turns over what it has: the player may have liked it on another phone.
      const now = (await listBuildGallery({ fresh: true })).find((other) => other.deckId === deckId);
      // If the fresh list already has the wanted state, a toggle would undo it, so just its count
      // is taken. A deck that is missing from that list is toggled all the same.
      likes = now && now.liked !== liked ? now.likes : await toggleDeckLike(deckId);
    };
    void likeChange.change(work, {
      of: deckId,
      isDone: (decks) => decks.some((other) => other.deckId === deckId && other.liked !== liked),
      shown: (decks) => decks.map((other) => (other.deckId === deckId ? { ...other, liked: !liked, likes } : other)),
      otherwise: 'Sign in to like a build',
      atOnce: true,
      movesRows: true,
    });
  }

  async function copy() {
    // The ending counts towards the 40 characters: a name of 36 makes 43 with it and is over the
    // limit. The copy starts out private, whatever the original is.
    const made = { id: null, name: cutText(`${name} (copy)`, MAX_NAME), combos, isPublic: false };
    const isDone = await copyChange.change(() => saver.save(made), {
      of: deckId,
      isDone: saver.isSaved,
      // The copy has no id before it is saved, so there is no row to show ahead of the answer.
      shown: (decks) => decks,
      otherwise: 'Could not copy that build',
    });
    // After a refusal the saver stays and the button does not claim a copy.
    if (!isDone) return;
    // The next press means another copy.
    setSaver(createDeckSaver);
    setCopied(true);
    setTimeout(() => setCopied(false), COPIED_MS);
  }

  // There is one line for both buttons; a refused like goes before a refused copy.
  const refusal = likeChange.refusal ?? copyChange.refusal;
  return (
    <Card>
      <div className="bx-stack">
        <div className="kvt-wall__head">
          <div>
            <h3>
              {deck.likes > 0 && medal} 🧩 {name}
            </h3>
            <small>by {displayName || handle}</small>
          </div>
          <Button
            size="sm"
            variant="secondary"
            aria-label={liked ? 'Remove your like' : 'Like this build'}
            aria-pressed={liked}
            disabled={likeChange.busy !== null}
            onClick={like}
          >
            {liked ? '❤️' : '🤍'} {deck.likes}
          </Button>
        </div>
        <DeckBeys combos={combos} idx={idx} />
        <Button
          size="sm"
          variant="secondary"
          style={{ alignSelf: 'flex-start' }}
          disabled={copyChange.busy !== null}
          onClick={() => void copy()}
        >
          {copyChange.busy !== null ? '…' : isCopied ? 'Copied to your decks ✓' : '⧉ Copy to my decks'}
        </Button>
        {refusal && (
          <p role="alert" className="kvt-formnote kvt-formnote--error">
            {refusal.text}
          </p>
        )}
      </div>
    </Card>
  );
}
