import { useState } from 'react';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import type { Notice } from './mainNotice';

/** Above what is pressed next: always as high, whatever it says. A press shows all of it. */
export function NoticeLine({ notices }: { notices: readonly (Notice | null)[] }) {
  const [isOpen, setOpen] = useState(false);
  const all = notices.filter((notice) => notice !== null);
  const [first] = all;
  const isBrief = all.length === 1 && first!.isBrief;
  // What went while it was read took its box along: the next one would open by itself, over the pads.
  if (isOpen && !first) setOpen(false);
  const close = () => setOpen(false);
  /** A second tap that lands beside the box closes it unread. */
  const read = () => {
    close();
    for (const { onRead } of all) onRead?.();
  };
  return (
    <>
      <output style={{ flex: 'none', height: 'auto' }}>
        {!first || isBrief ? (
          <span className={`kvt-judge__line ${first ? `kvt-judge__line--${first.tone}` : ''}`}>
            <span>{first?.text}</span>
          </span>
        ) : (
          <button
            type="button"
            className={`kvt-judge__line kvt-judge__line--${first.tone}`}
            onClick={() => setOpen(true)}
          >
            <span>{first.text}</span>
          </button>
        )}
      </output>
      {isOpen && first && (
        <ModalDialog title="Good to know" onClose={close} width={460}>
          <div className="bx-stack">
            {all.map(({ tone, text, more = text }, place) => (
              <div key={place} className={`kvt-tell kvt-tell--${tone}`}>
                {more}
              </div>
            ))}
            <Button type="button" size="lg" block onClick={read}>
              OK
            </Button>
          </div>
        </ModalDialog>
      )}
    </>
  );
}
