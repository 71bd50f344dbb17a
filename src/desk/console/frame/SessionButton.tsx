import type { AuthApi } from '../../../backend/signIn/useAuth';
import { Button } from '../../../kit/controls/Button';

const OFFLINE_SIGN_OUT = `No connection right now. Every result stays safe on this laptop, but you can only sign in again when the internet is back. Until then, “Continue as guest” keeps the event going.

Sign out anyway?`;

/** In a page without a backend there is nobody to be. */
export function SessionButton({ auth, onSignIn }: { auth: AuthApi; onSignIn: () => void }) {
  function signOut() {
    if (navigator.onLine || window.confirm(OFFLINE_SIGN_OUT)) void auth.signOut();
  }

  if (auth.user) {
    return (
      <Button variant="ghost" size="sm" onClick={signOut}>
        Sign out
      </Button>
    );
  }
  return auth.authEnabled ? (
    <Button variant="ghost" size="sm" onClick={onSignIn}>
      Sign in
    </Button>
  ) : null;
}
