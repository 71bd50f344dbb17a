import { Activity, memo, type ReactNode } from 'react';
import { LoadGuard } from '../../kit/layout/LoadGuard';
import type { AppTab } from './shellHistory';

type TabPanelProps = { id: AppTab; isOpen: boolean; children: ReactNode };

/**
 * A tab that was opened once stays as it was left, scroll position included; hidden, it reads and reckons nothing. What
 * the app learns meanwhile is drawn when the tab is shown again.
 */
export const TabPanel = memo(
  ({ id, isOpen, children }: TabPanelProps) => (
    <Activity mode={isOpen ? 'visible' : 'hidden'}>
      <main className="kvt-tab" data-tab={id}>
        <div className="kvt-tab__column">
          <LoadGuard waiting={<p className="kvt-empty">Loading…</p>}>{children}</LoadGuard>
        </div>
      </main>
    </Activity>
  ),
  (before, next) => !before.isOpen && !next.isOpen,
);
