/*
 * Lists the events stored on this laptop, with buttons to open one, copy its roster or remove it.
 * The card keeps no state: the list comes in as a prop, and the buttons hand the event's id back
 * through callbacks. Removal is the one action with steps in between, since it counts the unsent
 * changes and asks the user before onDelete is called.
 */
import { AsyncButton } from '../../../kit/controls/AsyncButton';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { monoDigitsStyle } from '../../../kit/style/styleTokens';
import { shortId } from '../../../shared/texts';
import type { LocalEventRef } from '../../store/device/eventRecord';

type DeviceEventsCardProps = {
  events: readonly LocalEventRef[];
  cloudEnabled: boolean;
  onOpen: (id: string) => Promise<void>;
  /** How many changes are on this laptop only. */
  countUnsent: (id: string) => Promise<number>;
  onDelete: (id: string) => void;
  onCopyRoster: (id: string, name: string) => void;
};

export function DeviceEventsCard({
  events,
  cloudEnabled,
  onOpen,
  countUnsent,
  onDelete,
  onCopyRoster,
}: DeviceEventsCardProps) {
  // With no local events the whole card is left out, not shown with an empty list.
  if (events.length === 0) return null;

  async function remove({ id, name }: LocalEventRef) {
    // The count has to come before the question, because the wording depends on it. If counting
    // fails, the rejection ends the function here, so nothing is asked and nothing is removed.
    const unsent = await countUnsent(id);
    // 1 unsent change reads "1 change exists … loses it", 3 read "3 changes exist … loses them",
    // and 0 gives the milder text about the cloud copy.
    const loss =
      unsent > 0
        ? `⚠ ${unsent} change${unsent === 1 ? ' exists' : 's exist'} ONLY on this laptop and could not be sent. Removing the event loses ${unsent === 1 ? 'it' : 'them'} for good.`
        : "Only this laptop's copy goes. If the event is in the cloud it stays there — delete it from Event history to remove it everywhere.";
    // The short id tells two events with the same name apart.
    const question = `Remove "${name}" ${shortId(id)} from this device?\n\n${loss}`;
    // Cancelling the dialog returns false and leaves the event where it is.
    if (window.confirm(question)) onDelete(id);
  }

  return (
    <Card title="On this device">
      <ul className="desk-list">
        {events.map((event) => (
          <li key={event.id}>
            <div className="desk-list__text">
              <strong>{event.name}</strong>{' '}
              <span style={{ ...monoDigitsStyle, color: 'var(--text-quiet)', fontSize: 'var(--text-xs)' }}>
                {shortId(event.id)}
              </span>
            </div>
            <fieldset className="bx-row" aria-label={event.name}>
              <AsyncButton variant="secondary" size="sm" busyText="Opening…" onClick={() => onOpen(event.id)}>
                Open
              </AsyncButton>
              <Button
                variant="ghost"
                size="sm"
                title="Copy this event's roster into a fresh event — same desk numbers, nothing deleted"
                onClick={() => onCopyRoster(event.id, event.name)}
              >
                Copy roster →
              </Button>
              <AsyncButton
                variant="ghost"
                size="sm"
                title="Removes this laptop's copy only — the cloud event (if any) stays"
                busyText="Sending first…"
                onClick={() => remove(event)}
              >
                Remove from device
              </AsyncButton>
            </fieldset>
          </li>
        ))}
      </ul>
      <p className="bx-hint">
        Saved locally on this device.{' '}
        {cloudEnabled ? 'Signing in syncs the active event to the cloud.' : 'Sign in to sync + share.'}
      </p>
    </Card>
  );
}
