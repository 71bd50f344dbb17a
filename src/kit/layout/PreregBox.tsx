/*
 * Three plain wrappers that lay out their children with inline styles: a box, a wrapping row
 * aligned to the right, and a row of buttons.
 */
import type { ReactNode } from 'react';
import { buttonRowStyle, noticeBoxStyle } from '../style/styleTokens';

/* The layout of the panels in which players sign up for an event. */

export const CHECK_IN_NOTICE = 'Event is running — check in at the desk before Swiss starts.';

export function PreregBox({ accent = false, children }: { accent?: boolean; children: ReactNode }) {
  // The accent colour is spread last so that it replaces the border colour of the shared style; a
  // false `accent` spreads nothing.
  return (
    <div
      className="bx-stack bx-stack--tight"
      style={{ ...noticeBoxStyle, ...(accent && { borderColor: 'var(--accent-line)' }) }}
    >
      {children}
    </div>
  );
}

export function PreregStatusRow({ children }: { children: ReactNode }) {
  return (
    <div style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'flex-end', gap: 6 }}>
      {children}
    </div>
  );
}

export function PreregButtonRow({ children }: { children: ReactNode }) {
  // `marginTop` must follow the spread to override the shared style.
  return <div style={{ ...buttonRowStyle, marginTop: 0 }}>{children}</div>;
}
