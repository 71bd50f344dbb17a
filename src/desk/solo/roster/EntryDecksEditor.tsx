/*
 * Draws the form for the decks of one player: a grid of parts, buttons for further decks while
 * places are left, and a line of text for the problem. The decks belong to the caller: an edit
 * goes out through onChange, and the caller comes back with new decks, a new check and a new
 * problem text. What is kept here is the array that was shown first, which tells whether anything
 * was edited.
 */
import { useState } from 'react';
import type { CatalogPart } from '../../../backend/players/partCatalog';
import type { EntryDeck } from '../../../engine/model/event';
import { checkEntryDecks, deckPartValues, newDeck } from '../../../gear/checkEntryDecks';
import { DeckPartsGrid, withPart } from '../../../gear/DeckPartsGrid';
import { randomTestDeck } from '../../../gear/randomTestDeck';
import { TestDeckButton } from '../../../gear/TestDeckButton';
import { Button } from '../../../kit/controls/Button';
import { useAskBeforeLeaving } from '../../../kit/hooks/useAskBeforeLeaving';
import { errorTextStyle, hintTextStyle } from '../../../kit/style/styleTokens';

type EntryDecksEditorProps = {
  decks: EntryDeck[];
  onChange: (decks: EntryDeck[]) => void;
  /** The decks that the same player has entered already. */
  entered: readonly EntryDeck[];
  /** How many decks there may be. */
  places: number;
  check: ReturnType<typeof checkEntryDecks>;
  /** What is wrong, in words. */
  problem: string;
  catalog: readonly CatalogPart[];
  isAdmin: boolean;
};

/** The decks of one player, with what is wrong with them said below. */
export function EntryDecksEditor(props: EntryDecksEditorProps) {
  const { decks, onChange, entered, places, check, problem, catalog, isAdmin } = props;
  // useState ignores its argument after the first render, so this stays the array the form was
  // opened with. The comparison below goes by identity: typing an old value back still counts as a
  // change.
  const [opened] = useState(decks);
  useAskBeforeLeaving(decks !== opened);
  const testDeck = (others: readonly EntryDeck[]) => randomTestDeck(catalog, deckPartValues([...others, ...entered]));
  // Before a first part is filled in, the problem is shown in the style of a hint and not of an
  // error.
  const isStarted = deckPartValues(decks).length > 0;
  return (
    <div className="bx-stack" style={{ gap: 'var(--space-3)' }}>
      <DeckPartsGrid
        decks={decks}
        catalog={catalog}
        clashKeys={check.clashKeys}
        onPart={(...change) => onChange(withPart(decks, ...change))}
        onRemoveDeck={(at) => onChange(decks.filter((_, index) => index !== at))}
        onTestDeck={
          isAdmin
            ? (at) => {
                // The deck that gets filled is left out, or its own present parts would count as
                // taken. With two decks and at = 0, the parts of the second deck and of the
                // entered ones are handed over.
                const combos = testDeck(decks.filter((_, index) => index !== at));
                onChange(decks.map((deck, index) => (index === at ? { ...deck, combos } : deck)));
              }
            : undefined
        }
      />
      {decks.length < places && (
        <div style={{ display: 'flex', flexWrap: 'wrap', gap: 'var(--space-2)' }}>
          <Button
            type="button"
            variant="secondary"
            size="sm"
            onClick={() => onChange([...decks, newDeck(decks.length + 1)])}
          >
            ＋ Add a deck
          </Button>
          {isAdmin && (
            <TestDeckButton
              label="🧪 Add a test deck"
              onClick={() => onChange([...decks, { ...newDeck(decks.length + 1), combos: testDeck(decks) }])}
            />
          )}
        </div>
      )}
      {/* Keeps its line when nothing is wrong: the buttons below must not move under the pointer. */}
      <p
        aria-live="polite"
        style={{
          ...(isStarted ? errorTextStyle : hintTextStyle),
          minHeight: '1.5em',
          lineHeight: 1.5,
          overflowWrap: 'anywhere',
        }}
      >
        {problem}
      </p>
    </div>
  );
}
