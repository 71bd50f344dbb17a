/*
 * Takes a username, a first password and an organization name, has the account made, and then
 * shows the details to hand over. The form and the result are separate states, so emptying the
 * form leaves the result readable. A submit goes through useAction, which supplies the busy mark
 * and the error text, and ends by telling the parent to read its accounts again.
 */
import { useState } from 'react';
import { adminCreateOrganizer } from '../../backend/communities/administration';
import { canRedirectToProvider } from '../../backend/signIn/useAuth';
import { GOOGLE_WEB_CLIENT_ID } from '../../config';
import { Button } from '../../kit/controls/Button';
import { SavingFields } from '../../kit/fields/SavingFields';
import { TextField } from '../../kit/fields/TextField';
import { Card } from '../../kit/layout/Card';
import { hintTextStyle, monoDigitsStyle } from '../../kit/style/styleTokens';
import { ErrorLine } from '../ErrorLine';
import { useAction } from '../useAction';

/**
 * The sentence about linking Google appears only if a client id is set and this environment can
 * redirect to the provider.
 */
const canLinkGoogle = GOOGLE_WEB_CLIENT_ID !== '' && canRedirectToProvider;
/**
 * Serves as the blank form and also gives the type of the created details, so a field added here
 * is wanted in both.
 */
const EMPTY = { username: '', password: '', orgName: '' };

/** Makes somebody an organizer. The password stands here until the next one is made, and nowhere else. */
export function CreateOrganizerCard({ onCreated }: { onCreated: () => Promise<unknown> }) {
  // Holds the text as typed, except that the username is put into lower case with each keystroke.
  const [form, setForm] = useState(EMPTY);
  // Null until the first success. A later failed attempt doesn't touch it, so the details made
  // before stay on screen.
  const [created, setCreated] = useState<typeof EMPTY | null>(null);
  const { busy, error, run } = useAction();
  // The trimmed forms are what is sent and what the button checks: three spaces count as no
  // username, and " Harbour Bladers " is sent as "Harbour Bladers".
  const username = form.username.trim();
  const orgName = form.orgName.trim();

  // The button holds a submit back until there are a username, an organization name and at least 6
  // characters of password; nothing is checked again here.
  async function create() {
    // The password is sent exactly as typed, without trimming, and kept for the strip below.
    const { password } = form;
    // The username and organization name on the strip come from the answer, not from the form, so
    // they are shown as the backend gave them back. The password shown is the typed one, put
    // beside them. If the call throws, setCreated is not reached.
    const done = await run(
      'create',
      async () => setCreated({ password, ...(await adminCreateOrganizer(username, password, orgName)) }),
      'Could not create the account',
    );
    // After a failure the typed values stay in the form for another try.
    if (done) setForm(EMPTY);
    // Also after a failure: the account may have been made, and only the answer was lost.
    await onCreated();
  }

  return (
    <Card title="Admin · Create organizer">
      <form
        className="bx-stack"
        autoComplete="off"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          void create();
        }}
      >
        <p style={hintTextStyle}>
          Make a ready-to-go organizer account that signs in with a <strong>username + password</strong> — no email
          needed. Their org is created + verified immediately.{' '}
          {canLinkGoogle && 'They can link Google for email login later (username login still works).'}
        </p>
        <div className="org-fields">
          <SavingFields isSaving={busy !== null}>
            <TextField
              label="Username"
              hint="3–20 chars: letters, numbers, _"
              placeholder="harbour_bladers"
              autoCapitalize="none"
              spellCheck={false}
              value={form.username}
              onChange={(event) => setForm({ ...form, username: event.target.value.toLowerCase() })}
            />
            <TextField
              label="Temp password"
              placeholder="at least 6 chars"
              // What is typed covers the placeholder, and the button waits for it.
              hint={form.password && 'at least 6 chars'}
              mono
              autoComplete="off"
              autoCapitalize="none"
              spellCheck={false}
              value={form.password}
              onChange={(event) => setForm({ ...form, password: event.target.value })}
            />
            <TextField
              label="Organization name"
              placeholder="Harbour Bladers"
              value={form.orgName}
              onChange={(event) => setForm({ ...form, orgName: event.target.value })}
            />
          </SavingFields>
        </div>
        <ErrorLine>{error}</ErrorLine>
        <div>
          <Button type="submit" disabled={busy !== null || !username || form.password.length < 6 || !orgName}>
            {busy ? 'Creating…' : 'Create account'}
          </Button>
        </div>
        {created && (
          <output className="org-strip">
            ✓ Created <strong>{created.orgName}</strong>. Hand these to the organizer:
            <br />
            <span style={monoDigitsStyle}>
              username: <strong>{created.username}</strong>
              {'\u00a0·\u00a0'}
              password: <strong>{created.password}</strong>
            </span>
            <br />
            They sign in at the console with the username + password. (Tell them to change the password in their account
            once in.)
          </output>
        )}
      </form>
    </Card>
  );
}
