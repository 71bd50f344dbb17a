import type { AuthApi } from '../../backend/useAuth';
import { Button } from '../../kit/Button';

/** In a page without a backend there is nobody to be. */
export function SessionButton({ auth, onSignIn }: { auth: AuthApi; onSignIn: () => void }) {
  if (auth.user) {
    return (
      <Button variant="ghost" size="sm" onClick={() => void auth.signOut()}>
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
