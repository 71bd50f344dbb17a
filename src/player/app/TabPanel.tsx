import { Activity, Component, Suspense, type ReactNode } from 'react';
import { Button } from '../../kit/controls/Button';
import { Card } from '../../kit/layout/Card';
import type { AppTab } from './shellHistory';

/** A tab that was opened once stays as it was left, scroll position included; hidden, it reads and reckons nothing. */
export function TabPanel({ id, isOpen, children }: { id: AppTab; isOpen: boolean; children: ReactNode }) {
  return (
    <Activity mode={isOpen ? 'visible' : 'hidden'}>
      <main className="kvt-tab" data-tab={id}>
        <div className="kvt-tab__column">
          <LoadGuard>
            <Suspense fallback={<p className="kvt-empty">Loading…</p>}>{children}</Suspense>
          </LoadGuard>
        </div>
      </main>
    </Activity>
  );
}

/** A tab whose code could not be fetched takes no other one down. */
class LoadGuard extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override render() {
    if (!this.state.failed) return this.props.children;
    return (
      <Card>
        <div className="bx-stack" style={{ alignItems: 'center' }}>
          <p>This page didn't load — check your connection.</p>
          <Button onClick={() => location.reload()}>Reload</Button>
        </div>
      </Card>
    );
  }
}
