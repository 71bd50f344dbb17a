import { useEffect } from 'react';

const SECOND_HALF_MS = 500;
/** A thumb lands about here again. */
const NEAR_PX = 40;
const CONTROLS = 'a, button, input, label, select, summary, [role="button"]';

/**
 * Many people press everything twice. When the first half has put something else under the thumb, the second half would
 * press that: it is dropped. On the same button, and on a neighbour, a second press counts.
 */
export function useDoublePressGuard(): void {
  useEffect(() => {
    let isTouch = false;
    let last = { at: 0, x: 0, y: 0, control: document.body as Element };
    const down = ({ pointerType }: PointerEvent) => void (isTouch = pointerType === 'touch');
    const click = (event: MouseEvent) => {
      const { timeStamp: at, clientX: x, clientY: y, target, detail } = event;
      // A key's press has no place.
      if (detail === 0 || !(target instanceof Element)) return;
      // An iPhone counts every tap as a first one.
      const isSecond = detail > 1 || (isTouch && at - last.at < SECOND_HALF_MS);
      const isNear = Math.hypot(x - last.x, y - last.y) < NEAR_PX;
      if (isSecond && isNear && !last.control.contains(document.elementFromPoint(last.x, last.y))) {
        last.at = at;
        event.preventDefault();
        event.stopImmediatePropagation();
        return;
      }
      last = { at, x, y, control: target.closest(CONTROLS) ?? target };
    };
    window.addEventListener('pointerdown', down, true);
    window.addEventListener('click', click, true);
    return () => {
      window.removeEventListener('pointerdown', down, true);
      window.removeEventListener('click', click, true);
    };
  }, []);
}
