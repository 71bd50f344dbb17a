/*
 * Shows a failed read as a strip with a retry button. It keeps no state: error, progress and
 * earlier data come from the `read` object, so the strip goes once that carries no error.
 */
import { Button } from '../controls/Button';
import type { Read } from '../hooks/useRead';
import { injectStyleOnce } from '../style/injectStyleOnce';

const SHEET = `
.bx-trouble {
  display: flex; align-items: center; justify-content: space-between; gap: var(--space-3);
  padding: var(--space-2) var(--space-2) var(--space-2) var(--space-4);
  border: 1px solid color-mix(in srgb, var(--draw) 40%, transparent); border-radius: var(--radius-lg);
  background: var(--draw-soft); color: var(--text-1); font-size: var(--text-sm); line-height: 1.4; text-align: start;
}
.bx-trouble .bx-btn { flex: none; }
`;

type ReadTroubleProps = {
  /**
   * Only these four fields are used, so the strip fits a read of any data type.
   */
  read: Pick<Read<unknown>, 'data' | 'error' | 'isReading' | 'reload'>;
  /** What is missing, when nothing was read before. */
  text?: string;
};

/** One sentence and "Retry" while the newest read of a screen has failed. */
export function ReadTrouble({ read, text = "Couldn't reach Korvanta — check your connection." }: ReadTroubleProps) {
  // Only `undefined` counts as never read; `null` data gets the sentence about a failed refresh.
  // The button is disabled while a read runs, so a second tap can't start another.
  injectStyleOnce('bx-trouble-style', SHEET);
  if (!read.error) return null;
  return (
    <output className="bx-trouble">
      <span>{read.data === undefined ? text : "Couldn't refresh — this is what was here before."}</span>
      <Button size="sm" variant="secondary" disabled={read.isReading} onClick={() => void read.reload()}>
        {read.isReading ? '…' : 'Retry'}
      </Button>
    </output>
  );
}
