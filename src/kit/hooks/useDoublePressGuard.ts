import { useEffect } from 'react';

const SECOND_HALF_MS = 500;
/** A thumb lands about here again. */
const NEAR_PX = 40;
const CONTROLS = 'a, button, input, label, select, summary, [role="button"]';

const faceOf = (control: Element) => `${control.getAttribute('aria-expanded')} ${control.textContent}`;

/**
 * Many people press everything twice. When the first half has put something else under the thumb, has opened something
 * or has given the button another name, the second half would press or undo that: it is dropped. Otherwise a second press
 * counts, also on a neighbour.
 */
export function useDoublePressGuard(): void {
  useEffect(() => {
    let isTouch = false;
    let last = { at: 0, x: 0, y: 0, control: document.body as Element, face: '' };
    const isUnchanged = ({ x, y, control, face }: typeof last) =>
      control.contains(document.elementFromPoint(x, y)) && faceOf(control) === face;
    const down = ({ pointerType }: PointerEvent) => void (isTouch = pointerType === 'touch');
    const click = (event: MouseEvent) => {
      const { timeStamp: at, clientX: x, clientY: y, target, detail } = event;
      // A key's press has no place.
      if (detail === 0 || !(target instanceof Element)) return;
      // An iPhone counts every tap as a first one.
      const isSecond = detail > 1 || (isTouch && at - last.at < SECOND_HALF_MS);
      const isNear = Math.hypot(x - last.x, y - last.y) < NEAR_PX;
      if (isSecond && isNear && !isUnchanged(last)) {
        last.at = at;
        event.preventDefault();
        event.stopImmediatePropagation();
        return;
      }
      const control = target.closest(CONTROLS) ?? target;
      last = { at, x, y, control, face: faceOf(control) };
    };
    window.addEventListener('pointerdown', down, true);
    window.addEventListener('click', click, true);
    return () => {
      window.removeEventListener('pointerdown', down, true);
      window.removeEventListener('click', click, true);
    };
  }, []);
}
