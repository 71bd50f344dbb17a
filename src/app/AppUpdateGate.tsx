/*
 * Covers the whole page with a request to update when the Android app around it has a build below
 * the minimum. One effect asks for the build after mounting, and its answer can only switch the
 * dialog on, never off again. That switch also decides whether Back is taken over. Elsewhere
 * nothing is drawn.
 */
import { useEffect, useState } from 'react';
import { APP_DOWNLOAD_SHORT_URL, APP_DOWNLOAD_URL } from '../config';
import { Button } from '../kit/controls/Button';
import { pushBackHandler } from '../platform/backHandlers';
import { appBuild, isAndroidApp } from '../platform/nativeBridge';
import { exitApp } from '../platform/nativeShell';

/**
 * The lowest build that may go on: 4 passes, 3 is held back. Raising it shuts out every installed
 * app below the new number as soon as it loads this page.
 */
const MIN_APP_BUILD = 4;

/** Holds back an Android app that is too old for this page. A build that can't be read counts as too old. */
export function AppUpdateGate() {
  // False until the build is known, so the page can be used meanwhile and a current app sees no
  // flash of the dialog.
  const [shown, setShown] = useState(false);

  useEffect(() => {
    if (!isAndroidApp()) return;
    let mounted = true;
    // An unread build becomes 0, and 0 < 4 shows the dialog. An answer that comes after unmounting
    // is ignored.
    void appBuild().then((build) => mounted && (build ?? 0) < MIN_APP_BUILD && setShown(true));
    return () => {
      mounted = false;
    };
  }, []);

  // Back is taken over only while the dialog is shown, so it can't lead to the page behind it.
  // What pushBackHandler returns is React's cleanup for this effect.
  useEffect(() => (shown ? pushBackHandler(exitApp) : undefined), [shown]);

  if (!shown) return null;
  // There is deliberately no button to close it: the choices are the download or Back. The button
  // takes the focus as soon as it is there.
  return (
    <div
      role="alertdialog"
      aria-modal="true"
      aria-labelledby="kvt-update-title"
      style={{
        position: 'fixed',
        zIndex: 2000,
        inset: 0,
        display: 'grid',
        placeItems: 'center',
        overflow: 'auto',
        padding: 'max(env(safe-area-inset-top), 22px) 22px max(env(safe-area-inset-bottom), 22px)',
        background: 'rgb(0 0 0 / 82%)',
      }}
    >
      <div
        style={{
          width: 'min(380px, 100%)',
          padding: 'var(--space-6) var(--space-5)',
          border: '1px solid var(--accent-line)',
          borderRadius: 'var(--radius-lg)',
          background: 'var(--surface-card)',
          boxShadow: 'var(--shadow-lg)',
          textAlign: 'center',
        }}
      >
        <h1
          id="kvt-update-title"
          style={{ margin: 0, fontFamily: 'var(--font-display)', fontSize: 'var(--text-xl)', lineHeight: 1.25 }}
        >
          Update Korvanta
        </h1>
        <p style={{ margin: 'var(--space-3) 0', color: 'var(--text-2)' }}>
          This version of the app is out of date. Install the new version to keep using Korvanta. It installs over this
          one, so you stay signed in.
        </p>
        <ol style={{ margin: '0 0 var(--space-5)', paddingLeft: 'var(--space-5)', textAlign: 'left' }}>
          <li>Tap Download the update.</li>
          <li>Open the downloaded file and tap Install. If your phone asks, allow installs from your browser.</li>
          <li>Open Korvanta again.</li>
        </ol>
        <Button
          type="button"
          ref={(button) => button?.focus()}
          block
          style={{ minHeight: 48 }}
          onClick={() => location.assign(APP_DOWNLOAD_URL)}
        >
          Download the update
        </Button>
        {APP_DOWNLOAD_SHORT_URL && (
          <p
            style={{
              margin: 'var(--space-4) 0 0',
              color: 'var(--text-2)',
              fontSize: 'var(--text-xs)',
              overflowWrap: 'anywhere',
            }}
          >
            Or download it from {APP_DOWNLOAD_SHORT_URL}
          </p>
        )}
      </div>
    </div>
  );
}
