/*
 * Offers signing out to a signed-in user and signing in to others, provided sign-in is enabled.
 * Signing out goes through `mayLeave` first and then `signOutOfDesk`.
 */
import { useState } from 'react';
import type { AuthApi } from '../../../backend/signIn/useAuth';
import { Button } from '../../../kit/controls/Button';
import { signOutOfDesk, type UnsentEvents } from './signOutOfDesk';

type SessionButtonProps = {
  auth: AuthApi;
  session: UnsentEvents;
  /** Asks about what would be lost. */
  mayLeave?: () => boolean;
  onSignIn: () => void;
};

/** In a page without a backend there is nobody to be. */
export function SessionButton({ auth, session, mayLeave = () => true, onSignIn }: SessionButtonProps) {
  const [isLeaving, setLeaving] = useState(false);

  async function signOut() {
    if (!mayLeave()) return;
    setLeaving(true);
    // This may wait for unsent results and may end without signing out if the user declines, so
    // the button has to become usable again afterwards.
    await signOutOfDesk(session, auth);
    setLeaving(false);
  }

  if (auth.user) {
    return (
      <Button variant="ghost" size="sm" disabled={isLeaving} onClick={() => void signOut()}>
        {isLeaving ? 'Signing out…' : 'Sign out'}
      </Button>
    );
  }
  return auth.authEnabled ? (
    <Button variant="ghost" size="sm" onClick={onSignIn}>
      Sign in
    </Button>
  ) : null;
}
