/*
 * Shows the gallery of posted decks in the order in which the read returns them. The gallery, the
 * player's own decks and the parts index are read once here and handed to each WallDeck, so the
 * rows share them.
 */
import { listBuildGallery, peekBuildGallery } from '../../backend/players/playerDecks';
import { usePartsIndex } from '../../gear/usePartsIndex';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { BUILDS_SHEET } from './buildsSheet';
import { useMyDecks } from './useMyDecks';
import { WallDeck } from './WallDeck';

/**
 * Looked up by position: the first three decks get a medal, and MEDALS[3] is undefined, so the
 * fourth has none.
 */
const MEDALS = ['🥇', '🥈', '🥉'];

/** The decks that players show each other. */
export function BuildWall() {
  injectStyleOnce('kvt-builds-style', BUILDS_SHEET);
  // A peeked value fills the list at once; without one the loading card stands until data or an
  // error comes.
  const wall = useRead(listBuildGallery, peekBuildGallery()?.value);
  const mine = useMyDecks();
  const idx = usePartsIndex();
  return (
    <>
      <ReadTrouble read={wall} text="Could not load the build wall — check your connection." />
      {!wall.data && !wall.error && <Card>Loading the build wall…</Card>}
      {wall.data?.length === 0 && (
        <p className="kvt-empty">
          Nothing on the wall yet — post one of your decks from My decks and it shows up here for the scene to see.
        </p>
      )}
      {wall.data?.map(({ deckId }, place) => (
        <WallDeck key={deckId} deckId={deckId} medal={MEDALS[place]} wall={wall} mine={mine} idx={idx} />
      ))}
    </>
  );
}
