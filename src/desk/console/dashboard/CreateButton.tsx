import type { ReactNode } from 'react';
import { Button } from '../../../kit/Button';

type CreateButtonProps = { disabled: boolean; onCreate: () => void; children: ReactNode };

/** The button that Enter in the event's name presses. */
export function CreateButton({ disabled, onCreate, children }: CreateButtonProps) {
  return (
    <div className="bx-card__actions">
      <Button
        type="submit"
        size="lg"
        block
        disabled={disabled}
        onClick={(event) => {
          // The form is gone before it could be sent.
          event.preventDefault();
          onCreate();
        }}
      >
        {children}
      </Button>
    </div>
  );
}
