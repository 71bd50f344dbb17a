/*
 * Lays out a titled card near the top of an overlay and puts the caller's content inside it; the
 * overlay scrolls when the card is taller than the screen.
 */
import type { ReactNode } from 'react';
import { Overlay } from '../../kit/dialogs/Overlay';
import { Card } from '../../kit/layout/Card';

type DialogShellProps = { title: string; onClose: () => void; busy?: boolean; children: ReactNode };

/** A question with its own buttons. While it is busy, neither a click outside nor Escape closes it. */
export function DialogShell({ title, onClose, busy = false, children }: DialogShellProps) {
  return (
    <Overlay
      label={title}
      escapeCloses
      style={{ alignItems: 'flex-start', overflowY: 'auto', overscrollBehavior: 'contain' }}
      onClose={() => {
        // Closing by Escape stays switched on while busy, so this test is what keeps the dialog
        // open. Buttons among the children are not held back by it.
        if (!busy) onClose();
      }}
    >
      <div style={{ width: 'min(560px, 100%)', margin: '6vh 0' }}>
        <Card title={title}>
          <div
            className="bx-stack"
            style={{ gap: 'var(--space-3)', color: 'var(--text-2)', fontSize: 'var(--text-sm)' }}
          >
            {children}
          </div>
        </Card>
      </div>
    </Overlay>
  );
}
