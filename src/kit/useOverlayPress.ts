import { useEffect, useRef, type MouseEvent, type PointerEvent } from 'react';
import { pushBackHandler } from '../platform/backHandlers';

/**
 * Closes a dialog by a click on the overlay around it. The press must have begun there too: whoever selects text in a
 * field and lets go outside the box would lose the whole form. Clicks in the dialog reach nothing behind it. In the app
 * the phone's Back button closes the dialog too; it would leave the whole event otherwise.
 */
export function useOverlayPress(onClose: () => void) {
  const beganOutside = useRef(false);
  const close = useRef(onClose);
  useEffect(() => {
    close.current = onClose;
  });
  useEffect(() => pushBackHandler(() => close.current()), []);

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
