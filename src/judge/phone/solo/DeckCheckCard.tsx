/*
 * Asks the judge whether the deck on the table is the registered one and reports the answer
 * through onAnswer. While the combos are withheld the answers stay disabled, until the combos
 * arrive or a wait runs out. Pictures of the parts are extra: loadPhotos puts them into a variable
 * shared by all cards, and a combo first shown without them stays text.
 */
import { useEffect, useState, type ComponentType } from 'react';
import type { DeckCombo } from '../../../engine/model/event';
import { comboText } from '../../../gear/comboText';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { hintTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import type { JudgeDeckCheck } from '../../channel/judgeSnapshot';
import type { Notice } from '../frame/mainNotice';
import { NoticeLine } from '../frame/NoticeLine';

/**
 * Longest time the buttons stay disabled for missing combos; after it the judge can answer by the
 * deck name alone.
 */
const WAIT_MS = 6000;

/**
 * Null until loadPhotos succeeds; a failed import or catalog leaves it null, and the combos show
 * text only.
 */
let photos: ComponentType<{ combo: DeckCombo }> | null = null;
/** They help, and nobody waits for them: ahead of the first match. */
export const loadPhotos = () =>
  import('./ComboPhotos').then(async ({ loadComboPhotos }) => (photos = await loadComboPhotos())).catch(() => {});

/**
 * onAnswer gets false when the deck is right and true when the two entries' decks are to be
 * swapped.
 */
type DeckCheckCardProps = { check: JudgeDeckCheck; notice: Notice | null; onAnswer: (swapped: boolean) => void };

/** Round 1: whoever sits down shows the deck that is on file. */
export function DeckCheckCard({ check, notice, onAnswer }: DeckCheckCardProps) {
  const isWithheld = check.cw === 1;
  const [hasWaited, setWaited] = useState(false);
  useEffect(() => {
    if (!isWithheld) return;
    const timer = setTimeout(() => setWaited(true), WAIT_MS);
    // Combos that arrive in time, or a card that goes away, cancel the timer.
    return () => clearTimeout(timer);
  }, [isWithheld]);
  // Combos that come after 2 s free the buttons at once; without them the buttons open at 6 s, and
  // the warning replaces the loading text.
  const isReady = !isWithheld || hasWaited;
  return (
    <>
      <NoticeLine notices={[notice]} />
      {/* What came late has moved the buttons: as a new card it takes no press for a moment. */}
      <Card key={check.combos.length} title="🔀 Round 1 · deck check">
        <div className="bx-stack">
          <p>
            <b>{check.entryLabel}</b> should be holding:
          </p>
          <div className="bx-stack bx-stack--tight">
            <b style={{ fontSize: 'var(--text-lg)' }}>{check.deckName}</b>
            {check.combos.map((combo, place) => (
              <Combo key={place} combo={combo} />
            ))}
            {isWithheld && (
              <output style={warningTextStyle}>
                {hasWaited
                  ? 'The combos didn’t load — check the deck name with the player.'
                  : 'Loading this deck’s combos…'}
              </output>
            )}
          </div>
          <p>Is this the deck on the table?</p>
          <Button
            type="button"
            size="lg"
            block
            className="kvt-main kvt-main--stays"
            disabled={!isReady}
            onClick={() => onAnswer(false)}
          >
            ✓ Correct deck
          </Button>
          {check.otherDeckName ? (
            <>
              <Button
                type="button"
                size="lg"
                variant="secondary"
                block
                className="kvt-main"
                disabled={!isReady}
                onClick={() => onAnswer(true)}
              >
                <span className="kvt-cut">
                  <span>⇄ They're holding</span> <span>{check.otherDeckName} — switch</span>
                </span>
              </Button>
              <p style={hintTextStyle}>
                Switch swaps the decks with {check.otherLabel}. Either answer locks both entries for the rest of the
                event.
              </p>
            </>
          ) : (
            <p style={hintTextStyle}>
              Confirming locks this deck for the rest of the event. Different deck on the table? Send them to the
              organizer's desk to correct the registration first.
            </p>
          )}
        </div>
      </Card>
    </>
  );
}

/**
 * The photos are read through a function because useState calls a function it is given: handed the
 * component itself, it would run it as the initializer. What was there at the first render is
 * kept.
 */
function Combo({ combo }: { combo: DeckCombo }) {
  // Those that come later would push the buttons down under the thumb.
  const [Photos] = useState(() => photos);
  return (
    <div className="bx-row">
      {Photos && <Photos combo={combo} />}
      <span>{comboText(combo)}</span>
    </div>
  );
}
