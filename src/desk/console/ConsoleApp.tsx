import { useAuth } from '../../backend/useAuth';
import { Button } from '../../kit/Button';
import { PageFrame } from '../../kit/PageFrame';
import { mutedTextStyle, sectionLabelStyle } from '../../kit/styleTokens';

type ConsoleAppProps = {
  /** Leaves local mode for the sign-in screen. */
  onSignIn: () => void;
};

/** The organizer's console. */
export default function ConsoleApp({ onSignIn }: ConsoleAppProps) {
  const { authEnabled, user, signOut } = useAuth();
  return (
    <PageFrame>
      <header style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 'var(--space-3)' }}>
        <img src="/korvanta-mark.png" alt="" width={46} height={46} />
        <div style={{ flex: 1, minWidth: 0 }}>
          <div style={{ ...sectionLabelStyle, color: 'var(--accent)' }}>Korvanta · Organizer Console</div>
          <h1 style={{ margin: 0, fontFamily: 'var(--font-display)', fontSize: 'var(--text-xl)', lineHeight: 1.3 }}>
            {user ? 'Dashboard' : 'Get started'}
          </h1>
          {user?.email && <p style={{ ...mutedTextStyle, overflowWrap: 'anywhere' }}>Signed in as {user.email}</p>}
        </div>
        {user ? (
          <Button type="button" variant="secondary" size="sm" onClick={() => void signOut()}>
            Sign out
          </Button>
        ) : (
          authEnabled && (
            <Button type="button" variant="secondary" size="sm" onClick={onSignIn}>
              Sign in
            </Button>
          )
        )}
      </header>
    </PageFrame>
  );
}
