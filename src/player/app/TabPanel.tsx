import { Activity, type ReactNode } from 'react';
import { LoadGuard } from '../../kit/layout/LoadGuard';
import type { AppTab } from './shellHistory';

/** A tab that was opened once stays as it was left, scroll position included; hidden, it reads and reckons nothing. */
export function TabPanel({ id, isOpen, children }: { id: AppTab; isOpen: boolean; children: ReactNode }) {
  return (
    <Activity mode={isOpen ? 'visible' : 'hidden'}>
      <main className="kvt-tab" data-tab={id}>
        <div className="kvt-tab__column">
          <LoadGuard waiting={<p className="kvt-empty">Loading…</p>}>{children}</LoadGuard>
        </div>
      </main>
    </Activity>
  );
}
