/*
 * Offers the ways into the app: a password form, Google, guest mode and judging. The form and both
 * kinds of Google sign-in pass their promise through `answer`, which clears the old texts, waits
 * and shows a refusal at the password field. Success of a sign-in isn't handled here: the parent
 * swaps the screen when the session arrives. Guest and judge just call their callbacks.
 */
import { lazy, useState, type FormEvent } from 'react';
import type { AuthError, AuthResult } from '../backend/signIn/authClient';
import { canRedirectToProvider } from '../backend/signIn/useAuth';
import { GOOGLE_WEB_CLIENT_ID, PUBLIC_SITE_URL } from '../config';
import { hasJudgeSession } from '../judge/channel/judgeSession';
import { Button } from '../kit/controls/Button';
import { TextField } from '../kit/fields/TextField';
import { Card } from '../kit/layout/Card';
import { LoadGuard } from '../kit/layout/LoadGuard';
import { injectStyleOnce } from '../kit/style/injectStyleOnce';
import { isInApp } from '../platform/isInApp';
import { BrandMark } from './BrandMark';

/**
 * Downloaded only when it is rendered, which is in a browser with a Google client ID. The app
 * shows a plain button instead and never fetches it. The 44px placeholder has the height of the
 * finished button, so nothing below it jumps.
 */
const GoogleSignInButton = lazy(() => import('./GoogleSignInButton'));

/**
 * `.kvt-signin__more` sets its smaller gap after the rule it shares with the form. Both weigh the
 * same, so the order decides.
 */
const SHEET = `
.kvt-signin { display: flex; flex-direction: column; gap: var(--space-5); width: min(420px, 100%); margin: clamp(8px, 7vh, 72px) auto 0; }
.kvt-signin__brand { align-self: center; color: inherit; text-decoration: none; }
.kvt-signin form, .kvt-signin__more { display: flex; flex-direction: column; gap: var(--space-4); }
.kvt-signin__more { gap: var(--space-3); }
.kvt-signin__or {
  display: flex; align-items: center; gap: var(--space-3); margin: var(--space-1) 0; color: var(--text-quiet);
  font-family: var(--font-display); font-size: var(--text-2xs); letter-spacing: var(--tracking-widest);
}
.kvt-signin__or::before, .kvt-signin__or::after { content: ''; flex: 1; height: 1px; background: var(--line-strong); }
.kvt-signin__classic {
  align-self: center; padding: var(--space-1) var(--space-2); border: 0; background: none; color: var(--text-2);
  font-size: var(--text-xs); text-decoration: underline; text-underline-offset: 3px; cursor: pointer;
}
/* Half a sentence on a button says nothing. */
.kvt-signin .kvt-judge-entry .bx-btn { height: auto; min-height: 48px; padding-block: 6px; }
.kvt-signin .kvt-judge-entry .bx-btn__label { white-space: normal; }
.kvt-signin__note { margin: 0; padding: 0 var(--space-3); color: var(--text-2); font-size: var(--text-xs); line-height: 1.6; text-align: center; text-wrap: pretty; }
`;

/**
 * Adds the way out only for wrong credentials: "Invalid login credentials" becomes "Invalid login
 * credentials. Forgotten it? Whoever…". The message therefore has to come without a full stop.
 * Other refusals are shown as they are.
 */
const refusalText = ({ code, message }: AuthError) =>
  code === 'invalid_credentials' ? `${message}. Forgotten it? Whoever runs this Korvanta can set a new one.` : message;

type SignInScreenProps = {
  /** A username or an email address. */
  onSignIn: (handleOrEmail: string, password: string) => Promise<AuthResult>;
  /**
   * Takes an email address only; the field changes its label and type to match when the mode is
   * 'up'.
   */
  onSignUp: (email: string, password: string) => Promise<AuthResult>;
  /**
   * Used in two places: as the only Google button inside the app, and in a browser as the fallback
   * link where a redirect is possible.
   */
  onGoogle: () => Promise<AuthResult>;
  /**
   * Receives the ID token that GoogleSignInButton obtained.
   */
  onGoogleToken: (idToken: string) => Promise<AuthResult>;
  onGuest: () => void;
  /**
   * Called by both judging buttons, the one that resumes and the one that starts, without telling
   * them apart.
   */
  onJudge: () => void;
};

/** Leaves when the console sees a session; it never closes itself. */
export function SignInScreen(props: SignInScreenProps) {
  injectStyleOnce('kvt-signin-style', SHEET);
  const { onSignIn, onSignUp, onGoogle, onGoogleToken, onGuest, onJudge } = props;
  const [mode, setMode] = useState<'in' | 'up'>('in');
  // Holds the username or email when signing in and the email when signing up. One state serves
  // both, so switching keeps what was typed.
  const [name, setName] = useState('');
  const [password, setPassword] = useState('');
  // Shown at the password field whatever it came from, a Google failure included.
  const [error, setError] = useState<string | null>(null);
  const [info, setInfo] = useState<string | null>(null);
  // True while the form's request runs, which keeps a second press from sending it again.
  const [busy, setBusy] = useState(false);
  const signingIn = mode === 'in';

  // Sets the error and drops the info, so an old success text never stands beside a new refusal.
  // It is also the `onError` of the Google button.
  const tell = (text: string | null) => {
    setError(text);
    setInfo(null);
  };
  // Takes a promise that is already running. It has to resolve for a refusal too, with the reason
  // in `error`, because the steps after the await, such as setBusy(false) in submit, run only
  // then.
  const answer = async (asked: Promise<AuthResult>) => {
    tell(null);
    const result = await asked;
    // Without a refusal `result.error` is null, and that null goes straight into the state.
    setError(result.error && refusalText(result.error));
    // Passed on for submit, which needs to know how it ended. The Google button awaits the same
    // promise and stays busy until then.
    return result;
  };

  const submit = async (event: FormEvent) => {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault();
    setBusy(true);
    // The name goes out as typed, untrimmed. In 'up' mode the browser has checked the form of the
    // email before this runs, because the field's type is then 'email'.
    const { error: refusal } = await answer(signingIn ? onSignIn(name, password) : onSignUp(name, password));
    // Has to follow `answer`, which clears the info at its start. A successful sign-in gets no
    // text, as the screen is about to be replaced.
    if (!refusal && !signingIn) setInfo('Account created — signing you in…');
    setBusy(false);
  };

  return (
    <main className="kvt-signin">
      {PUBLIC_SITE_URL ? (
        <a className="kvt-signin__brand" href={PUBLIC_SITE_URL} title={`Back to ${new URL(PUBLIC_SITE_URL).host}`}>
          <BrandMark size={84} />
        </a>
      ) : (
        <div className="kvt-signin__brand">
          <BrandMark size={84} />
        </div>
      )}

      <Card title={signingIn ? 'Sign in' : 'Create your account'}>
        <form onSubmit={(event) => void submit(event)}>
          <TextField
            id="kvt-signin-name"
            label={signingIn ? 'Email or username' : 'Email'}
            placeholder={signingIn ? 'you@example.com or username' : 'you@example.com'}
            hint={signingIn && 'Pre-made organizer accounts can sign in with just their username.'}
            type={signingIn ? 'text' : 'email'}
            autoComplete="username"
            autoCapitalize="none"
            spellCheck={false}
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
          <TextField
            label="Password"
            type="password"
            placeholder="••••••••"
            autoComplete={signingIn ? 'current-password' : 'new-password'}
            error={error}
            hint={info}
            value={password}
            onChange={(event) => setPassword(event.target.value)}
          />
          <Button type="submit" size="lg" block disabled={busy || !name || !password}>
            {signingIn ? 'Sign in' : 'Create account'}
          </Button>
        </form>
        <div className="kvt-signin__more" style={{ marginTop: 'var(--space-3)' }}>
          <Button
            type="button"
            variant="ghost"
            size="sm"
            style={{ alignSelf: 'center' }}
            onClick={() => {
              setMode(signingIn ? 'up' : 'in');
              // A refusal belongs to the mode it came from: "Invalid login credentials" would make
              // no sense above "Create account". The name and password stay.
              tell(null);
            }}
          >
            {signingIn ? 'Need an account? Sign up' : 'Have an account? Sign in'}
          </Button>
          <div className="kvt-signin__or">OR</div>
          {GOOGLE_WEB_CLIENT_ID && isInApp && (
            <Button type="button" variant="secondary" block onClick={() => void answer(onGoogle())}>
              Continue with Google
            </Button>
          )}
          {GOOGLE_WEB_CLIENT_ID && !isInApp && (
            <LoadGuard waiting={<div style={{ height: 44 }} />} missing={null}>
              <GoogleSignInButton onToken={(token) => answer(onGoogleToken(token))} onError={tell} />
              {canRedirectToProvider && (
                <button type="button" className="kvt-signin__classic" onClick={() => void answer(onGoogle())}>
                  Trouble signing in? Use classic Google
                </button>
              )}
            </LoadGuard>
          )}
          <Button type="button" variant="ghost" block onClick={onGuest}>
            Continue as guest (local only)
          </Button>
          <div className="kvt-signin__more kvt-judge-entry">
            <div className="kvt-signin__or">HERE TO JUDGE?</div>
            {hasJudgeSession() && (
              <Button type="button" block onClick={onJudge}>
                ▶ Resume judging — pick up where you left off
              </Button>
            )}
            <Button type="button" variant="secondary" block onClick={onJudge}>
              🎬 Judge a match — no account needed
            </Button>
          </div>
        </div>
      </Card>

      {!signingIn && (
        <p className="kvt-signin__note">
          Free player account — build a profile and run cloud events that sync + share a results page. A live feed, a
          community-board listing, and results that count toward player stats unlock when a Korvanta admin verifies you
          as an organizer.
        </p>
      )}
      <p className="kvt-signin__note">
        Local mode runs a full tournament offline on this device. Sign in to sync across devices, share a live feed, and
        keep a season leaderboard.
      </p>
    </main>
  );
}
