import { useRef, type MouseEvent, type PointerEvent } from 'react';

/**
 * Closes a dialog by a click on the overlay around it. The press must have begun there too: whoever selects text in a
 * field and lets go outside the box would lose the whole form. Clicks in the dialog reach nothing behind it.
 */
export function useOverlayPress(onClose: () => void) {
  const beganOutside = useRef(false);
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
