/*
 * Asks for a line of text and hands the answer to onDone. Typing stays in local state until the
 * form is submitted by Enter or a button; Cancel, Escape, Back and a press outside answer null.
 * The dialog neither closes itself nor counts its answers, so the caller has to take it down and
 * ignore a second one.
 */
import { useEffect, useRef, useState, type CSSProperties } from 'react';
import { Button } from '../controls/Button';
import { textInputStyle } from '../style/styleTokens';
import { Overlay } from './Overlay';

const formStyle: CSSProperties = {
  width: 'min(420px, 100%)',
  // Near the top, where the phone's keyboard leaves it in sight.
  marginTop: 'calc(max(env(safe-area-inset-top), 22px) + 10vh)',
  padding: 'var(--space-4)',
  border: '1px solid var(--line-strong)',
  borderRadius: 'var(--radius-lg)',
  background: 'var(--surface-card)',
  boxShadow: 'var(--shadow-lg)',
};

const fieldStyle: CSSProperties = {
  ...textInputStyle,
  margin: 'var(--space-3) 0 var(--space-4)',
  background: 'var(--ink-800)',
};

type PromptDialogProps = {
  /** Its first line is the dialog's name. */
  message: string;
  /**
   * Only the start value: a later change of this prop does not reach the text.
   */
  defaultValue: string;
  /** Shows a text for copying. */
  readOnly: boolean;
  /** Null means no answer. It may be called more than once. */
  onDone: (answer: string | null) => void;
};

/** The app's text prompt: a web view has none of its own. */
export function PromptDialog({ message, defaultValue, readOnly, onDone }: PromptDialogProps) {
  const [text, setText] = useState(defaultValue);
  const field = useRef<HTMLInputElement>(null);

  // Overlay is a child, so its effects have run by now: it has noted where the focus was and taken
  // it to the dialog, from where it moves on to the field.
  useEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, []);

  // Layer 300 lies above Overlay's default of 80, so a prompt can open over another dialog.
  return (
    <Overlay
      label={message.split('\n')[0]}
      layer={300}
      escapeCloses
      style={{ alignItems: 'flex-start', padding: '0 var(--space-4)' }}
      onClose={() => onDone(null)}
    >
      <form
        style={formStyle}
        onSubmit={(event) => {
          // Otherwise the browser would send the form and load the page anew.
          event.preventDefault();
          // An emptied field answers with an empty string, which is not the same as null.
          onDone(readOnly ? null : text);
        }}
      >
        <div style={{ overflowWrap: 'anywhere', whiteSpace: 'pre-wrap' }}>{message}</div>
        <input
          ref={field}
          aria-label={message.split('\n')[0]}
          value={text}
          readOnly={readOnly}
          onChange={(event) => setText(event.target.value)}
          onFocus={(event) => event.target.select()}
          style={fieldStyle}
        />
        {readOnly ? (
          <Button type="submit" block style={{ minHeight: 44 }}>
            Done
          </Button>
        ) : (
          <div style={{ display: 'flex', gap: 'var(--space-2)' }}>
            <Button type="button" variant="ghost" style={{ flex: '1 1 0', minHeight: 44 }} onClick={() => onDone(null)}>
              Cancel
            </Button>
            <Button type="submit" style={{ flex: '1 1 0', minHeight: 44 }}>
              OK
            </Button>
          </div>
        )}
      </form>
    </Overlay>
  );
}
