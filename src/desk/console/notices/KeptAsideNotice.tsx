/*
 * Warns that a stored event could not be read, as reported by the device's health, until the desk
 * confirms it.
 */
import { useState, useSyncExternalStore } from 'react';
import { Button } from '../../../kit/controls/Button';
import { deskOfPage } from '../../store/useTournament';
import { Notice } from './Notice';

/** An event of this device could not be read, so it is missing from every list. */
export function KeptAsideNotice() {
  const { device } = deskOfPage();
  // The component draws again when the device reports a change. getHealth has to return the same
  // object while nothing has changed, or React would keep rendering.
  const { keptAside } = useSyncExternalStore(device.subscribeHealth, device.getHealth);
  // Holds the id rather than a flag, so a different event kept aside later is announced again. It
  // lives in memory only and is forgotten on a reload.
  const [readId, setReadId] = useState<string | null>(null);
  if (!keptAside || keptAside.id === readId) return null;
  return (
    <div className="desk-notices">
      <Notice
        live="alert"
        tone="loss"
        actions={
          <Button variant="secondary" size="sm" onClick={() => setReadId(keptAside.id)}>
            Got it
          </Button>
        }
      >
        This device's copy of <strong>{keptAside.name ?? 'an event'}</strong> can't be read. It was kept aside, nothing
        was deleted. If the event was synced, open it again from Event history.
      </Notice>
    </div>
  );
}
