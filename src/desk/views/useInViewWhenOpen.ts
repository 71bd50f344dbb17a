import { useEffect, useRef } from 'react';

/** For what opens where it stands: down to its last line, nobody should have to scroll. */
export function useInViewWhenOpen<Box extends HTMLElement = HTMLDivElement>(isOpen: boolean) {
  const box = useRef<Box>(null);
  useEffect(() => {
    if (isOpen) box.current?.scrollIntoView({ block: 'nearest' });
  }, [isOpen]);
  return box;
}
