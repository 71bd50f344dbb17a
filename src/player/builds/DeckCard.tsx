/*
 * Draws one saved deck and reports presses to its parent, which does the work. The single state
 * here is whether the question about deleting stands in place of the usual buttons; changes to the
 * deck itself come back through the deck prop.
 */
import { useState } from 'react';
import type { Deck } from '../../backend/players/playerDecks';
import type { PartsIndex } from '../../gear/partsIndex';
import { Button } from '../../kit/controls/Button';
import { Badge } from '../../kit/layout/Badge';
import { DeckBeys } from './DeckBeys';
import { WallBadge } from './LoadoutSlotSelect';

type DeckCardProps = {
  deck: Deck;
  idx: PartsIndex;
  /**
   * Disables the buttons of both rows, so no second change starts from this card while one runs.
   */
  busy: boolean;
  /**
   * Opens nothing here: the parent decides where the editor appears.
   */
  onEdit: () => void;
  /** On the wall, or off it again. */
  onPublish: () => void;
  /**
   * Called after the second press, on “Yes, delete”; the first one just asks.
   */
  onDelete: () => void;
};

/** A saved deck with what can be done to it. */
export function DeckCard({ deck, idx, busy, onEdit, onPublish, onDelete }: DeckCardProps) {
  // Confirming does not reset this, so a card that is still there after a failed deletion goes on
  // asking.
  const [isAsked, setAsked] = useState(false);
  return (
    <li className="kvt-slot">
      <div className="kvt-slot__head">
        <h4>🧩 {deck.name}</h4>
        {deck.loadoutSlot && <Badge tone="win">Deck {deck.loadoutSlot}</Badge>}
        <WallBadge deck={deck} />
      </div>
      <DeckBeys combos={deck.combos} idx={idx} size={28} />
      {isAsked ? (
        <div className="bx-row">
          <p className="kvt-slot__ask">Delete “{deck.name}”?</p>
          <Button size="sm" variant="danger" disabled={busy} onClick={onDelete}>
            Yes, delete
          </Button>
          <Button size="sm" variant="ghost" disabled={busy} onClick={() => setAsked(false)}>
            Keep it
          </Button>
        </div>
      ) : (
        <div className="bx-row">
          <Button size="sm" variant="secondary" disabled={busy} onClick={onEdit}>
            Edit
          </Button>
          <Button size="sm" variant="secondary" disabled={busy} onClick={onPublish}>
            {deck.isPublic ? 'Take off the wall' : 'Post to the wall'}
          </Button>
          <Button size="sm" variant="ghost" disabled={busy} onClick={() => setAsked(true)}>
            Delete
          </Button>
        </div>
      )}
    </li>
  );
}
