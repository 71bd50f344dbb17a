import { useEffect, useLayoutEffect, useRef, useState, type MouseEvent, type PointerEvent } from 'react';
import { pushBackHandler } from '../platform/backHandlers';

let openDialogs = 0;

/**
 * What every dialog shares. A click on the overlay around it closes it; the press must have begun there too: whoever
 * selects text in a field and lets go outside the box would lose the whole form. Clicks in the dialog reach nothing
 * behind it. In the app the phone's Back button closes the dialog too; it would leave the whole event otherwise. Meanwhile
 * neither Tab nor a screen reader gets to the page behind it, and afterwards the focus is where it was before.
 */
export function useOverlayPress(onClose: () => void, { escapeCloses = false } = {}) {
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
    const setOpen = (count: number) => {
      openDialogs = count;
      if (page) page.inert = count > 0;
    };
    setOpen(openDialogs + 1);
    return () => {
      setOpen(openDialogs - 1);
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    };
  }, [opener]);

  return {
    onPointerDown: (event: PointerEvent) => {
      beganOutside.current = event.target === event.currentTarget;
    },
    onClick: (event: MouseEvent) => {
      event.stopPropagation();
      if (beganOutside.current && event.target === event.currentTarget) onClose();
    },
  };
}
