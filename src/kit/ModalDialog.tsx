import { useId, type CSSProperties, type ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { Card } from './Card';
import { iconButtonStyle } from './styleTokens';
import { useOverlayPress } from './useOverlayPress';

/** The dark cover under every dialog; the dialog says how high it lies. */
export const overlayStyle: CSSProperties = {
  position: 'fixed',
  inset: 0,
  width: 'auto',
  maxWidth: 'none',
  height: 'auto',
  maxHeight: 'none',
  margin: 0,
  border: 0,
  background: 'rgb(0 0 0 / 62%)',
  color: 'inherit',
};

const closeStyle: CSSProperties = { ...iconButtonStyle, marginRight: -10, color: 'var(--text-2)' };

type ModalDialogProps = { title: ReactNode; onClose: () => void; children?: ReactNode; width?: number };

/** Shown for as long as its caller renders it. Escape leaves it open: a form must not be lost by one key. */
export function ModalDialog({ title, onClose, children, width = 640 }: ModalDialogProps) {
  const overlayPress = useOverlayPress(onClose);
  const titleId = useId();
  // In the body, since a panel that moves or is clipped would hold a fixed overlay inside itself.
  return createPortal(
    <dialog
      open
      aria-modal="true"
      aria-labelledby={titleId}
      style={{
        ...overlayStyle,
        zIndex: 80,
        display: 'flex',
        alignItems: 'center',
        justifyContent: 'center',
        padding: 'var(--space-4)',
      }}
      {...overlayPress}
    >
      <div
        style={{
          width: `min(${width}px, 100%)`,
          maxHeight: 'calc(var(--screen-height) * 0.92)',
          overflowY: 'auto',
          overscrollBehavior: 'contain',
        }}
      >
        <Card
          title={<span id={titleId}>{title}</span>}
          action={
            <button type="button" aria-label="Close" style={closeStyle} onClick={onClose}>
              ×
            </button>
          }
        >
          {children}
        </Card>
      </div>
    </dialog>,
    document.body,
  );
}
