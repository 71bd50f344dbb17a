import { Button, type ButtonProps } from '../../../kit/controls/Button';
import { isInApp } from '../../../platform/isInApp';
import { openPage } from '../../../platform/reloadPage';

const LEAVE_QUESTION =
  'Leave this event to judge a match? The event stays on this phone and reopens when you come back.';

type JudgeEntryButtonProps = {
  variant?: ButtonProps['variant'];
  block?: boolean;
  /** Opens the judge's screens in place of the console. Absent while an event is open here, which must not close. */
  onJudge?: () => void;
};

/** Leads an organizer to the judge's screen. */
export function JudgeEntryButton({ variant = 'secondary', block = false, onJudge }: JudgeEntryButtonProps) {
  function judge() {
    if (onJudge) onJudge();
    else if (!isInApp) window.open('/?judge=', '_blank');
    else if (window.confirm(LEAVE_QUESTION)) openPage('/?judge=');
  }
  return (
    <Button
      type="button"
      size="sm"
      variant={variant}
      block={block}
      className="kvt-judge-entry"
      title="Score matches for an organizer"
      onClick={judge}
    >
      🎬 Judge a match
    </Button>
  );
}
