/*
 * Welcomes a player who is signed in and has them create a profile with ProfileEditor. It keeps no
 * state: a finished save goes to the parent through onDone, and the way out is onSignOut. The
 * editor reads the account by itself, so nothing but the email has to be passed in to be shown.
 */
import { HANDLE_LOGIN_DOMAIN } from '../../config';
import { Button } from '../../kit/controls/Button';
import { Card } from '../../kit/layout/Card';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { PLAYER_SHEET } from '../app/playerSheet';
import { ProfileEditor } from './ProfileEditor';

/**
 * The 560 pixels are an upper limit; on a narrower screen the column takes the full width.
 */
const SHEET = `
.kvt-welcome { display: flex; flex-direction: column; gap: var(--space-4); width: min(100%, 560px); margin: 0 auto; }
.kvt-welcome__head { display: flex; align-items: center; justify-content: space-between; gap: var(--space-3); }
.kvt-welcome__head span { color: var(--accent-text); font-family: var(--font-display); font-size: var(--text-xs); font-weight: 700; letter-spacing: var(--tracking-widest); text-transform: uppercase; }
.kvt-welcome h1 { margin: 0 0 var(--space-2); font-family: var(--font-display); font-size: var(--text-2xl); font-weight: 700; line-height: 1.25; }
.kvt-welcome p { margin: 0; line-height: 1.5; }
`;

/**
 * onDone is handed to the editor as onSaved, so it is called even if the form was closed while
 * saving, but not when an existing profile was found instead. With email null, the sentence about
 * the sign-in is left out. HANDLE_LOGIN_DOMAIN is cut from the address, so "mika" at that domain
 * reads just "mika", while an address elsewhere is shown whole.
 */
type ProfileOnboardingProps = { email: string | null; onDone: () => void; onSignOut: () => void };

/** The first screen of a player who has signed up. */
export default function ProfileOnboarding({ email, onDone, onSignOut }: ProfileOnboardingProps) {
  injectStyleOnce('kvt-player-style', PLAYER_SHEET);
  injectStyleOnce('kvt-welcome-style', SHEET);
  return (
    <main className="kvt-welcome">
      <div className="kvt-welcome__head">
        <span>Korvanta · Welcome</span>
        <Button size="sm" variant="ghost" onClick={onSignOut}>
          Sign out
        </Button>
      </div>
      <div>
        <h1>Create your blader profile</h1>
        <p>
          {email && (
            <>
              You're signed in as{' '}
              <strong style={{ fontFamily: 'var(--font-mono)' }}>{email.replace(`@${HANDLE_LOGIN_DOMAIN}`, '')}</strong>
              .{' '}
            </>
          )}
          Set up your <strong>handle</strong>, <strong>name</strong> and <strong>aura theme</strong> to get started —
          this is your public identity across every event. You can change your name and theme anytime.
        </p>
      </div>
      <Card title="Your profile">
        <ProfileEditor saveLabel="Create profile & continue" onSaved={onDone} />
      </Card>
    </main>
  );
}
