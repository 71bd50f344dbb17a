import { useId, type ReactNode } from 'react';
import { Button } from '../../kit/controls/Button';
import { Overlay } from '../../kit/dialogs/Overlay';
import { classNames } from '../../kit/style/classNames';

type FullSheetProps = {
  title: ReactNode;
  /** What the dialog is called, when that is more than its title. */
  label?: string;
  onClose: () => void;
  /** Rows that reach from edge to edge. */
  flush?: boolean;
  children: ReactNode;
};

/** What lies over a tab: the whole screen of a phone. Its entry in the history is the shell's business. */
export function FullSheet({ title, label, onClose, flush = false, children }: FullSheetProps) {
  const titleId = useId();
  return (
    <Overlay
      label={label}
      labelledBy={label ? undefined : titleId}
      onClose={onClose}
      escapeCloses
      style={{ padding: 0 }}
    >
      <div className="kvt-sheet">
        <div className="kvt-sheet__head">
          <h2 id={titleId}>{title}</h2>
          <Button variant="ghost" onClick={onClose}>
            Close
          </Button>
        </div>
        <div className={classNames('kvt-sheet__body', flush && 'kvt-sheet__body--flush')}>{children}</div>
      </div>
    </Overlay>
  );
}
