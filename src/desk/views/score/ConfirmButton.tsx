import { useState } from 'react';
import { Button } from '../../../kit/controls/Button';
import { formatPoints } from '../../../shared/texts';

type ConfirmButtonProps = {
  label: string;
  /** Points that will reach no statistics: they take a second press. */
  withoutFinish: number;
  /** Differs with every change of the score: the second press confirms only what the first was made on. */
  scoreKey: string;
  disabled: boolean;
  /** False when the organizer thought better of it. */
  onConfirm: () => void;
};

export function ConfirmButton({ label, withoutFinish, scoreKey, disabled, onConfirm }: ConfirmButtonProps) {
  const [warnedOf, setWarnedOf] = useState<string | null>(null);
  const needsWarning = withoutFinish > 0 && warnedOf !== scoreKey;
  return (
    <Button
      type="button"
      className="bx-score__confirm"
      block
      disabled={disabled}
      onClick={() => (needsWarning ? setWarnedOf(scoreKey) : onConfirm())}
    >
      {withoutFinish > 0 && !needsWarning
        ? `⚠ Confirm anyway — ${formatPoints(withoutFinish)} won't reach stats`
        : label}
    </Button>
  );
}
