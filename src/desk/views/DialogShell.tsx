import { useEffect, useRef, type ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { Card } from '../../kit/Card';
import { overlayStyle } from '../../kit/ModalDialog';
import { useOverlayPress } from '../../kit/useOverlayPress';

type DialogShellProps = { title: string; onClose: () => void; busy?: boolean; children: ReactNode };

/** A question with its own buttons. While it is busy, neither a click outside nor Escape closes it. */
export function DialogShell({ title, onClose, busy = false, children }: DialogShellProps) {
  const content = useRef<HTMLDivElement>(null);
  const overlayPress = useOverlayPress(
    () => {
      if (!busy) onClose();
    },
    { escapeCloses: true },
  );
  // A screen reader begins to read here, and the next Tab goes to the dialog's buttons.
  useEffect(() => content.current?.focus(), []);

  return createPortal(
    <dialog
      open
      aria-modal="true"
      aria-label={title}
      style={{
        ...overlayStyle,
        zIndex: 80,
        padding: 'var(--space-4)',
        overflowY: 'auto',
        overscrollBehavior: 'contain',
        background: 'rgb(0 0 0 / 66%)',
      }}
      {...overlayPress}
    >
      <div ref={content} tabIndex={-1} style={{ maxWidth: 560, margin: '6vh auto', outline: 'none' }}>
        <Card title={title}>
          <div style={{ display: 'grid', gap: 'var(--space-3)', color: 'var(--text-2)', fontSize: 'var(--text-sm)' }}>
            {children}
          </div>
        </Card>
      </div>
    </dialog>,
    document.body,
  );
}
