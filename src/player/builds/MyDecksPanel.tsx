/*
 * Shows the player's loadout slots and their decks, or in place of both the form for a new or a
 * kept deck. The list comes from one read through `useDeckChanges`; slot picks, publishing and
 * deleting go back through its `carry` and `change`, and share one busy flag and one error line.
 * The form is tied to the browser's history: opening it pushes an entry with a mark, and closing
 * it steps back, which lets the popstate handler clear `editor`.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { deleteDeck, publishDeck, setMyLoadout, unpublishDeck, type Deck } from '../../backend/players/playerDecks';
import { usePartsIndex } from '../../gear/usePartsIndex';
import { Button } from '../../kit/controls/Button';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { isRecord } from '../../shared/isRecord';
import { BUILDS_SHEET } from './buildsSheet';
import { DeckCard } from './DeckCard';
import { DeckEditor } from './DeckEditor';
import { deckInSlot, firstLoadout, LOADOUT_SLOTS, loadoutClashes } from './loadout';
import { LoadoutSlotSelect } from './LoadoutSlotSelect';
import { useDeckChanges, useMyDecks } from './useMyDecks';

export const MAX_DECKS = 8;
const FAILED = 'That did not work';

/** Once a page load: whoever empties both slots later has meant it. */
let isLoadoutAutoFilled = false;

const isDeckForm = (state: unknown) => isRecord(state) && state.kvtDeckForm === true;

/** What the player carries to events, and every deck they keep. */
export function MyDecksPanel() {
  injectStyleOnce('kvt-builds-style', BUILDS_SHEET);
  const read = useMyDecks();
  const { decks, isBusy, error, change, carry } = useDeckChanges(read);
  const idx = usePartsIndex();
  /** The form that stands in the list's place: without a deck, for a new one. */
  const [editor, setEditor] = useState<{ deck: Deck | null } | null>(null);
  // The form that is open now, for callbacks that were made in an earlier render. `edit` makes a
  // new object each time, so even the same deck opened twice counts as two forms, and a late save
  // of the first does not close the second.
  const openEditor = useRef(editor);
  const list = useRef<HTMLDivElement>(null);
  /** How far the list was scrolled when the form took its place. */
  const listTop = useRef<number | null>(null);
  const { reload } = read;
  // A list still being read again may be out of date, so the automatic loadout waits for a
  // finished read without an error.
  const isCurrent = !read.isReading && !read.error;

  useEffect(() => {
    // These returns leave the flag unset, so the effect tries again when its inputs change. A
    // player who starts with no decks therefore still gets the first one they build put into slot
    // 1.
    if (isLoadoutAutoFilled || !isCurrent || !decks || decks.length === 0 || !idx.integrated) return;
    // Set before the request goes out: the reload after it brings new decks and runs this effect
    // again, which would otherwise send a second request.
    isLoadoutAutoFilled = true;
    const loadout = firstLoadout(decks, idx);
    // Nobody asked for it: when it fails, the slots stay empty and say what to do.
    if (loadout) setMyLoadout(...loadout).then(reload, reload);
  }, [decks, isCurrent, idx, reload]);

  // A layout effect runs before the browser paints, so the list returns at its old place without a
  // visible jump from the top.
  useLayoutEffect(() => {
    openEditor.current = editor;
    // While the form is open the remembered place must stay. It is null on the first mount, when
    // there is nothing to restore.
    if (editor || listTop.current === null) return;
    list.current?.closest('main')?.scrollTo(0, listTop.current);
    listTop.current = null;
  }, [editor]);

  // The form stands on an entry of its own, above the place in the app that it was opened from.
  const edit = (deck: Deck | null) => {
    // Has to be read before `setEditor`: once the form is drawn, the list is gone and its ref is
    // null.
    listTop.current = list.current?.closest('main')?.scrollTop ?? null;
    // `pushState` fires no popstate event, so the form is opened by hand on the next line. The
    // spread keeps what others have stored in the entry.
    history.pushState({ ...history.state, kvtDeckForm: true }, '');
    setEditor({ deck });
  };
  // With the mark on the current entry, Cancel and a finished save take the same way as the
  // browser's Back button: popstate arrives and `popped` clears the editor. Without the mark,
  // going back would leave the wrong entry, so the state is cleared directly.
  const close = () => (isDeckForm(history.state) ? history.back() : setEditor(null));
  const isEditing = editor !== null;
  useEffect(() => {
    // A reload closes the form and leaves its entry: nothing is there to go back from.
    const leaveEmptyEntry = () => {
      if (isEditing || !isDeckForm(history.state)) return;
      // The mark goes before the step back, so that Forward later finds a plain entry and is not
      // sent back again.
      history.replaceState({ ...history.state, kvtDeckForm: undefined }, '');
      history.back();
    };
    // Arriving on a marked entry with no form open, as by Forward after closing, leaves it at
    // once; with the form open it changes nothing. An entry without the mark means the form has
    // been left.
    const popped = () => (isDeckForm(history.state) ? leaveEmptyEntry() : setEditor(null));
    leaveEmptyEntry();
    window.addEventListener('popstate', popped);
    return () => window.removeEventListener('popstate', popped);
  }, [isEditing]);

  // Stands after the last hook, since React needs the same hooks in every render, and before the
  // check of the list, so a failing read does not take an open form away.
  if (editor) {
    return (
      <DeckEditor
        initial={editor.deck}
        decks={read}
        // An answer may come late, when another form is open.
        onSaved={() => openEditor.current === editor && close()}
        onCancel={close}
      />
    );
  }
  // An error counts here just when there is no list at all; with decks at hand they stay in sight
  // and the trouble is shown above them.
  if (!decks) {
    return read.error ? (
      <ReadTrouble read={read} text="Could not load your decks — check your connection." />
    ) : (
      <Card>Loading your decks…</Card>
    );
  }

  const publish = ({ id, isPublic }: Deck) =>
    change(() => (isPublic ? unpublishDeck : publishDeck)(id), {
      of: id,
      // `isPublic` is the value from before the press. For a private deck this holds once a list
      // has the deck as public; a list without the deck never counts as done.
      isDone: (all) => all.some((deck) => deck.id === id && deck.isPublic !== isPublic),
      shown: (all) => all.map((deck) => (deck.id === id ? { ...deck, isPublic: !isPublic } : deck)),
      otherwise: FAILED,
    });
  const remove = ({ id }: Deck) =>
    change(() => deleteDeck(id), {
      of: id,
      // `every` is true for an empty list, so deleting the last deck counts as done too.
      isDone: (all) => all.every((deck) => deck.id !== id),
      shown: (all) => all.filter((deck) => deck.id !== id),
      otherwise: FAILED,
    });

  const clashes = loadoutClashes(decks, idx);
  // At 8 decks the button locks and the count reads 8/8; `>=` keeps it locked should a list ever
  // hold more.
  const isFull = decks.length >= MAX_DECKS;
  return (
    <>
      <ReadTrouble read={read} />
      <Card ref={list} title="Your loadout">
        <div className="bx-stack">
          <p className="bx-hint">
            What you carry. Pre-register for an event and these go with you — judges check them at the door.
          </p>
          {LOADOUT_SLOTS.map((n) => (
            <LoadoutSlotSelect
              key={n}
              n={n}
              deck={deckInSlot(decks, n)}
              decks={decks}
              idx={idx}
              busy={isBusy}
              onPick={(id) => void carry(n, id)}
              onNew={() => edit(null)}
            />
          ))}
          {clashes.length > 0 && (
            <output className="kvt-clash">
              <strong>
                ⚠ You can't enter with this — {clashes.length} {clashes.length === 1 ? 'clash' : 'clashes'}
              </strong>
              {clashes.map((text) => (
                <span key={text}>{text}</span>
              ))}
              <small>
                Two decks entered for one tournament can't share a part — blade, ratchet or bit. You own one of each
                piece, so it can't be in two beys at once. Pre-registration stays blocked until this is clear.
              </small>
            </output>
          )}
        </div>
      </Card>
      <Card
        title="Your decks"
        action={
          <span className="kvt-count">
            {decks.length}/{MAX_DECKS}
          </span>
        }
      >
        <div className="bx-stack">
          {decks.length === 0 ? (
            <p className="bx-hint">
              No decks yet. A deck is 3 complete beys — the Beyblade X 3on3 format. Build one and it becomes what you
              carry to events.
            </p>
          ) : (
            <ul className="kvt-slots">
              {decks.map((deck) => (
                <DeckCard
                  key={deck.id}
                  deck={deck}
                  idx={idx}
                  busy={isBusy}
                  onEdit={() => edit(deck)}
                  onPublish={() => void publish(deck)}
                  onDelete={() => void remove(deck)}
                />
              ))}
            </ul>
          )}
          <Button block disabled={isBusy || isFull} onClick={() => edit(null)}>
            {isFull ? `Deck limit reached (${MAX_DECKS})` : '+ New deck'}
          </Button>
        </div>
      </Card>
      {error && (
        <p role="alert" className="kvt-refusal">
          {error}
        </p>
      )}
    </>
  );
}
