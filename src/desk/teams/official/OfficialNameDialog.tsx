/*
 * Asks for a ranking name that may differ from the one on the bracket, and hands back its cleaned
 * form. The typed text stays in the field as it is; the cleaned one is derived on each render and
 * shown in the hint and on the button, so the user sees what will be saved.
 */
import { useState } from 'react';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { TextField } from '../../../kit/fields/TextField';
import { errorTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { cleanTeamName, isTeamName } from '../../../shared/teamNames';

type OfficialNameDialogProps = { name: string; onClose: () => void; onSave: (officialName: string) => void };

/** A name for the ranking; the one on the event's bracket stays. */
export function OfficialNameDialog({ name, onClose, onSave }: OfficialNameDialogProps) {
  const [typed, setTyped] = useState(name);
  // This, not the typed text, is what gets saved. The notice compares it with the trimmed input,
  // so spaces at the ends alone do not bring it up.
  const clean = cleanTeamName(typed);
  const isValid = isTeamName(typed);
  return (
    <ModalDialog title="Another official name" width={480} onClose={onClose}>
      <form
        className="bx-stack"
        onSubmit={(event) => {
          // Keeps the browser from sending the form itself, which would reload the page.
          event.preventDefault();
          // The dialog closes before the save begins and does not wait for it, so a refusal has to
          // be shown by the caller. OfficialTeamChip does that from the answer to its create call.
          onClose();
          onSave(clean);
        }}
      >
        <p className="bx-hint">
          Official names are unique across Korvanta (capitals, spaces, dashes, dots and accents don't count). The name
          on this event's bracket stays as it is.
        </p>
        <TextField
          label="Official team name"
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- opened to be typed into
          autoFocus
          maxLength={40}
          autoComplete="off"
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
        />
        {clean !== '' && clean !== typed.trim() && (
          <p style={warningTextStyle}>Saved as “{clean}” (symbols and emoji are left out).</p>
        )}
        {!isValid && <p style={errorTextStyle}>The name needs at least 2 letters or digits.</p>}
        <div className="bx-row bx-row--end">
          <Button type="button" variant="ghost" onClick={onClose}>
            Cancel
          </Button>
          <Button disabled={!isValid}>Make official as “{clean || '…'}”</Button>
        </div>
      </form>
    </ModalDialog>
  );
}
