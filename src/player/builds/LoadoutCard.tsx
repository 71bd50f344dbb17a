/*
 * Shows a signed-in player's check-in code, the decks in their loadout slots and any clash between
 * those decks. One read of the decks feeds every row; a choice in a row goes up to carry, and the
 * rows and the warning are worked out again from the decks that come back. Choosing a deck needs
 * at least one to exist, so without any the rows lead to the builds instead.
 */
import { useState } from 'react';
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import type { Deck } from '../../backend/players/playerDecks';
import type { PartsIndex } from '../../gear/partsIndex';
import { usePartsIndex } from '../../gear/usePartsIndex';
import { CheckInCodeQr } from '../../kit/codes/CheckInCodeQr';
import { Button } from '../../kit/controls/Button';
import { Badge } from '../../kit/layout/Badge';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { BUILDS_SHEET } from './buildsSheet';
import { DeckBeys } from './DeckBeys';
import { deckInSlot, LOADOUT_SLOTS, loadoutClashes, type LoadoutSlot } from './loadout';
import { useDeckChanges, useMyDecks } from './useMyDecks';

/**
 * onManageBuilds serves both the button in the header and the “build one” link of a player without
 * decks.
 */
type LoadoutCardProps = { account: PlayerAccount | null; onManageBuilds: () => void };

/** What a player needs at the desk: the code, and the decks they enter with. */
export function LoadoutCard({ account, onManageBuilds }: LoadoutCardProps) {
  // The hooks sit in the inner component, so without an account no decks are read and nothing is
  // shown.
  return account && <ReadyToPlay code={account.joinCode} onManageBuilds={onManageBuilds} />;
}

/**
 * A null code leaves out just the check-in block; the loadout still shows.
 */
function ReadyToPlay({ code, onManageBuilds }: { code: string | null; onManageBuilds: () => void }) {
  // BuildWall injects the same sheet under the same id, so the two calls have to stay alike.
  injectStyleOnce('kvt-builds-style', BUILDS_SHEET);
  const read = useMyDecks();
  // Takes the read from above, so the list that carry changes is the one whose errors are shown
  // below.
  const { decks, isBusy, error, carry } = useDeckChanges(read);
  const idx = usePartsIndex();
  // A single slot number for the whole card: opening the list of deck 2 while that of deck 1 is
  // open closes the first. It returns to null once the promise of carry resolves, so the list
  // stays open, with its buttons disabled, while the choice is being saved.
  const [picking, setPicking] = useState<LoadoutSlot | null>(null);
  // Worked out on each render and not stored, so the warning follows the decks without an effect.
  // Until they are read it gets an empty list.
  const clashes = loadoutClashes(decks ?? [], idx);
  return (
    <Card
      title="Ready to play"
      action={
        <Button size="sm" variant="ghost" onClick={onManageBuilds}>
          Manage builds →
        </Button>
      }
    >
      <div className="bx-stack">
        {code && (
          <div className="kvt-code">
            <CheckInCodeQr code={code} />
            <div>
              <span>Check in at the desk</span>
              <strong>{code}</strong>
              <small>Tap the code to show it big&nbsp;⤢</small>
            </div>
          </div>
        )}
        <p className="bx-hint">Your decks — this is what you enter with</p>
        <ReadTrouble read={read} text="Couldn't read your decks — check your connection." />
        {!decks && !read.error && <p className="kvt-slot__note">Checking your loadout…</p>}
        {decks &&
          LOADOUT_SLOTS.map((n) => (
            <LoadoutSlotRow
              key={n}
              n={n}
              deck={deckInSlot(decks, n)}
              decks={decks}
              idx={idx}
              busy={isBusy}
              picking={picking === n}
              onPick={(id) => void carry(n, id).then(() => setPicking(null))}
              onToggle={() => setPicking(picking === n ? null : n)}
              onBuild={onManageBuilds}
            />
          ))}
        {clashes.length > 0 && (
          <output className="kvt-clash">
            <strong>⚠ You can't enter with this</strong>
            {clashes.map((text) => (
              <span key={text}>{text}</span>
            ))}
            <small>
              Two decks in one tournament can't share a part — you own one of each piece. Fix it before you
              pre-register.
            </small>
          </output>
        )}
        {error && (
          <p role="alert" className="kvt-formnote kvt-formnote--error">
            {error}
          </p>
        )}
      </div>
    </Card>
  );
}

type LoadoutSlotRowProps = {
  n: LoadoutSlot;
  /**
   * null when no deck is in this slot; the row then shows a text in place of the name.
   */
  deck: Deck | null;
  /**
   * Every deck of the player, including one that another slot carries, so that it can be picked
   * here as well.
   */
  decks: readonly Deck[];
  idx: PartsIndex;
  /**
   * The same flag goes to each row: a change in one slot locks the buttons of the others too.
   */
  busy: boolean;
  /** Its list of decks is open. */
  picking: boolean;
  /**
   * Gets the id of the deck to carry, or null to empty the slot. Picking the deck that has the
   * tick calls it as well.
   */
  onPick: (deckId: string | null) => void;
  /**
   * Opens this row's list, or closes it if it is open; the state is held by the card.
   */
  onToggle: () => void;
  onBuild: () => void;
};

/**
 * Has no state of its own. Slot 1 reads “No deck chosen” when empty, while any other slot reads as
 * a choice not to carry one. “Carry nothing” is offered only while the slot holds a deck.
 */
function LoadoutSlotRow({ n, deck, decks, idx, busy, picking, onPick, onToggle, onBuild }: LoadoutSlotRowProps) {
  return (
    <section className="kvt-slot">
      <div className="kvt-slot__head">
        <h4>
          <small>Deck {n}</small>
          {deck?.name ?? (n === 1 ? 'No deck chosen' : 'Not carrying a second deck')}
        </h4>
        {deck?.isPublic && <Badge tone="accent">On the wall</Badge>}
        {decks.length > 0 && (
          <Button size="sm" variant="secondary" disabled={busy} aria-expanded={picking} onClick={onToggle}>
            {picking ? 'Close' : 'Change'}
          </Button>
        )}
      </div>
      {deck && <DeckBeys combos={deck.combos} idx={idx} size={26} />}
      {decks.length === 0 && (
        <p className="kvt-slot__note">
          You haven't built a deck yet —{' '}
          <button type="button" className="kvt-textlink" onClick={onBuild}>
            build one
          </button>{' '}
          and it becomes what you carry.
        </p>
      )}
      {picking && (
        <div className="kvt-picks">
          {decks.map(({ id, name }) => (
            <button key={id} type="button" disabled={busy} onClick={() => onPick(id)}>
              {name} {id === deck?.id && '✓'}
            </button>
          ))}
          {deck && (
            <button type="button" disabled={busy} onClick={() => onPick(null)}>
              Carry nothing in this slot
            </button>
          )}
        </div>
      )}
    </section>
  );
}
