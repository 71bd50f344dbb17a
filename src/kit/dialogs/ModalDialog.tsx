/*
 * Puts a titled Card with a Close button into an Overlay. The Overlay sees to focus, presses
 * outside and the Back button; these ways out and the × all end in onClose, after which the caller
 * has to stop rendering the dialog.
 */
import { useId, type CSSProperties, type ReactNode } from 'react';
import { Card } from '../layout/Card';
import { injectStyleOnce } from '../style/injectStyleOnce';
import { iconButtonStyle } from '../style/styleTokens';
import { Overlay } from './Overlay';

/**
 * The box itself scrolls, and the sticky head holds on to it. The scroll padding keeps a field
 * that is scrolled into view from ending up under that head.
 */
const SHEET = `
.bx-dialog {
  max-height: calc(var(--screen-height) * 0.92); overflow-y: auto; overscroll-behavior: contain; scroll-padding-top: 60px;
  border-radius: var(--radius-lg);
}
/* A long form keeps its name and its way out in sight. */
.bx-dialog > .bx-card > .bx-card__head {
  position: sticky; top: 0; z-index: 3; border-radius: var(--radius-lg) var(--radius-lg) 0 0; background: var(--surface-card);
}
`;

const closeStyle: CSSProperties = { ...iconButtonStyle, marginRight: -10, color: 'var(--text-2)' };

type ModalDialogProps = { title: ReactNode; onClose: () => void; children?: ReactNode; width?: number };

/** Shown for as long as its caller renders it. Escape leaves it open: a form must not be lost by one key. */
export function ModalDialog({ title, onClose, children, width = 640 }: ModalDialogProps) {
  injectStyleOnce('bx-dialog-style', SHEET);
  // Names the overlay by its visible title; useId keeps two open dialogs from sharing an id.
  const titleId = useId();
  return (
    <Overlay labelledBy={titleId} onClose={onClose}>
      <div className="bx-dialog" style={{ width: `min(${width}px, 100%)` }}>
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
