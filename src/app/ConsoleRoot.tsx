import { useAuth } from '../backend/signIn/useAuth';
import { lazyScreen } from '../kit/layout/lazyScreen';
import { CenteredNote, PageFrame } from '../kit/layout/PageFrame';
import { NewVersionBanner } from './NewVersionBanner';
import { SignInScreen } from './SignInScreen';
import { useGuestMode } from './useGuestMode';

const ConsoleApp = lazyScreen(() => import('../desk/console/ConsoleApp'));

/** The console, once it is known who stands in front of it. */
export function ConsoleRoot() {
  const auth = useAuth();
  const { guest, setGuest } = useGuestMode(auth.session !== null);
  return (
    <>
      <NewVersionBanner />
      {auth.loading ? (
        <CenteredNote>Loading…</CenteredNote>
      ) : auth.authEnabled && !auth.session && !guest ? (
        <PageFrame>
          <SignInScreen
            onSignIn={auth.signIn}
            onSignUp={auth.signUp}
            onGoogle={auth.signInWithGoogle}
            onGoogleToken={auth.signInWithGoogleToken}
            onGuest={() => setGuest(true)}
          />
        </PageFrame>
      ) : (
        <ConsoleApp onSignIn={() => setGuest(false)} />
      )}
    </>
  );
}
