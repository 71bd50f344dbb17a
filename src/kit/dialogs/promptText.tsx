import { createRoot } from 'react-dom/client';
import { isInApp } from '../../platform/isInApp';
import { PromptDialog } from './PromptDialog';

/** Asks for a text, with the browser's prompt or inside the app with ours. Null: no answer. */
export function promptText(
  message: string,
  defaultValue: string,
  onDone: (answer: string | null) => void,
  { readOnly = false }: { readOnly?: boolean } = {},
): void {
  if (!isInApp) {
    onDone(window.prompt(message, defaultValue));
    return;
  }
  const container = document.body.appendChild(document.createElement('div'));
  const root = createRoot(container);
  let answered = false;
  const answer = (text: string | null) => {
    if (answered) return;
    answered = true;
    // React must not take down a dialog whose own event it is still handling.
    setTimeout(() => {
      root.unmount();
      container.remove();
    });
    onDone(text);
  };
  root.render(<PromptDialog message={message} defaultValue={defaultValue} readOnly={readOnly} onDone={answer} />);
}
