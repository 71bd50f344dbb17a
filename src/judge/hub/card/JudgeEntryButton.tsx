import { Button, type ButtonProps } from '../../../kit/controls/Button';
import { isInApp } from '../../../platform/isInApp';

const LEAVE_QUESTION =
  'Leave this event to judge a match? The event stays on this phone and reopens when you come back.';

type JudgeEntryButtonProps = {
  variant?: ButtonProps['variant'];
  block?: boolean;
  /** An event is open here: judging must not close it. */
  keepConsole?: boolean;
};

/** Leads an organizer to the judge's screen. */
export function JudgeEntryButton({ variant = 'secondary', block = false, keepConsole = false }: JudgeEntryButtonProps) {
  function judge() {
    if (keepConsole && !isInApp) window.open('/?judge=', '_blank');
    else if (!keepConsole || window.confirm(LEAVE_QUESTION)) location.assign('/?judge=');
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
