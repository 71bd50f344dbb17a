/*
 * Gets a Google ID token and hands it to `onToken`, by one of two routes. The first effect loads
 * Google's script, asks the API whether it can exchange codes, and then settles `mode`. In
 * 'custom' our button opens a pop-up, whose code goes through exchangeCode to become a token; in
 * 'rendered' a second effect lets Google draw its button, which delivers the token itself.
 * Problems in the pop-up route are told through `onError`, while a script that fails to load just
 * hides the button.
 */
import { useEffect, useRef, useState } from 'react';
import { API_BASE_URL, GOOGLE_WEB_CLIENT_ID } from '../config';
import { injectStyleOnce } from '../kit/style/injectStyleOnce';

type CodeReply = { code?: string; error?: string };
type GoogleIdentity = {
  accounts: {
    id: {
      initialize: (options: { client_id: string; callback: (reply: { credential?: string }) => void }) => void;
      renderButton: (container: HTMLElement, options: Record<string, string>) => void;
    };
    /**
     * Optional, unlike `id`: without it there is no pop-up client, and the component falls back to
     * Google's own button.
     */
    oauth2?: {
      initCodeClient: (options: {
        client_id: string;
        scope: string;
        ux_mode: 'popup';
        callback: (reply: CodeReply) => void;
        error_callback: () => void;
      }) => { requestCode: () => void };
    };
  };
};

const SCRIPT = 'https://accounts.google.com/gsi/client';

const SHEET = `
.kvt-google {
  display: flex; align-items: center; justify-content: center; gap: 10px; width: 100%; height: 44px;
  border: 1px solid var(--line-strong); border-radius: var(--radius-pill); background: var(--surface-card); color: var(--text-1);
  font-size: var(--text-base); font-weight: 600; cursor: pointer;
}
.kvt-google:disabled { cursor: default; }
.kvt-google--waiting { opacity: 0.6; }
.kvt-google:hover:not(:disabled) { background: var(--surface-raised); }
.kvt-google-own { display: flex; justify-content: center; min-height: 44px; }
`;

const googleOf = () => (window as { google?: GoogleIdentity }).google;

/**
 * Lives outside the component, so a button that is mounted again gets the same promise, settled or
 * not.
 */
let script: Promise<void> | null = null;

/** Once a page, a failure too: a script that is blocked stays blocked. */
export function loadGoogleIdentityScript(): Promise<void> {
  script ??= new Promise((resolve, reject) => {
    // The script may already be on the page; then no second tag is added.
    if (googleOf()) return resolve();
    const element = document.createElement('script');
    element.src = SCRIPT;
    element.async = true;
    element.onload = () => resolve();
    element.onerror = () => reject(new Error('Failed to load Google sign-in'));
    document.head.append(element);
  });
  return script;
}

/** Whether the product's API turns the code of Google's pop-up into a token. */
async function canExchangeCode(): Promise<boolean> {
  // Without an API address there is nobody to exchange the code, and no request is made.
  if (!API_BASE_URL) return false;
  try {
    // Just a literal `true` counts. A network error or a reply that isn't JSON ends in the catch
    // and means no, so the button falls back instead of failing.
    return ((await (await fetch(`${API_BASE_URL}/auth/google`)).json()) as { ready?: unknown }).ready === true;
  } catch {
    return false;
  }
}

/**
 * The HTTP status isn't looked at: a refusal is read from `error` in the JSON body. A body that
 * isn't JSON rejects, and takeCode catches that.
 */
async function exchangeCode(code: string): Promise<{ id_token?: string; error?: string }> {
  const reply = await fetch(`${API_BASE_URL}/auth/google`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ code }),
  });
  return (await reply.json()) as { id_token?: string; error?: string };
}

type GoogleSignInButtonProps = { onToken: (idToken: string) => unknown; onError: (text: string) => void };

/** Our own button where the pop-up's code can be exchanged, else the one that Google draws; nothing without its script. */
export default function GoogleSignInButton(props: GoogleSignInButtonProps) {
  injectStyleOnce('kvt-google-style', SHEET);
  const [mode, setMode] = useState<'loading' | 'custom' | 'rendered' | 'failed'>('loading');
  const [busy, setBusy] = useState(false);
  // Filled once by setUp. A ref is enough, because the setMode call after it brings the render
  // that needs it.
  const codeClient = useRef<{ requestCode: () => void } | null>(null);
  const container = useRef<HTMLDivElement>(null);
  // Google's callbacks are registered once but fire much later. They read the props from here, so
  // they reach the handlers of the latest render and not those of the first.
  const latest = useRef(props);
  useEffect(() => {
    latest.current = props;
  });

  useEffect(() => {
    let mounted = true;
    const takeCode = async ({ code, error }: CodeReply) => {
      // An error is reported and ends the attempt; a reply with neither error nor code ends it
      // silently.
      if (error) latest.current.onError('Google sign-in was cancelled');
      if (error || !code) return;
      setBusy(true);
      try {
        const { id_token, error: refusal } = await exchangeCode(code);
        // Awaited, so the button says "Signing in…" until the caller is done with the token as
        // well. A rejection from `onToken` lands in the catch below and is told as a failed
        // sign-in.
        if (id_token) await latest.current.onToken(id_token);
        else latest.current.onError(refusal ?? 'Google sign-in failed');
      } catch {
        latest.current.onError('Google sign-in failed');
      }
      setBusy(false);
    };
    const setUp = async () => {
      // Has to come first: `window.google` is there to read only after the script has run.
      await loadGoogleIdentityScript();
      const oauth2 = googleOf()?.accounts.oauth2;
      const ready = await canExchangeCode();
      // The button may have left the page during the two awaits; then no client is created and no
      // state is set.
      if (!mounted) return;
      if (ready && oauth2) {
        codeClient.current = oauth2.initCodeClient({
          client_id: GOOGLE_WEB_CLIENT_ID,
          scope: 'openid email profile',
          ux_mode: 'popup',
          callback: (reply) => void takeCode(reply),
          error_callback: () => latest.current.onError('Google sign-in was cancelled'),
        });
      }
      // The client decides, not `ready` alone: if the API is ready but `oauth2` is missing, the
      // ref is still null and the mode becomes 'rendered'.
      setMode(codeClient.current ? 'custom' : 'rendered');
    };
    setUp().catch(() => mounted && setMode('failed'));
    return () => {
      mounted = false;
    };
  }, []);

  // Needs its own effect, because the container exists only once the render with mode 'rendered'
  // is on the page. `initialize` goes before `renderButton`, which relies on the client and
  // callback set there.
  useEffect(() => {
    const google = googleOf();
    if (mode !== 'rendered' || !container.current || !google) return;
    google.accounts.id.initialize({
      client_id: GOOGLE_WEB_CLIENT_ID,
      callback: ({ credential }) => credential && void latest.current.onToken(credential),
    });
    google.accounts.id.renderButton(container.current, {
      type: 'standard',
      theme: 'filled_black',
      size: 'large',
      text: 'continue_with',
      shape: 'pill',
      logo_alignment: 'left',
    });
  }, [mode]);

  if (mode === 'failed') return null;
  if (mode === 'rendered') return <div ref={container} className="kvt-google-own" />;
  // Stands here while loading, too, pale and disabled, so the place is already taken when the mode
  // turns to 'custom'. During a sign-in it is disabled but keeps its full colour.
  return (
    <button
      type="button"
      className={mode === 'custom' ? 'kvt-google' : 'kvt-google kvt-google--waiting'}
      disabled={mode !== 'custom' || busy}
      onClick={() => codeClient.current?.requestCode()}
    >
      <GoogleLogo />
      {busy ? 'Signing in…' : 'Continue with Google'}
    </button>
  );
}

function GoogleLogo() {
  return (
    <svg width="18" height="18" viewBox="0 0 48 48" aria-hidden focusable="false">
      <path
        fill="#EA4335"
        d="M24 9.5c3.54 0 6.71 1.22 9.21 3.6l6.85-6.85C35.9 2.38 30.47 0 24 0 14.62 0 6.51 5.38 2.56 13.22l7.98 6.19C12.43 13.72 17.74 9.5 24 9.5z"
      />
      <path
        fill="#4285F4"
        d="M46.98 24.55c0-1.57-.15-3.09-.38-4.55H24v9.02h12.94c-.58 2.96-2.26 5.48-4.78 7.18l7.73 6c4.51-4.18 7.09-10.36 7.09-17.65z"
      />
      <path
        fill="#FBBC05"
        d="M10.53 28.59c-.48-1.45-.76-2.99-.76-4.59s.27-3.14.76-4.59l-7.98-6.19C.92 16.46 0 20.12 0 24c0 3.88.92 7.54 2.56 10.78l7.97-6.19z"
      />
      <path
        fill="#34A853"
        d="M24 48c6.48 0 11.93-2.13 15.89-5.81l-7.73-6c-2.15 1.45-4.92 2.3-8.16 2.3-6.26 0-11.57-4.22-13.47-9.91l-7.98 6.19C6.51 42.62 14.62 48 24 48z"
      />
    </svg>
  );
}
