import { useLayoutEffect, useRef, type RefObject } from 'react';

/**
 * Rows of a list glide to their new places when their order changes. Each row is a child of the list and says by
 * `data-glide` which one it is.
 */
export function useGlide(list: RefObject<HTMLElement | null>, order: string): void {
  const placeOf = useRef<ReadonlyMap<string, number>>(new Map());

  useLayoutEffect(() => {
    const before = placeOf.current;
    const rows = [...(list.current?.querySelectorAll<HTMLElement>(':scope > [data-glide]') ?? [])];
    // All places are read before the first row is moved: the browser lays the page out once.
    const places = rows.map((row) => [row.dataset.glide!, row.offsetTop] as const);
    placeOf.current = new Map(places);
    if (before.size === 0 || window.matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    places.forEach(([id, top], index) => {
      const moved = (before.get(id) ?? top) - top;
      if (moved === 0) return;
      rows[index]!.animate?.([{ transform: `translateY(${moved}px)` }, { transform: 'none' }], {
        duration: 300,
        easing: 'cubic-bezier(0.2, 0.7, 0.3, 1)',
      });
    });
  }, [list, order]);
}
