import {
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  type CSSProperties,
  type MouseEvent,
  type PointerEvent,
  type ReactNode,
} from 'react';
import { createPortal } from 'react-dom';
import { pushBackHandler } from '../../platform/backHandlers';
import { injectStyleOnce } from '../style/injectStyleOnce';

const SHEET = `
.bx-overlay {
  position: fixed; inset: var(--warning-height) 0 0; display: flex; align-items: center; justify-content: center;
  width: auto; max-width: none; height: auto; max-height: none; margin: 0; padding: var(--space-4); border: 0;
  background: rgb(0 0 0 / 62%); color: inherit;
}
.bx-overlay:focus { outline: none; }
`;

/** By then it has been seen. */
const UNSEEN_MS = 500;

let openDialogs = 0;

type OverlayProps = {
  /** The dialog's name, or the id of the element that shows it. */
  label?: string;
  labelledBy?: string;
  onClose: () => void;
  escapeCloses?: boolean;
  /** Nobody pressed for it: a press in its first moment is meant for what lay there before, and does nothing. */
  comesByItself?: boolean;
  /** The dialog with the higher layer lies on top. */
  layer?: number;
  style?: CSSProperties;
  children: ReactNode;
};

/**
 * The dark cover around every dialog, for as long as it is rendered. A click on it closes the dialog; the press must have
 * begun there too: whoever selects text in a field and lets go outside the box would lose the whole form. Clicks in the
 * dialog reach nothing behind it. In the app the phone's Back button closes the dialog too; it would leave the whole event
 * otherwise. The dialog has the focus from the start, and neither Tab nor a screen reader gets to the page behind it.
 * Afterwards the focus is where it was before.
 */
export function Overlay(props: OverlayProps) {
  const {
    label,
    labelledBy,
    onClose,
    escapeCloses = false,
    comesByItself = false,
    layer = 80,
    style,
    children,
  } = props;
  injectStyleOnce('bx-overlay-style', SHEET);
  const dialog = useRef<HTMLDialogElement>(null);
  const beganOutside = useRef(false);
  const close = useRef(onClose);
  useEffect(() => {
    close.current = onClose;
  });
  useEffect(() => pushBackHandler(() => close.current()), []);
  useEffect(() => {
    if (!escapeCloses) return;
    const keyDown = (event: KeyboardEvent) => event.key === 'Escape' && close.current();
    window.addEventListener('keydown', keyDown);
    return () => window.removeEventListener('keydown', keyDown);
  }, [escapeCloses]);

  // Read before a field of the dialog takes the focus.
  const [opener] = useState(() => document.activeElement);
  useLayoutEffect(() => {
    const page = document.getElementById('root');
    // Where this dialog takes the place of another, that one has given the focus back only now.
    const { activeElement } = document;
    const from = dialog.current?.contains(activeElement) ? opener : activeElement;
    const setOpen = (count: number) => {
      openDialogs = count;
      if (page) page.inert = count > 0;
    };
    setOpen(openDialogs + 1);
    return () => {
      setOpen(openDialogs - 1);
      if (from instanceof HTMLElement) from.focus({ preventScroll: true });
    };
  }, [opener]);
  useEffect(() => {
    const box = dialog.current;
    if (!box?.contains(document.activeElement)) box?.focus({ preventScroll: true });
  }, []);

  const [isUnseen, setUnseen] = useState(comesByItself);
  useEffect(() => {
    const timer = setTimeout(setUnseen, UNSEEN_MS, false);
    return () => clearTimeout(timer);
  }, []);

  const press = {
    onPointerDown: (event: PointerEvent) => {
      beganOutside.current = event.target === event.currentTarget;
    },
    onClick: (event: MouseEvent) => {
      event.stopPropagation();
      if (beganOutside.current && event.target === event.currentTarget) onClose();
    },
  };
  // In the body, since a panel that moves or is clipped would hold a fixed overlay inside itself.
  return createPortal(
    <dialog
      ref={dialog}
      open
      tabIndex={-1}
      aria-modal="true"
      aria-label={label}
      aria-labelledby={labelledBy}
      className="bx-overlay"
      style={{ zIndex: layer, ...(isUnseen && { pointerEvents: 'none' }), ...style }}
      {...press}
    >
      {children}
    </dialog>,
    document.body,
  );
}
