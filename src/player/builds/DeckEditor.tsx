/*
 * Edits a draft of a new or saved deck and sends it merged with what another device may have saved
 * meanwhile. Three versions meet in save: start, the deck as the editor opened; draft, what the
 * fields hold now; and newest, a fresh read from the server. The same start also tells whether
 * there are unsaved changes, which the questions on leaving depend on. An attempt that does not
 * succeed is remembered in unanswered, and this changes both the next attempt and what the form
 * shows.
 */
import { useEffect, useState } from 'react';
import { useChange } from '../../backend/client/useChange';
import { createDeckSaver, listMyDecks, type Deck } from '../../backend/players/playerDecks';
import type { DeckCombo } from '../../engine/model/event';
import { BeyFields } from '../../gear/BeyFields';
import { BEYS_PER_DECK } from '../../gear/checkEntryDecks';
import { isComboComplete, leftoverSlots, normalizeCombo, pickerSlots, setComboSlot } from '../../gear/comboSlots';
import { usePartCatalog, usePartsIndex } from '../../gear/usePartsIndex';
import { Button } from '../../kit/controls/Button';
import { SavingFields } from '../../kit/fields/SavingFields';
import { TextField } from '../../kit/fields/TextField';
import { useAskBeforeLeaving } from '../../kit/hooks/useAskBeforeLeaving';
import { keepDraftUnlessEdited } from '../../kit/hooks/useDraftFromProp';
import type { Read } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { positiveTextStyle, textButtonStyle } from '../../kit/style/styleTokens';
import { jsonEqual } from '../../shared/jsonEqual';
import { OpenedTitle } from '../app/OpenedTitle';
import { useLeaveQuestion } from '../profile/useLeaveQuestion';

const MAX_NAME = 40;
/**
 * One object shared by the empty beys, so a change must make a new combo and not write into this
 * one.
 */
const emptyBey: DeckCombo = { blade: '', ratchet: '', bit: '' };

type DeckEditorProps = { initial: Deck | null; decks: Read<Deck[]>; onSaved: () => void; onCancel: () => void };

/**
 * Puts the saved deck into the list without reading it again. With decks a and b, saving b
 * replaces it in its place, and saving c appends it; null leaves the list as it was.
 */
function withDeck(decks: Deck[], saved: Deck | null): Deck[] {
  if (!saved) return decks;
  const isKnown = decks.some(({ id }) => id === saved.id);
  return isKnown ? decks.map((deck) => (deck.id === saved.id ? saved : deck)) : [...decks, saved];
}

/** A deck's name and its three beys. */
export function DeckEditor({ initial, decks, onSaved, onCancel }: DeckEditorProps) {
  const catalog = usePartCatalog();
  const idx = usePartsIndex();
  // Fixed when the editor mounts, even if initial changes later: it is the base that edits are
  // measured against. The beys are filled up to BEYS_PER_DECK, so a deck stored with one bey too
  // few opens with an empty last one, and each position in draft has its partner here.
  const [start] = useState(() => ({
    name: initial?.name ?? '',
    combos: Array.from({ length: BEYS_PER_DECK }, (_, bey) => initial?.combos[bey] ?? emptyBey),
    isPublic: initial?.isPublic ?? false,
  }));
  const [draft, setDraft] = useState(start);
  // Kept in state so that another try after a failure uses the same saver, which change also asks
  // through isSaved.
  const [saver] = useState(createDeckSaver);
  const { busy, refusal, change } = useChange(decks);
  const isSaving = busy !== null;
  // Deleted on another device, as the server has just said: what was entered here becomes a new deck.
  const isGone = refusal !== null && decks.data?.every(({ id }) => id !== initial?.id);
  // null makes the next save create a deck, and the button's label follows it.
  const id = isGone ? null : (initial?.id ?? null);
  const { name, combos, isPublic } = draft;
  // Integrated parts cover slots, so which parts a bey needs depends on the index as well as on
  // the combo.
  const isComplete = combos.every((combo) => isComboComplete(combo, idx.integrated));

  /** What was sent when no answer came. */
  const [unanswered, setUnanswered] = useState<typeof draft | null>(null);
  // It could only be read later that it had been saved.
  const isSaved = draft === unanswered && !isSaving && !refusal;

  const { setChanged, leave } = useLeaveQuestion(onCancel);
  // Compared by content: typing a letter and removing it again counts as no change.
  const hasChanges = !isSaved && !jsonEqual(draft, start);
  useEffect(() => setChanged(hasChanges), [hasChanges, setChanged]);
  useAskBeforeLeaving(hasChanges);

  // Works on the latest draft and not on the rendered one, so two part changes in quick succession
  // both stay. The other beys keep their objects.
  function changeBey(at: number, change: (combo: DeckCombo) => DeckCombo) {
    setDraft((before) => ({
      ...before,
      combos: before.combos.map((combo, bey) => (bey === at ? change(combo) : combo)),
    }));
  }

  // Merges, sends, and then either closes the editor or notes the failed attempt. saved stays
  // outside work because the shown callback needs the server's result after work has run.
  async function save() {
    let saved: Deck | null = null;
    const work = async () => {
      // What was left alone here stays as another device has saved it since. Sent before, it may be our own.
      const now = id && !unanswered ? (await listMyDecks({ fresh: true })).find((deck) => deck.id === id) : undefined;
      // Without a fresh deck to compare with, the draft stands in for it, and the merge gives back
      // what was entered.
      const newest = now ?? draft;
      // Merges bey by bey. If the first bey was edited here and the second on another device, both
      // edits are sent; had this compared whole lists, one would be lost. A bey that the newest
      // deck lacks is taken from the draft.
      const comboOf = (combo: DeckCombo, bey: number) =>
        keepDraftUnlessEdited(combo, start.combos[bey]!, newest.combos[bey] ?? combo);
      // The name is trimmed after the merge, and each bey is normalized after it too, so parts
      // that its slots don't use are left out whichever side they came from.
      saved = await saver.save({
        id,
        name: keepDraftUnlessEdited(name, start.name, newest.name).trim(),
        combos: combos.map((combo, bey) => normalizeCombo(comboOf(combo, bey), idx.integrated)),
        isPublic: keepDraftUnlessEdited(isPublic, start.isPublic, newest.isPublic),
      });
    };
    const isDone = await change(work, {
      of: 'form',
      isDone: saver.isSaved,
      shown: (all) => withDeck(all, saved),
      otherwise: "Couldn't save the deck",
    });
    // Keeps the very object that was sent. Any edit makes a new draft, so the comparison by
    // identity above stops holding at the first change. A refusal lands here too, which is why
    // isSaved also looks at refusal.
    if (!isDone) return setUnanswered(draft);
    // Has to come before onSaved: the effect that reports changes has not run again yet, and the
    // question on leaving would still count the saved draft as unsaved.
    setChanged(false);
    onSaved();
  }

  return (
    <Card
      title={
        <span className="bx-row">
          <button type="button" aria-label="Back" style={{ ...textButtonStyle, fontSize: 20 }} onClick={leave}>
            ←
          </button>
          <OpenedTitle as="span">{initial ? 'Edit deck' : 'New deck'}</OpenedTitle>
        </span>
      }
    >
      <form
        className="bx-stack"
        onSubmit={(event) => {
          // Keeps the browser from submitting the form itself, which would load the page anew.
          event.preventDefault();
          void save();
        }}
      >
        <SavingFields isSaving={isSaving}>
          <TextField
            label="Deck name"
            placeholder="e.g. Main deck, Anti-attack…"
            maxLength={MAX_NAME}
            autoComplete="off"
            value={name}
            onChange={({ target }) => setDraft({ ...draft, name: target.value })}
          />
          <p className="bx-hint">
            A deck is 3 complete beys — fill every field shown. There's nothing to pick first: start with the Blade
            field. It lists normal blades <em>and</em> lock chips and CX blades, and the rest of the bey follows from
            what you choose. Pick a ratchet-integrated part and the slot it covers disappears; that's a real 2- or
            4-part bey.
            {catalog.length > 0 && ' Start typing to filter, or enter a part the catalog doesn’t have yet.'}
          </p>
          {combos.map((combo, bey) => {
            // Changes with the parts chosen: an integrated part removes a slot, other parts may
            // add one. Any count but three brings up the button to start over.
            const slots = pickerSlots(combo, idx.integrated);
            // Values still held for slots that are no longer shown. They stay in the draft and are
            // named to the player until the bey is saved.
            const leftovers = leftoverSlots(combo, idx.integrated);
            return (
              <fieldset key={bey} className="kvt-bey">
                <legend>Bey {bey + 1}</legend>
                <small>{slots.length}-part</small>
                <BeyFields
                  combo={combo}
                  of={`Bey ${bey + 1}`}
                  onPart={({ key }, part, type) => changeBey(bey, (before) => setComboSlot(before, key, part, type))}
                  catalog={catalog}
                  idx={idx}
                />
                {leftovers.map(({ key, label, value }) => (
                  <p key={key} className="kvt-formnote">
                    Your {label} “{value}” isn't used by this bey — it won't be saved.
                  </p>
                ))}
                {(slots.length !== 3 || leftovers.length > 0) && (
                  <button type="button" style={textButtonStyle} onClick={() => changeBey(bey, () => emptyBey)}>
                    Start this bey over
                  </button>
                )}
              </fieldset>
            );
          })}
          <label className="kvt-wallbox">
            <input
              type="checkbox"
              checked={isPublic}
              onChange={({ target }) => setDraft({ ...draft, isPublic: target.checked })}
            />
            <span>
              Post to the build wall
              <small>
                {isPublic
                  ? 'Visible on the wall and your public profile.'
                  : 'Only you can see it — it can still be a loadout deck.'}
              </small>
            </span>
          </label>
        </SavingFields>
        <div className="bx-card__actions">
          {refusal && (
            <p role="alert" className="kvt-formnote kvt-formnote--error">
              {refusal.text}
            </p>
          )}
          {isSaved && <output style={positiveTextStyle}>Saved ✓</output>}
          {!isComplete && (
            <p className="kvt-formnote">Every bey needs all of its parts before this deck can be saved.</p>
          )}
          <Button type="button" variant="ghost" disabled={isSaving} onClick={leave}>
            Cancel
          </Button>
          <Button type="submit" disabled={isSaving || !name.trim() || !isComplete}>
            {isSaving ? 'Saving…' : id ? 'Save deck' : 'Create deck'}
          </Button>
        </div>
      </form>
    </Card>
  );
}
