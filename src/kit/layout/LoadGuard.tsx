import { Component, Suspense, type ReactNode } from 'react';
import { reloadPage } from '../../platform/reloadPage';
import { Button } from '../controls/Button';
import { Card } from './Card';
import { CenteredNote } from './PageFrame';

type LoadGuardProps = {
  /** What shows until the code is there. */
  waiting?: ReactNode;
  /** What shows when it didn't come. */
  missing?: ReactNode;
  children: ReactNode;
};

/** Around what is fetched on demand: what doesn't arrive takes nothing else of the page down. */
export class LoadGuard extends Component<LoadGuardProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override render() {
    const { waiting = <CenteredNote>Loading…</CenteredNote>, missing = <NotLoaded />, children } = this.props;
    return this.state.failed ? missing : <Suspense fallback={waiting}>{children}</Suspense>;
  }
}

export function NotLoaded() {
  return (
    <Card>
      <div role="alert" className="bx-stack" style={{ alignItems: 'center' }}>
        <p>This part didn't load: the connection is gone, or Korvanta was updated.</p>
        <Button onClick={() => void reloadPage()}>Reload</Button>
      </div>
    </Card>
  );
}
