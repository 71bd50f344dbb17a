/*
 * Offers an administrator a button that replaces an organizer's password, and then shows the new
 * login in the button's place. The password is made in the browser, sent to the server, and kept
 * only in this component's state for display. Until `issued` is set the button stands; afterwards
 * the login does, so another reset from the same mounted row isn't possible.
 */
import { useState } from 'react';
import { adminResetOrgPassword } from '../../backend/communities/administration';
import { Button } from '../../kit/controls/Button';
import { Badge } from '../../kit/layout/Badge';
import { monoDigitsStyle } from '../../kit/style/styleTokens';
import { ErrorLine } from '../ErrorLine';
import { useAction } from '../useAction';
import { newResetPassword } from './newResetPassword';

/** Gives an organizer who lost theirs a new password. It is shown here once, for as long as the row stands. */
export function ResetLoginButton({ userId, username }: { userId: string; username: string }) {
  const [issued, setIssued] = useState<{ login: string; password: string } | null>(null);
  const { busy, error, run } = useAction();

  async function reset() {
    const question = `Re-issue a NEW password for @${username}?\n\nTheir current password stops working. Every laptop signed in with this account asks for the new login within the hour, one that runs an event, too.`;
    // The question comes before anything is generated or sent: declining leaves the current
    // password working.
    if (!window.confirm(question)) return;
    const password = newResetPassword();
    // The login is awaited before `setIssued` is called, so a rejected call puts no password on
    // screen. The same `password` is sent and shown; generating it twice would hand over one that
    // doesn't work.
    await run(
      'reset',
      async () => setIssued({ login: await adminResetOrgPassword(userId, password), password }),
      'Could not reset',
    );
  }

  if (issued) {
    return (
      <output className="bx-row">
        <Badge tone="win">New login</Badge>
        <span style={monoDigitsStyle}>
          {issued.login} / <strong>{issued.password}</strong>
        </span>
      </output>
    );
  }
  return (
    <>
      <Button
        size="sm"
        variant="ghost"
        title="Re-issue a password to log in as this org"
        disabled={busy !== null}
        onClick={() => void reset()}
      >
        {busy ? '…' : 'Reset login'}
      </Button>
      <ErrorLine>{error}</ErrorLine>
    </>
  );
}
