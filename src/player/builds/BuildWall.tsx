import { useState } from 'react';
import { refusalText } from '../../backend/client/refusalText';
import {
  listBuildGallery,
  peekBuildGallery,
  toggleDeckLike,
  upsertDeck,
  type GalleryDeck,
} from '../../backend/players/playerDecks';
import { usePartsIndex } from '../../gear/usePartsIndex';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { cutText } from '../../shared/cutText';
import { BUILDS_SHEET } from './buildsSheet';
import { DeckBeys } from './DeckBeys';

const MEDALS = ['🥇', '🥈', '🥉'];
const MAX_NAME = 40;
const COPIED_MS = 2500;

type Likes = Pick<GalleryDeck, 'liked' | 'likes'>;

/** The decks that players show each other. */
export function BuildWall() {
  injectStyleOnce('kvt-builds-style', BUILDS_SHEET);
  const read = useRead(listBuildGallery, peekBuildGallery()?.value);
  const idx = usePartsIndex();
  const [error, setError] = useState('');
  const [copying, setCopying] = useState<string | null>(null);
  const [copied, setCopied] = useState<string | null>(null);

  const setLikes = (deckId: string, change: (deck: GalleryDeck) => Likes) =>
    read.setData((decks) => decks?.map((deck) => (deck.deckId === deckId ? { ...deck, ...change(deck) } : deck)));

  async function like({ deckId, liked, likes }: GalleryDeck) {
    setError('');
    setLikes(deckId, () => ({ liked: !liked, likes: likes + (liked ? -1 : 1) }));
    try {
      const counted = await toggleDeckLike(deckId);
      setLikes(deckId, (deck) => ({ liked: deck.liked, likes: counted }));
    } catch (reason) {
      setLikes(deckId, () => ({ liked, likes }));
      setError(refusalText(reason, 'Sign in to like a build'));
    }
  }

  async function copy({ deckId, name, combos }: GalleryDeck) {
    setError('');
    setCopying(deckId);
    try {
      await upsertDeck({ id: null, name: cutText(`${name} (copy)`, MAX_NAME), combos, isPublic: false });
      setCopied(deckId);
      setTimeout(() => setCopied((shown) => (shown === deckId ? null : shown)), COPIED_MS);
    } catch (reason) {
      setError(refusalText(reason, 'Could not copy that build'));
    }
    setCopying(null);
  }

  const decks = read.data;
  return (
    <>
      <ReadTrouble read={read} text="Could not load the build wall — check your connection." />
      {!decks && !read.error && <Card>Loading the build wall…</Card>}
      {decks?.length === 0 && (
        <p className="kvt-empty">
          Nothing on the wall yet — post one of your decks from My decks and it shows up here for the scene to see.
        </p>
      )}
      {decks?.map((deck, place) => (
        <Card key={deck.deckId}>
          <div className="bx-stack">
            <div className="kvt-wall__head">
              <div>
                <h3>
                  {deck.likes > 0 && MEDALS[place]} 🧩 {deck.name}
                </h3>
                <small>by {deck.displayName || deck.handle}</small>
              </div>
              <Button
                size="sm"
                variant="secondary"
                aria-label={deck.liked ? 'Remove your like' : 'Like this build'}
                aria-pressed={deck.liked}
                onClick={() => void like(deck)}
              >
                {deck.liked ? '❤️' : '🤍'} {deck.likes}
              </Button>
            </div>
            <DeckBeys combos={deck.combos} idx={idx} />
            <Button
              size="sm"
              variant="secondary"
              style={{ alignSelf: 'flex-start' }}
              disabled={copying === deck.deckId}
              onClick={() => void copy(deck)}
            >
              {copying === deck.deckId ? '…' : copied === deck.deckId ? 'Copied to your decks ✓' : '⧉ Copy to my decks'}
            </Button>
          </div>
        </Card>
      ))}
      {error && (
        <p role="alert" className="kvt-refusal">
          {error}
        </p>
      )}
    </>
  );
}
