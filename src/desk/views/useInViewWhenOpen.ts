import { useEffect, useRef } from 'react';

/** For what opens where it stands: down to its last line, nobody should have to scroll. */
export function useInViewWhenOpen<Box extends HTMLElement = HTMLDivElement>(isOpen: boolean) {
  const box = useRef<Box>(null);
  useEffect(() => {
    // A search may move to another list what was open before; whoever types it looks for something else.
    const isSearching = document.activeElement?.matches('[type=search]');
    if (isOpen && !isSearching) box.current?.scrollIntoView({ block: 'nearest' });
  }, [isOpen]);
  return box;
}
