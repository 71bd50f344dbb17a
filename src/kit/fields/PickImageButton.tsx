import { useRef, type ReactNode } from 'react';
import { Button } from '../controls/Button';
import { UPLOAD_IMAGE_TYPES } from './imageTypes';

type PickImageButtonProps = { disabled: boolean; onPick: (file: File) => void; children: ReactNode };

/** Lets somebody choose a picture of their device. */
export function PickImageButton({ disabled, onPick, children }: PickImageButtonProps) {
  const picker = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button type="button" variant="secondary" size="sm" disabled={disabled} onClick={() => picker.current?.click()}>
        {children}
      </Button>
      <input
        ref={picker}
        type="file"
        hidden
        accept={UPLOAD_IMAGE_TYPES.join(',')}
        onChange={(event) => {
          const file = event.target.files?.[0];
          // Emptied, so that the same file can be chosen again after a failure.
          event.target.value = '';
          if (file) onPick(file);
        }}
      />
    </>
  );
}
