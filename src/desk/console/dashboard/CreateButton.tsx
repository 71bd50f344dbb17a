/*
 * Renders a form's submit button and passes onCreate to an AsyncButton with "Creating…" as its
 * busy text; the caller supplies the label and decides when it is disabled.
 */
import type { ReactNode } from 'react';
import { AsyncButton } from '../../../kit/controls/AsyncButton';

type CreateButtonProps = { disabled: boolean; onCreate: () => Promise<void>; children: ReactNode };

/** The button that Enter in the event's name presses. */
export function CreateButton({ disabled, onCreate, children }: CreateButtonProps) {
  return (
    <div className="bx-card__actions">
      <AsyncButton type="submit" size="lg" block disabled={disabled} busyText="Creating…" onClick={onCreate}>
        {children}
      </AsyncButton>
    </div>
  );
}
