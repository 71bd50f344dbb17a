/*
 * Loads a player's saved decks whenever the handle changes and offers those with beys whose names
 * aren't in use yet. The answer is stored together with its handle, and the filter runs on each
 * render, so a build disappears as soon as a deck of its name is in use. While loading, after a
 * failure or with nothing to offer, it draws nothing.
 */
import { useEffect, useState } from 'react';
import { listPlayerDecks, type PlayerDeck } from '../backend/players/playerDecks';
import type { EntryDeck } from '../engine/model/event';
import { mutedTextStyle, optionCardStyle } from '../kit/style/styleTokens';
import { ComboThumbs } from './ComboThumbs';
import { usePartsIndex } from './usePartsIndex';

type SavedBuildsPickerProps = {
  handle: string;
  /** Decks already in use: a build of the same name is not offered. */
  current: readonly EntryDeck[];
  /**
   * Gets the name and the beys only, without the loadout slot. The beys are the loaded array
   * itself, so the receiver must not change it in place.
   */
  onPick: (deck: EntryDeck) => void;
};

/** The decks a player has saved and shows to others. Picking one never changes it. */
export function SavedBuildsPicker({ handle, current, onPick }: SavedBuildsPickerProps) {
  const idx = usePartsIndex();
  // The handle tells whose decks these are: after a change of player, the old ones are ignored
  // until the new answer arrives.
  const [saved, setSaved] = useState<{ handle: string; decks: PlayerDeck[] } | null>(null);

  useEffect(() => {
    // Turned off when the handle changes or the picker goes away, so a slow answer for the
    // previous player can't overwrite a newer one.
    let isWanted = true;
    listPlayerDecks(handle).then(
      (decks) => isWanted && setSaved({ handle, decks }),
      () => {},
    );
    return () => void (isWanted = false);
  }, [handle]);

  const builds = (saved?.handle === handle ? saved.decks : []).filter(
    ({ name, combos }) => combos?.length > 0 && !current.some((deck) => deck.name === name),
  );
  if (builds.length === 0) return null;
  return (
    <div>
      <p style={{ ...mutedTextStyle, marginBottom: 6 }}>Their saved builds — tap one to use it:</p>
      <div style={{ display: 'flex', flexWrap: 'wrap', gap: 'var(--space-2)' }}>
        {builds.map(({ name, combos, loadoutSlot }, index) => (
          <button
            key={index}
            type="button"
            style={{ ...optionCardStyle, width: 'auto', maxWidth: '100%', fontSize: 'var(--text-sm)' }}
            onClick={() => onPick({ name, combos })}
          >
            <span style={{ overflowWrap: 'anywhere' }}>
              🧩 {name}
              {loadoutSlot ? ` · Deck ${loadoutSlot}` : ''}
            </span>
            <span className="bx-row">
              {combos.map((combo, bey) => (
                <ComboThumbs key={bey} idx={idx} combo={combo} size={22} />
              ))}
            </span>
          </button>
        ))}
      </div>
    </div>
  );
}
