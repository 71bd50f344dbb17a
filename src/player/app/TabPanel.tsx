import { Activity, memo, useLayoutEffect, useRef, type ReactNode } from 'react';
import { LoadGuard } from '../../kit/layout/LoadGuard';
import { keepPlace } from './keepPlace';
import type { AppTab } from './shellHistory';

type TabPanelProps = {
  id: AppTab;
  isOpen: boolean;
  /** The page inside the tab; each is scrolled by itself. */
  at: string | undefined;
  children: ReactNode;
};

/**
 * A tab that was opened once stays as it was left, scroll position included; hidden, it reads and reckons nothing. What
 * the app learns meanwhile is drawn when the tab is shown again.
 */
export const TabPanel = memo(
  ({ id, isOpen, at, children }: TabPanelProps) => {
    const column = useRef<HTMLDivElement>(null);
    const leftAt = useRef(new Map<string | undefined, number>());
    useLayoutEffect(() => {
      column.current?.parentElement?.scrollTo(0, leftAt.current.get(at) ?? 0);
    }, [at]);
    return (
      <Activity mode={isOpen ? 'visible' : 'hidden'}>
        <main
          ref={keepPlace}
          className="kvt-tab"
          data-tab={id}
          onScroll={({ currentTarget }) => leftAt.current.set(at, currentTarget.scrollTop)}
        >
          <div ref={column} className="kvt-tab__column">
            <LoadGuard waiting={<p className="kvt-empty">Loading…</p>}>{children}</LoadGuard>
          </div>
        </main>
      </Activity>
    );
  },
  (before, next) => !before.isOpen && !next.isOpen,
);
