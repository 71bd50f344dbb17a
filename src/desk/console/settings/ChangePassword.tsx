/*
 * Switches between a single button and a form for a new password, with draft deciding which of
 * them is shown. Saving keeps the form open until changePassword answers: a refusal leaves the
 * typed text in place, success closes the form and puts a "Saved" badge beside the button.
 */
import { useState } from 'react';
import { useAuth } from '../../../backend/signIn/useAuth';
import { Button } from '../../../kit/controls/Button';
import { SavingFields } from '../../../kit/fields/SavingFields';
import { TextField } from '../../../kit/fields/TextField';
import { Badge } from '../../../kit/layout/Badge';
import { errorTextStyle } from '../../../kit/style/styleTokens';

/**
 * Shared as the starting value of each opening; edits spread the draft into a new object, so this
 * one stays empty.
 */
const EMPTY = { password: '', again: '' };

/** Organizers begin with a password that somebody else made. */
export function ChangePassword() {
  const { changePassword } = useAuth();
  /** What is typed; null while the form is only a button. */
  const [draft, setDraft] = useState<typeof EMPTY | null>(null);
  const [isSaving, setSaving] = useState(false);
  const [isSaved, setSaved] = useState(false);
  const [error, setError] = useState<string | null>(null);

  if (!draft) {
    return (
      <div className="bx-row">
        <Button
          variant="secondary"
          size="sm"
          onClick={() => {
            setDraft(EMPTY);
            // Without this the badge of an earlier change would be back after opening the form and
            // cancelling.
            setSaved(false);
          }}
        >
          Change password
        </Button>
        {isSaved && <Badge tone="win">Saved</Badge>}
      </div>
    );
  }

  // Only a wrong beginning is reported, so nobody is told off in the middle of typing. With
  // "abcdef" above, "abc" passes, while "abd" and "abcdefg" show the error. The submit button is
  // stricter and needs both fields to be equal.
  const isMistyped = draft.again !== '' && !draft.password.startsWith(draft.again);

  async function save(password: string) {
    // While this is set, the fields get isSaving and both buttons are disabled, so the form can't
    // be sent twice.
    setSaving(true);
    setError(null);
    const { error: refusal } = await changePassword(password);
    // Cleared before the refusal is looked at, because a refused password has to leave the form
    // usable again.
    setSaving(false);
    if (refusal) return setError(refusal.message);
    setSaved(true);
    // Dropping the draft closes the form and also removes the typed password from state.
    setDraft(null);
  }

  return (
    <form
      className="bx-stack"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        void save(draft.password);
      }}
    >
      <SavingFields isSaving={isSaving}>
        <TextField
          label="New password"
          type="password"
          autoComplete="new-password"
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- opened to be typed into
          autoFocus
          hint="At least 6 characters. Your other devices have to sign in again."
          value={draft.password}
          onChange={(event) => setDraft({ ...draft, password: event.target.value })}
        />
        <TextField
          label="New password, again"
          type="password"
          autoComplete="new-password"
          error={isMistyped && 'That is not the same.'}
          value={draft.again}
          onChange={(event) => setDraft({ ...draft, again: event.target.value })}
        />
      </SavingFields>
      {error && (
        <p role="alert" style={errorTextStyle}>
          {error}
        </p>
      )}
      <div className="bx-row">
        <Button
          type="submit"
          size="sm"
          disabled={isSaving || draft.password.length < 6 || draft.again !== draft.password}
        >
          {isSaving ? 'Saving…' : 'Save password'}
        </Button>
        <Button type="button" variant="ghost" size="sm" disabled={isSaving} onClick={() => setDraft(null)}>
          Cancel
        </Button>
      </div>
    </form>
  );
}
