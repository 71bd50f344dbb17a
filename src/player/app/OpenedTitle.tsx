import { useEffect, useRef, type ReactNode } from 'react';
import { hasGoneOn, openInView } from './keepPlace';

/** On a small phone less comes with the title than fits: it must not be pushed out at the top. */
const MARGIN = '32px 0 min(320px, var(--screen-height) - 320px)';

/** Heads what opens in place of the button that was pressed. With it comes into view what stands below. */
export function OpenedTitle({ as: Title = 'h4', children }: { as?: 'h4' | 'span'; children: ReactNode }) {
  const title = useRef<HTMLHeadingElement>(null);
  const isSeen = useRef(false);
  useEffect(() => {
    // Effects run again whenever the tab is shown.
    if (isSeen.current) return;
    isSeen.current = true;
    if (!title.current || hasGoneOn(title.current)) return;
    openInView(title.current, 'nearest');
    title.current.focus({ preventScroll: true });
  }, []);
  return (
    <Title ref={title} tabIndex={-1} style={{ outline: 'none', scrollMargin: MARGIN }}>
      {children}
    </Title>
  );
}
