import type { ReactNode } from 'react';

type NoticeProps = {
  /** For screen readers: read out at once, read out when they pause, or only found on the way. */
  live?: 'alert' | 'polite';
  tone?: 'plain' | 'accent' | 'loss';
  actions?: ReactNode;
  children: ReactNode;
};

/** One message in the column over the tabs: what is the matter, and what can be done. */
export function Notice({ live, tone = 'plain', actions, children }: NoticeProps) {
  return (
    <div
      role={live === 'alert' ? 'alert' : undefined}
      aria-live={live === 'polite' ? 'polite' : undefined}
      className={`desk-notice desk-notice--${tone}`}
    >
      <div className="desk-notice__text">{children}</div>
      {actions && <div className="bx-row">{actions}</div>}
    </div>
  );
}
