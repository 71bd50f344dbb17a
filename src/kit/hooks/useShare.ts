import { promptText } from '../dialogs/promptText';
import { useCopied } from './useCopied';

/** Hands on a page: through the phone's share sheet, else by copying its link, else by showing it under `prompt`. */
export function useShare() {
  const { isCopied, copy } = useCopied();

  async function share(page: ShareData & { url: string }, prompt: string) {
    if (typeof navigator.share === 'function') {
      try {
        return await navigator.share(page);
      } catch (error) {
        if (error instanceof DOMException && error.name === 'AbortError') return;
      }
    }
    if (!(await copy(page.url))) promptText(prompt, page.url, () => {}, { readOnly: true });
  }

  return { isCopied, share };
}
