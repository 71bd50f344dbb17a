/*
 * Draws a small ghost button and leaves to the caller what a click does and who sees it.
 */
import { Button } from '../kit/controls/Button';

export function TestDeckButton({ onClick, label = '🧪 Test deck' }: { onClick: () => void; label?: string }) {
  return (
    <Button
      type="button"
      variant="ghost"
      size="sm"
      title="Admin only: fill a random, valid deck for testing"
      onClick={onClick}
    >
      {label}
    </Button>
  );
}
