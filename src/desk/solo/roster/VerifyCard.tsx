/*
 * Lets a helper compare a found player's decks with what they brought, correct them and put the
 * player on the roster. The decks are edited in local state; each render checks them together with
 * the decks already entered, and that result decides whether the adding button is enabled. A
 * resemblance to somebody active on the roster raises a question that can be waved through or can
 * close the card. Nothing is stored here: the result leaves through onAdd, and the card closes
 * through onClose.
 */
import { useEffect, useRef, useState, type MouseEvent } from 'react';
import type { CatalogPart } from '../../../backend/players/partCatalog';
import { PLAYERS_PLACE } from '../../../config';
import type { EntryDeck, PlayerEntry } from '../../../engine/model/event';
import { maybeSamePerson } from '../../../engine/roster/maybeSamePerson';
import { decksOf, numberedName, type Roster } from '../../../engine/roster/readRoster';
import { checkEntryDecks, deckPartValues, savedEntryDecks } from '../../../gear/checkEntryDecks';
import type { PartsIndex } from '../../../gear/partsIndex';
import { SavedBuildsPicker } from '../../../gear/SavedBuildsPicker';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { AuraAvatar } from '../../../kit/people/AuraAvatar';
import { buttonRowStyle, noticeBoxStyle } from '../../../kit/style/styleTokens';
import { EntryDecksEditor } from './EntryDecksEditor';
import type { CheckedPlayer } from './playerFinder';
import { takeFocus } from './takeFocus';

/** Below, there is room for the player's saved builds: they come a moment later and push the buttons down. */
const IN_VIEW = { scrollMarginBlock: 'calc(var(--warning-height) + var(--space-3)) 100px' };

/**
 * The player, the decks on file and where those came from arrive through CheckedPlayer; the rest
 * describes the roster the player would join.
 */
type VerifyCardProps = CheckedPlayer & {
  roster: Roster;
  /** The person's entries that play already. */
  entries: readonly PlayerEntry[];
  catalog: readonly CatalogPart[];
  index: PartsIndex;
  isAdmin: boolean;
  /**
   * Receives an empty list when the player is added without a deck, otherwise the decks as
   * savedEntryDecks returns them.
   */
  onAdd: (decks: EntryDeck[]) => void;
  onClose: () => void;
};

/** The parts in the player's bag are compared with the decks on file; then the player goes on the roster. */
export function VerifyCard(props: VerifyCardProps) {
  const { player, deckSource, rsvped, roster, entries, catalog, index, isAdmin, onAdd, onClose } = props;
  // Only the starting value comes from the props. Later changes to the prop don't overwrite
  // corrections made in the card.
  const [decks, setDecks] = useState(props.decks);
  const [isSomeoneElse, setIsSomeoneElse] = useState(false);
  const card = useRef<HTMLElement>(null);

  // Straight to what asks to be read first, else to the button that adds.
  useEffect(() => {
    // Somebody types the next name or a list already: a blank in it would press that button.
    const { activeElement: field } = document;
    // An empty input may lose the focus, a filled one may not. A textarea keeps it even when it is
    // empty.
    if (field instanceof HTMLTextAreaElement || (field instanceof HTMLInputElement && field.value !== '')) return;
    const find = (selector: string) => card.current?.querySelector<HTMLElement>(selector);
    // The warning is the only alert looked up here, and it is gone once the helper has said that
    // this is a different person. The effect then runs again, because the button that was pressed
    // vanished together with the focus.
    const question = find('[role="alert"]');
    // The order is warning, first enabled button marked data-first, then the card itself. A
    // blocked adding button is skipped by :enabled, and since the closing button carries the mark
    // only when nothing can be added, the card takes the focus in that case.
    takeFocus(question ?? find('[data-first]:enabled') ?? card.current, card.current);
    // A card that is higher than the screen begins at its top: whose decks are these?
    find('header')?.scrollIntoView({ block: 'nearest' });
    // Scrolled last so that the question wins when the header and the warning don't fit on the
    // screen together.
    question?.scrollIntoView({ block: 'nearest' });
  }, [isSomeoneElse]);

  const entered = decksOf(entries);
  // An account has room for two entries: with none there are 2 places, with one there is 1, and
  // with two or more there are 0. The clamp keeps the number from going negative, and it also
  // limits what a picked saved build may add.
  const places = Math.max(0, 2 - entries.length);
  // The decks already entered are part of the check, so a second deck is judged together with the
  // first one.
  const check = checkEntryDecks(decks, entered, index);
  // One field that is more than whitespace is enough. Without any, the card offers to add the
  // player without a deck, provided they have no entry yet.
  const hasParts = deckPartValues(decks).some((value) => value.trim());
  // An empty handle is passed as undefined, so that it counts as no handle and not as a handle of
  // its own.
  const lookalikes = roster.active.filter((entry) =>
    maybeSamePerson(entry, { displayName: player.displayName, accountHandle: player.handle || undefined }),
  );
  // Counts the decks that would really be handed over, not the ones open in the editor, so the
  // button says 2 decks only when two will be added.
  const savedCount = savedEntryDecks(decks, index).length;
  // The browser counts quick successive clicks in detail: the second of a double press has 2 and
  // is stopped in the capture phase, before any button in the card sees it. A click made by
  // keyboard has 0 and passes.
  const canAdd = entries.length < 2 && hasParts;
  /** The second half of a double press that opened this card may land here: nobody has looked at the decks yet. */
  const dropSecondPress = (event: MouseEvent) => event.detail > 1 && event.stopPropagation();

  return (
    <section
      ref={card}
      tabIndex={-1}
      aria-label={`Verify ${player.displayName}`}
      className="bx-roster__stack"
      style={{ ...noticeBoxStyle, ...IN_VIEW, borderColor: 'var(--accent-line)' }}
      onClickCapture={dropSecondPress}
    >
      <header className="bx-row" style={IN_VIEW}>
        <AuraAvatar src={player.avatarUrl} name={player.displayName} aura={player.auraColor} size={40} />
        <div style={{ flex: '1 1 180px', minWidth: 0, overflowWrap: 'anywhere', lineHeight: 1.35 }}>
          <strong style={{ fontSize: 'var(--text-lg)' }}>{player.displayName}</strong>
          {player.handle && <div style={{ color: 'var(--text-2)', fontSize: 'var(--text-sm)' }}>@{player.handle}</div>}
        </div>
        <Badge tone={rsvped ? 'win' : 'neutral'}>{rsvped ? "RSVP'd" : 'Walk-in'}</Badge>
        {deckSource === 'rsvp' && (
          <Badge tone="info" title="The decks they declared when they RSVP’d">
            RSVP decks
          </Badge>
        )}
        {deckSource === 'loadout' && (
          <Badge tone="info" title="Their standing loadout (walk-in — nothing declared for this event)">
            Standing loadout
          </Badge>
        )}
        {entries.length > 0 && (
          <Badge tone="accent">{entries.length > 1 ? 'On roster ✓ · 2 decks' : '1 entry — can add a 2nd deck'}</Badge>
        )}
        {!hasParts && entries.length === 0 && (
          <Button type="button" variant="secondary" data-first onClick={() => onAdd([])}>
            Add without a deck
          </Button>
        )}
      </header>

      {(decks.length > 0 || places > 0) && (
        <p className="bx-roster__hint">
          {decks.length > 0
            ? "Check the bag against these parts — and CORRECT any field where what they brought differs (their saved builds are never touched, only this event's record):"
            : `No decks on file — no RSVP declaration and no standing loadout. Have them set their loadout ${PLAYERS_PLACE}, or enter what they brought yourself with ＋ Add a deck.`}
        </p>
      )}
      {player.handle && (
        <SavedBuildsPicker
          handle={player.handle}
          current={[...decks, ...entered]}
          onPick={(deck) => decks.length < places && setDecks([...decks, deck])}
        />
      )}
      <EntryDecksEditor
        decks={decks}
        onChange={setDecks}
        entered={entered}
        places={places}
        check={check}
        problem={check.text}
        catalog={catalog}
        isAdmin={isAdmin}
      />

      {lookalikes.length > 0 && !isSomeoneElse && (
        <div role="alert" tabIndex={-1} className="bx-roster__warning" style={IN_VIEW}>
          <span>
            ⚠ Looks like {lookalikes.map((entry) => numberedName(roster, entry)).join(', ')} — same person? One human
            entered twice means wrong bye maths, a wrong field size, and money marked on the wrong entry.
          </span>
          <div style={{ ...buttonRowStyle, marginTop: 0 }}>
            <Button type="button" variant="secondary" size="sm" onClick={() => setIsSomeoneElse(true)}>
              Different person — add anyway
            </Button>
            <Button type="button" variant="secondary" size="sm" onClick={onClose}>
              Same person — cancel
            </Button>
          </div>
        </div>
      )}

      <div style={{ ...buttonRowStyle, marginTop: 0 }}>
        {canAdd && (
          <Button
            type="button"
            data-first
            disabled={check.blockReason !== undefined}
            title={check.blockReason}
            // Its words say what is being agreed to: they wrap on a phone instead of being cut.
            style={{ height: 'auto', minHeight: 40, paddingBlock: 8, whiteSpace: 'normal' }}
            onClick={() => onAdd(savedEntryDecks(decks, index))}
          >
            ✓ Parts match — add {entries.length === 1 ? 'their 2nd deck' : 'to roster'}
            {savedCount === 2 && ' · 2 decks'}
          </Button>
        )}
        <Button type="button" variant="ghost" data-first={canAdd ? undefined : true} onClick={onClose}>
          {entries.length > 1 ? 'Done' : decks.length > 0 ? '✗ Don’t add' : 'Close'}
        </Button>
      </div>
    </section>
  );
}
