/*
 * Shows a small button that turns in place into a one-field form and renames an organization on
 * the server. The draft text doubles as the mode: null shows the button, and a string, even an
 * empty one, shows the form. Submitting trims the draft and hands it to `save`, which closes the
 * form by setting the draft back to null.
 */
import { useState } from 'react';
import { adminRenameOrg } from '../../backend/communities/administration';
import { Button } from '../../kit/controls/Button';
import { TextField } from '../../kit/fields/TextField';
import { useAction } from '../useAction';

type RenameOrgButtonProps = { orgId: string; name: string; onRenamed: () => Promise<unknown> };

export function RenameOrgButton({ orgId, name, onRenamed }: RenameOrgButtonProps) {
  /** What is typed; null while the button is only a button. */
  const [draft, setDraft] = useState<string | null>(null);
  const { busy, error, run } = useAction();

  if (draft === null) {
    return (
      <Button size="sm" variant="ghost" title="Rename this organization" onClick={() => setDraft(name)}>
        Rename
      </Button>
    );
  }

  async function save(newName: string) {
    // An emptied field or the old name is no change: the form closes without a call to the server.
    // For "Cup Club", typing " Cup Club " arrives here trimmed and ends that way.
    const isNew = newName !== '' && newName !== name;
    const rename = () => adminRenameOrg(orgId, newName).then(onRenamed);
    // A falsy answer from `run` leaves the draft alone, so the form stays open with the typed name
    // still in it.
    if (!isNew || (await run('rename', rename, 'Could not rename it'))) setDraft(null);
  }

  return (
    <form
      className="bx-row"
      onSubmit={(event) => {
        event.preventDefault();
        void save(draft.trim());
      }}
    >
      <TextField
        aria-label={`New name of ${name}`}
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- opened to be typed into
        autoFocus
        value={draft}
        disabled={busy !== null}
        error={error}
        onChange={(event) => setDraft(event.target.value)}
      />
      <Button type="submit" size="sm" disabled={busy !== null}>
        {busy ? '…' : 'Save'}
      </Button>
      <Button type="button" size="sm" variant="ghost" disabled={busy !== null} onClick={() => setDraft(null)}>
        Cancel
      </Button>
    </form>
  );
}
