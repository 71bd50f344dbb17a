/*
 * Shows which deck the player has picked for one event of their team and, while the deck is still
 * open to change, lets them pick another. The card switches between a display row and the picker;
 * the picker keeps its own saving and refusal state, which is gone once it closes. A successful
 * save closes the picker and then passes a text up to the parent. The deck's name itself comes
 * from the registration, so the card shows a new one when the parent passes in new data.
 */
import { useState } from 'react';
import type { TeamEventRegistration } from '../../backend/teams/myTeam';
import { setTeamEventDeck } from '../../backend/teams/playerTeams';
import { Button } from '../../kit/controls/Button';
import { deckChipStyle, positiveTextStyle } from '../../kit/style/styleTokens';
import { OpenedTitle } from '../app/OpenedTitle';
import { PickDeckPrompt } from './PickDeckPrompt';
import { TeamDeckChoice } from './TeamDeckChoice';
import { isDeckOpen } from './teamRules';
import { teamRefusal } from './teamTexts';
import { useDeckForEvent } from './useDeckForEvent';

type TeamEventDeckCardProps = {
  reg: TeamEventRegistration;
  onSaved: (text: string) => void;
  /** Opens the picker at once. */
  autoOpen?: boolean;
};

/** What I play at one event of my team. */
export function TeamEventDeckCard({ reg, onSaved, autoOpen = false }: TeamEventDeckCardProps) {
  const { title, myDeck } = reg;
  const isOpen = isDeckOpen(reg);
  // Read on the first render alone: a later change of `autoOpen` doesn't open the picker. A deck
  // that is closed to change doesn't open it either, whatever the caller asks for.
  const [isPicking, setPicking] = useState(autoOpen && isOpen);

  return (
    <div className="bx-stack bx-stack--tight">
      {myDeck ? (
        <div className="bx-row">
          🧩 Your deck:{' '}
          <span style={{ ...deckChipStyle, borderColor: 'var(--win)', color: 'var(--win)' }}>{myDeck.name}</span>
          {isOpen && !isPicking && (
            <button type="button" className="kvt-textlink" onClick={() => setPicking(true)}>
              Change deck
            </button>
          )}
        </div>
      ) : (
        !isPicking &&
        (isOpen ? (
          <PickDeckPrompt title={title} onPick={() => setPicking(true)} />
        ) : (
          <p className="kvt-formnote">⚠ Your deck: not picked yet — give it at the desk</p>
        ))
      )}
      {isPicking && (
        <DeckPicker
          reg={reg}
          onClose={() => setPicking(false)}
          onSaved={() => {
            setPicking(false);
            onSaved(`Your deck for ${title} is saved ✓ — you can change it here until the desk checks your team in.`);
          }}
        />
      )}
    </div>
  );
}

type DeckPickerProps = { reg: TeamEventRegistration; onClose: () => void; onSaved: () => void };

function DeckPicker({ reg: { event, title, myDeck }, onClose, onSaved }: DeckPickerProps) {
  // `choice` is what the list of decks needs; `playable` is the deck that may be sent, and without
  // one the save button stays disabled.
  const { playable, ...choice } = useDeckForEvent(myDeck?.id);
  const [isSaving, setSaving] = useState(false);
  const [refused, setRefused] = useState<{ deckId: string; text: string } | null>(null);
  // A refusal belongs to the deck that was sent. If deck A is refused and the player selects B,
  // the text disappears; going back to A shows it again, until the next save clears it.
  const refusal = refused?.deckId === playable?.id ? refused : null;

  async function save(deckId: string) {
    setSaving(true);
    setRefused(null);
    // Success leaves `isSaving` set, because `onSaved` makes the card remove this picker. A
    // refusal keeps it on screen, so that path has to free the buttons again.
    await setTeamEventDeck(event, deckId).then(onSaved, (reason: unknown) => {
      setRefused({ deckId, text: teamRefusal(reason) });
      setSaving(false);
    });
  }

  return (
    <div className="kvt-slot">
      <div className="kvt-slot__head">
        <OpenedTitle>🧩 Your deck for {title}</OpenedTitle>
      </div>
      <p className="kvt-slot__note">1 per player. You can change it until the desk checks your team in.</p>
      <TeamDeckChoice {...choice} />
      {refusal &&
        // It could only be read later that it had been saved.
        (refusal.deckId === myDeck?.id ? (
          <output style={positiveTextStyle}>Saved ✓</output>
        ) : (
          <p role="alert" className="kvt-formnote kvt-formnote--error">
            {refusal.text}
          </p>
        ))}
      <div className="bx-row">
        <Button disabled={isSaving || !playable} onClick={() => playable && void save(playable.id)}>
          {isSaving ? '…' : 'Save deck'}
        </Button>
        <Button variant="ghost" disabled={isSaving} onClick={onClose}>
          Cancel
        </Button>
      </div>
    </div>
  );
}
