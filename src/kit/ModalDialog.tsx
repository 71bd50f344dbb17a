import { useId, type CSSProperties, type ReactNode } from 'react';
import { Card } from './Card';
import { Overlay } from './Overlay';
import { iconButtonStyle } from './styleTokens';

const closeStyle: CSSProperties = { ...iconButtonStyle, marginRight: -10, color: 'var(--text-2)' };

type ModalDialogProps = { title: ReactNode; onClose: () => void; children?: ReactNode; width?: number };

/** Shown for as long as its caller renders it. Escape leaves it open: a form must not be lost by one key. */
export function ModalDialog({ title, onClose, children, width = 640 }: ModalDialogProps) {
  const titleId = useId();
  return (
    <Overlay labelledBy={titleId} onClose={onClose}>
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
    </Overlay>
  );
}
