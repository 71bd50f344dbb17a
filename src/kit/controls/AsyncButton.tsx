import { useState, type ComponentProps } from 'react';
import { Button } from './Button';

type AsyncButtonProps = Omit<ComponentProps<typeof Button>, 'onClick'> & {
  /** Stands on the button until the work is done. */
  busyText: string;
  onClick: () => Promise<unknown>;
};

/** A button whose work may take a while: it says so at once, and takes no second press meanwhile. */
export function AsyncButton({ busyText, onClick, disabled, children, ...rest }: AsyncButtonProps) {
  const [isBusy, setBusy] = useState(false);
  return (
    <Button
      {...rest}
      disabled={disabled || isBusy}
      aria-busy={isBusy}
      onClick={(event) => {
        // In a form, the work is what the button sends.
        event.preventDefault();
        setBusy(true);
        void onClick().finally(() => setBusy(false));
      }}
    >
      {isBusy ? busyText : children}
    </Button>
  );
}
