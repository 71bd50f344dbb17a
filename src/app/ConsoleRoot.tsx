import { useEffect } from 'react';
import { useAuth } from '../backend/signIn/useAuth';
import { lazyScreen } from '../kit/layout/lazyScreen';
import { CenteredNote, PageFrame } from '../kit/layout/PageFrame';
import { NewVersionBanner } from './NewVersionBanner';
import { SignInScreen } from './SignInScreen';
import { useGuestMode } from './useGuestMode';

const loadConsole = () => import('../desk/console/ConsoleApp');
const ConsoleApp = lazyScreen(loadConsole);
const LATER_MS = 3000;

/** The console, once it is known who stands in front of it. */
export function ConsoleRoot({ onJudge }: { onJudge: (code: string) => void }) {
  const auth = useAuth();
  const { guest, setGuest } = useGuestMode(auth.session !== null);
  const asksWho = !auth.loading && auth.authEnabled && !auth.session && !guest;

  // A guest can go on without a network. Phones, which are the players', don't fetch the desk.
  useEffect(() => {
    if (!asksWho || !matchMedia('(hover: hover)').matches) return;
    const load = async () => (await loadConsole()).loadDesk();
    const timer = setTimeout(() => void load().catch(() => {}), LATER_MS);
    return () => clearTimeout(timer);
  }, [asksWho]);

  return (
    <>
      <NewVersionBanner />
      {auth.loading ? (
        <CenteredNote>Loading…</CenteredNote>
      ) : asksWho ? (
        <PageFrame>
          <SignInScreen
            onSignIn={auth.signIn}
            onSignUp={auth.signUp}
            onGoogle={auth.signInWithGoogle}
            onGoogleToken={auth.signInWithGoogleToken}
            onGuest={() => setGuest(true)}
            onJudge={() => onJudge('')}
          />
        </PageFrame>
      ) : (
        <ConsoleApp onSignIn={() => setGuest(false)} onJudge={onJudge} />
      )}
    </>
  );
}
