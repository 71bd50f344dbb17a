import { useEffect, useRef } from 'react';

const SECOND_HALF_MS = 500;
/** A thumb lands about here again. */
const NEAR_PX = 40;

/** The press on a label reaches its field as a press of its own. */
const controlOf = (target: Element) =>
  target.closest('label') ?? target.closest('a, button, input, select, summary, [role="button"]') ?? target;

const wordsOf = (control: Element) => `${control.getAttribute('aria-label')} ${control.textContent}`;

/**
 * Many people press everything twice. When the first half has put something else under the thumb, the second half would
 * press that: it is dropped. A button that says something else now, as "Follow" does afterwards, is something else, too.
 * On the same button, and on a neighbour, a second press counts; so it does in the next row of a list whose pressed row
 * stays and only says what became of it. While `isOn` is false nothing is dropped, and the first half still noticed.
 */
export function useDoublePressGuard(isOn = true): void {
  const drops = useRef(isOn);
  useEffect(() => {
    drops.current = isOn;
  }, [isOn]);

  useEffect(() => {
    let isTouch = false;
    let last = { at: 0, x: 0, y: 0, control: document.body as Element, row: null as Element | null, words: '' };
    const down = ({ pointerType }: PointerEvent) => void (isTouch = pointerType === 'touch');
    const drop = (event: MouseEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    const isStray = ({ timeStamp: at, clientX: x, clientY: y, detail }: MouseEvent, control: Element) => {
      // An iPhone counts every tap as a first one.
      const isSecond = at - last.at < SECOND_HALF_MS && (isTouch || detail > 1);
      const isNear = Math.hypot(x - last.x, y - last.y) < NEAR_PX;
      if (!drops.current || !isSecond || !isNear) return false;
      if (control === last.control) return wordsOf(control) !== last.words;
      const pressedBefore = document.elementFromPoint(last.x, last.y);
      const row = control.closest('li');
      const isNextRow = row !== null && row !== last.row && last.row?.contains(pressedBefore);
      return !last.control.contains(pressedBefore) && !isNextRow;
    };
    // A field gets the focus before it is clicked.
    const press = (event: MouseEvent) => {
      if (event.target instanceof Element && isStray(event, controlOf(event.target))) drop(event);
    };
    const click = (event: MouseEvent) => {
      const { timeStamp: at, clientX: x, clientY: y, target, detail } = event;
      // A key's press has no place.
      if (detail === 0 || !(target instanceof Element)) return;
      const control = controlOf(target);
      if (isStray(event, control)) drop(event);
      else last = { at, x, y, control, row: control.closest('li'), words: wordsOf(control) };
    };
    window.addEventListener('pointerdown', down, true);
    window.addEventListener('mousedown', press, true);
    window.addEventListener('click', click, true);
    return () => {
      window.removeEventListener('pointerdown', down, true);
      window.removeEventListener('mousedown', press, true);
      window.removeEventListener('click', click, true);
    };
  }, []);
}
