/*
 * Lays out the judge's page from top to bottom: header, optional banner, content and footer. An
 * `onBack` handler signals an open match, which swaps the brand for a back button and drops the
 * footer.
 */
import type { ReactNode } from 'react';
import { COMMUNITY_HUB_URL, PUBLIC_SITE_URL } from '../../../config';
import { useJudgeSheet } from '../judgeSheet';

/** `onBack`: a match is open, and the way back to the list takes the brand's place. */
export function JudgeHeader({ status, onBack }: { status?: ReactNode; onBack?: () => void }) {
  // Also called by `JudgeFrame`; here it covers a header rendered without the frame.
  useJudgeSheet();
  return (
    <header className="kvt-judge__head">
      {onBack ? (
        <button type="button" className="kvt-judge__back" onClick={onBack}>
          ← Matches
        </button>
      ) : (
        <span className="kvt-judge__brand">
          Korvanta <span>· Judge</span>
        </span>
      )}
      {status}
    </header>
  );
}

export function JudgeFooter() {
  // Cuts the scheme and everything from the first slash after the host, leaving the bare host
  // name. If both settings are empty the result is empty too, and the line below is left out.
  const site = (PUBLIC_SITE_URL || COMMUNITY_HUB_URL).replace(/^https?:\/\/|\/.*$/g, '');
  return (
    <footer className="kvt-judge__foot" aria-hidden>
      <img src="/korvanta-mark.png" alt="" width={44} height={44} />
      <span className="kvt-judge__wordmark">
        Korv<span>anta</span>
      </span>
      {site && (
        <span>
          Powered by <span style={{ color: 'var(--accent-text)' }}>{site}</span>
        </span>
      )}
    </footer>
  );
}

type JudgeFrameProps = {
  status?: ReactNode;
  banner?: ReactNode;
  children: ReactNode;
  /** A match is open: its buttons get the whole screen. */
  onBack?: () => void;
};

export function JudgeFrame({ status, banner, children, onBack }: JudgeFrameProps) {
  useJudgeSheet();
  return (
    <main className="kvt-judge">
      <JudgeHeader status={status} onBack={onBack} />
      {banner}
      {children}
      {!onBack && <JudgeFooter />}
    </main>
  );
}
