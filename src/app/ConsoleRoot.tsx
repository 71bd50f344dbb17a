/*
 * Decides between a loading note, the sign-in screen and the console. The session and the guest
 * choice together give `asksWho`, which picks the screen and also starts an early download of what
 * comes after it.
 */
import { useEffect } from 'react';
import { useAuth } from '../backend/signIn/useAuth';
import { lazyScreen } from '../kit/layout/lazyScreen';
import { CenteredNote, PageFrame } from '../kit/layout/PageFrame';
import { NewVersionBanner } from './NewVersionBanner';
import { SignInScreen } from './SignInScreen';
import { useGuestMode } from './useGuestMode';

/**
 * Shared by the lazy screen and the early download below; the browser loads a module once, so the
 * second of them finds it there.
 */
const loadConsole = () => import('../desk/console/ConsoleApp');
const ConsoleApp = lazyScreen(loadConsole);
const LATER_MS = 3000;

/** The console, once it is known who stands in front of it. */
export function ConsoleRoot({ onJudge }: { onJudge: (code: string) => void }) {
  const auth = useAuth();
  const { guest, setGuest } = useGuestMode(auth.session !== null);
  // False while auth still loads, so the sign-in screen doesn't flash up before a stored session
  // is known. With auth switched off nobody is asked, and the console opens directly.
  const asksWho = !auth.loading && auth.authEnabled && !auth.session && !guest;

  // What follows opens at once, and without a network, too: the desk, and on phones the players' app alone.
  useEffect(() => {
    if (!asksWho) return;
    const load = async () => {
      const { loadDesk, loadPlayerApp } = await loadConsole();
      await (matchMedia('(hover: hover)').matches ? loadDesk() : loadPlayerApp());
    };
    // A failed early download is swallowed, since nobody has asked for the console yet. Whoever
    // leaves the sign-in screen within the 3000 ms cancels the timer; a download under way simply
    // runs on.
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
