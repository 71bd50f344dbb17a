import { useEffect, type DependencyList, type RefObject } from 'react';

/**
 * Measures how wide a zoomed drawing would be at zoom 1, and the room its parent gives it: at once, when a value of
 * `deps` changes, and whenever the window, the drawing or its parent changes size.
 */
export function useFitWidth(
  ref: RefObject<HTMLElement | null>,
  onMeasure: (available: number, natural: number) => void,
  deps: DependencyList,
): void {
  useEffect(() => {
    const element = ref.current;
    const parent = element?.parentElement;
    if (!element || !parent) return;

    const measure = () => {
      const natural = naturalWidth(element);
      if (natural !== null) onMeasure(parent.clientWidth, natural);
    };
    measure();
    window.addEventListener('resize', measure);
    const observer = typeof ResizeObserver === 'undefined' ? null : new ResizeObserver(measure);
    observer?.observe(element);
    observer?.observe(parent);
    return () => {
      window.removeEventListener('resize', measure);
      observer?.disconnect();
    };
    // The caller says what sets the measuring up anew; a callback made afresh on every render must not.
    // oxlint-disable-next-line react/exhaustive-deps
  }, deps);
}

/** Null while the drawing is hidden. */
function naturalWidth(element: HTMLElement): number | null {
  // Its own zoom and, on a wall screen, that of the whole page. Safari knows no such figure, and measures without zoom.
  const zoom = element.currentCSSZoom ?? 1;
  const drawn = element.getBoundingClientRect().width;
  if (drawn <= 0) return null;
  const [first, last] = [element.firstElementChild, element.lastElementChild];
  if (!first || !last) return drawn / zoom;
  const { paddingLeft, paddingRight } = getComputedStyle(element);
  const content = last.getBoundingClientRect().right - first.getBoundingClientRect().left;
  return content / zoom + (parseFloat(paddingLeft) || 0) + (parseFloat(paddingRight) || 0);
}
