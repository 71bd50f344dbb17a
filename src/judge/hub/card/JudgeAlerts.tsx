import { createPortal } from 'react-dom';
import { Button } from '../../../kit/controls/Button';
import type { JudgesView } from '../panel/startJudgesPanel';
import { FLOATING, ORPHAN_BUTTON, STALE_CONSOLE } from './judgesCardTexts';

type JudgeAlertsProps = {
  view: JudgesView;
  /** The card says everything but that an old console is open. */
  isCardOpen: boolean;
  onTakeOver: () => void;
};

/** What must reach the organizer on any tab, one at a time. */
export function JudgeAlerts({ view, isCardOpen, onTakeOver }: JudgeAlertsProps) {
  const { orphan, fresh } = view;
  const isStale = view.otherConsole === 'stale';
  const text = fresh.oldPage
    ? FLOATING.oldPage(fresh.oldPage)
    : fresh.lineup
      ? `⚠️ ${fresh.lineup.text}`
      : fresh.noKey && view.isServed
        ? FLOATING.noKey(fresh.noKey.name)
        : null;
  // The judges' tab around them is hidden while another one shows.
  return createPortal(
    <>
      {isStale && (
        <div role="alert" className="kvt-judges-float kvt-judges-float--left">
          {STALE_CONSOLE}
        </div>
      )}
      {!isCardOpen && orphan && (
        <div role="alert" className="kvt-judges-float">
          {FLOATING.orphan(orphan.name)}
          <Button variant="secondary" size="sm" onClick={onTakeOver}>
            {ORPHAN_BUTTON}
          </Button>
        </div>
      )}
      {!isCardOpen && !orphan && !isStale && text && (
        <div role="alert" className="kvt-judges-float">
          {text}
        </div>
      )}
    </>,
    document.body,
  );
}
