import { useEffect, useRef } from 'react';

/** For a match that opens where it stands: down to the button that confirms, nobody should have to scroll. */
export function useInViewWhenOpen(isOpen: boolean) {
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isOpen) box.current?.scrollIntoView({ block: 'nearest' });
  }, [isOpen]);
  return box;
}
