/*
 * Listens on the window for mouse and touch events and acts on those that begin inside the box. A
 * mouse press is remembered with the scroll position, each move sets the scroll from that start,
 * and a press that became a pan has its click swallowed. Two fingers are followed separately, and
 * only the change of their distance is passed on; the zooming is left to the caller. The listeners
 * are set up once per mount, so box and callback are read through refs.
 */
import { useCallback, useEffect, useRef } from 'react';

/** A press that moved no further than this is a click. */
const CLICK_SLACK_PX = 5;

/** Pans a scroll box by dragging with the mouse, and reports two-finger pinches as ratios. Give the result to `ref`. */
export function useDragScroll(onPinch?: (ratio: number) => void): (box: HTMLElement | null) => void {
  const box = useRef<HTMLElement | null>(null);
  const latestPinch = useRef(onPinch);
  useEffect(() => {
    latestPinch.current = onPinch;
  });

  useEffect(() => {
    let press: { x: number; y: number; left: number; top: number } | null = null;
    let moved = false;
    let fingers: number | null = null;

    const inBox = (target: EventTarget | null) => target instanceof Node && !!box.current?.contains(target);
    const setGrabbing = (on: boolean) => {
      if (!box.current) return;
      box.current.style.cursor = on ? 'grabbing' : '';
      box.current.style.userSelect = on ? 'none' : '';
    };

    const mouseDown = (event: MouseEvent) => {
      const target = event.target as Element;
      // Only the main button pans, and in a field a drag must go on selecting text.
      if (event.button !== 0 || !box.current || !inBox(target) || target.closest('input, textarea, select')) return;
      press = { x: event.clientX, y: event.clientY, left: box.current.scrollLeft, top: box.current.scrollTop };
      moved = false;
    };
    const mouseMove = (event: MouseEvent) => {
      if (!press || !box.current) return;
      const [dx, dy] = [event.clientX - press.x, event.clientY - press.y];
      if (!moved) {
        if (Math.abs(dx) + Math.abs(dy) <= CLICK_SLACK_PX) return;
        moved = true;
        setGrabbing(true);
      }
      // Mouse distances are in drawn pixels, scroll positions in the box's own: at zoom 2 a move
      // of 100 scrolls by 50.
      const zoom = box.current.currentCSSZoom ?? 1;
      box.current.scrollLeft = press.left - dx / zoom;
      box.current.scrollTop = press.top - dy / zoom;
    };
    // A browser would carry a pressed picture away, and never tell that the button was let go.
    const dragStart = (event: DragEvent) => press && event.preventDefault();
    // Leaves `moved` as it is: the click comes after the mouseup and still has to know.
    const mouseUp = () => {
      if (press) setGrabbing(false);
      press = null;
    };
    // Letting go over a match card must not open it.
    const click = (event: MouseEvent) => {
      if (moved && inBox(event.target)) {
        event.stopPropagation();
        event.preventDefault();
      }
      moved = false;
    };

    const touchStart = (event: TouchEvent) => {
      if (event.touches.length === 2 && latestPinch.current && inBox(event.target)) fingers = distance(event.touches);
    };
    const touchMove = (event: TouchEvent) => {
      if (fingers === null || event.touches.length !== 2) return;
      event.preventDefault();
      const now = distance(event.touches);
      // The ratio runs from one move to the next: 100 to 120 gives 1.2, then 120 to 150 gives
      // 1.25, together 1.5. After a distance of 0 nothing is reported, as it cannot be divided by.
      if (fingers > 0) latestPinch.current?.(now / fingers);
      fingers = now;
    };
    const touchEnd = (event: TouchEvent) => {
      if (event.touches.length < 2) fingers = null;
    };

    window.addEventListener('mousedown', mouseDown, true);
    window.addEventListener('mousemove', mouseMove);
    window.addEventListener('dragstart', dragStart);
    window.addEventListener('mouseup', mouseUp);
    window.addEventListener('click', click, true);
    window.addEventListener('touchstart', touchStart, { passive: true });
    // Not passive, or the `preventDefault` that holds back the browser's own pinch zoom would be
    // ignored.
    window.addEventListener('touchmove', touchMove, { passive: false });
    window.addEventListener('touchend', touchEnd);
    return () => {
      window.removeEventListener('mousedown', mouseDown, true);
      window.removeEventListener('mousemove', mouseMove);
      window.removeEventListener('dragstart', dragStart);
      window.removeEventListener('mouseup', mouseUp);
      window.removeEventListener('click', click, true);
      window.removeEventListener('touchstart', touchStart);
      window.removeEventListener('touchmove', touchMove);
      window.removeEventListener('touchend', touchEnd);
    };
  }, []);

  // Keeps one identity, or React would detach and attach the ref on each render.
  return useCallback((element) => {
    box.current = element;
  }, []);
}

function distance(touches: TouchList): number {
  const [a, b] = [touches[0], touches[1]];
  return a && b ? Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY) : 0;
}
