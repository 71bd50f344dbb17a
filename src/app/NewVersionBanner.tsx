import { useSyncExternalStore } from 'react';
import { Button } from '../kit/controls/Button';
import { isNewBuildAvailable, reloadForNewBuild, subscribeNewBuild } from '../platform/newBuild';
import { reloadPage } from '../platform/reloadPage';
import { hasUnsavedWork, subscribeUnsavedWork } from '../platform/unsavedWork';

/** A laptop stays open all day; the site may have moved on meanwhile. */
export function NewVersionBanner() {
  const newBuild = useSyncExternalStore(subscribeNewBuild, isNewBuildAvailable);
  const isUnsaved = useSyncExternalStore(subscribeUnsavedWork, hasUnsavedWork);
  // Another bar says just now that this page must not be reloaded.
  if (!newBuild || isUnsaved) return null;
  return (
    <div
      role="alert"
      className="bx-warning-bar"
      style={{
        // Above everything, but without covering the buttons of the event's header.
        position: 'sticky',
        zIndex: 1000,
        top: 0,
        display: 'flex',
        alignItems: 'center',
        justifyContent: 'center',
        gap: 'var(--space-3)',
        minHeight: 'var(--warning-height)',
        padding: '3px var(--space-4)',
        background: 'var(--accent)',
        color: 'var(--text-on-accent)',
        fontSize: 'var(--text-sm)',
        fontWeight: 600,
        lineHeight: 1.3,
      }}
    >
      ⚠ A newer console version is live — reload before continuing.
      <Button
        type="button"
        variant="secondary"
        size="sm"
        style={{ height: 28, flex: 'none' }}
        onClick={() => void reloadPage(reloadForNewBuild)}
      >
        Reload
      </Button>
    </div>
  );
}
