/*
 * Follows the device's health and shows an alert for as long as it reports a failure. The wording
 * depends on whether the page runs in the app, where the backup button is left out, too.
 */
import { useSyncExternalStore } from 'react';
import { Button } from '../../../kit/controls/Button';
import { isInApp } from '../../../platform/isInApp';
import { exportEventBackup } from '../../store/device/eventBackup';
import { deskOfPage } from '../../store/useTournament';

/** This device can no longer save: the one message that nobody may overlook. */
export function StorageFailBanner() {
  const { device } = deskOfPage();
  // React compares snapshots by identity, so getHealth has to return the same object until
  // something changes.
  const { failing } = useSyncExternalStore(device.subscribeHealth, device.getHealth);
  if (!failing) return null;

  const [thing, place, advice] = isInApp
    ? ['DEVICE', 'screen', 'Keep scoring here, and move to Chrome on a laptop once the internet is back.']
    : [
        'LAPTOP',
        'tab',
        'Save a backup now, keep scoring here, and move to the spare laptop once the internet is back.',
      ];
  // The visible text gives hours and minutes; the tooltip adds the full time and the failure's
  // message.
  const since = new Date(failing.at);
  const clock = since.toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' });
  return (
    <div role="alert" className="desk-storage-fail" title={`Since ${since.toLocaleTimeString()} — ${failing.message}`}>
      <span>
        ⚠ THIS {thing} IS NOT SAVING — results since {clock} are only in this {place}. Do NOT close or reload it.{' '}
        {advice}
      </span>
      {!isInApp && (
        <Button variant="secondary" size="sm" onClick={exportEventBackup}>
          Save event backup
        </Button>
      )}
    </div>
  );
}
