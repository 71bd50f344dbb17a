/*
 * Catches an error thrown while the screens below it render and puts a plain page with two ways
 * out in their place. React first calls getDerivedStateFromError, whose state makes render choose
 * that page, and then componentDidCatch, which logs the error. Nothing here sets `failed` back to
 * false: both buttons leave through a page load, which builds a new boundary.
 */
import { Component, type ReactNode } from 'react';
import { Button } from '../kit/controls/Button';
import { monoDigitsStyle, sectionLabelStyle } from '../kit/style/styleTokens';
import { resetLocalStorageKeepJudge } from './resetLocalStorageKeepJudge';

/**
 * `failed` is kept apart from `message` because a thrown error may have an empty text: `new
 * Error()` gives { failed: true, message: '' }, which still shows the page, just without the line
 * for the details.
 */
type State = { failed: boolean; message: string };

/** Stands in for a screen that crashed, until the page loads again. */
export class ConsoleErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = { failed: false, message: '' };

  /**
   * Runs during rendering, so it may only compute the state and must have no side effects.
   * Anything can be thrown, not just an Error: `throw 'offline'` becomes the message "offline".
   */
  static getDerivedStateFromError(error: unknown): State {
    return { failed: true, message: error instanceof Error ? error.message : String(error) };
  }

  override componentDidCatch(error: unknown): void {
    // Logs the whole error and not just its message, so the stack stays readable in the browser's
    // console.
    console.error('Console render error:', error);
  }

  override render(): ReactNode {
    const { failed, message } = this.state;
    if (!failed) return this.props.children;
    return (
      <main
        role="alert"
        style={{
          display: 'flex',
          flexDirection: 'column',
          justifyContent: 'center',
          width: 'min(440px, 100%)',
          minHeight: 'calc(var(--screen-height) * 0.9)',
          margin: '0 auto',
          padding: 'var(--space-5)',
          textAlign: 'center',
        }}
      >
        <div style={{ ...sectionLabelStyle, color: 'var(--accent-text)' }}>Korvanta · Console</div>
        <h1 style={{ margin: 'var(--space-3) 0', fontFamily: 'var(--font-display)', fontSize: 'var(--text-2xl)' }}>
          Something went wrong
        </h1>
        <p style={{ margin: 0, color: 'var(--text-2)', textWrap: 'pretty' }}>
          The app hit a snag loading. A reload usually fixes it. If it keeps happening, sign out and back in.
        </p>
        {message && (
          <p
            style={{
              ...monoDigitsStyle,
              margin: 'var(--space-4) 0 0',
              color: 'var(--text-quiet)',
              fontSize: 'var(--text-xs)',
              overflowWrap: 'anywhere',
            }}
          >
            {message}
          </p>
        )}
        <div
          style={{
            display: 'flex',
            flexWrap: 'wrap',
            justifyContent: 'center',
            gap: 'var(--space-3)',
            marginTop: 'var(--space-6)',
          }}
        >
          <Button type="button" onClick={() => location.reload()}>
            Reload
          </Button>
          <Button type="button" variant="secondary" onClick={resetAndGoHome}>
            Reset + go home
          </Button>
        </div>
      </main>
    );
  }
}

/**
 * The reset comes before the navigation, so the page that loads next starts from what the reset
 * left. Going to '/' also drops the path and query that led to the crash.
 */
function resetAndGoHome(): void {
  resetLocalStorageKeepJudge();
  location.assign('/');
}
