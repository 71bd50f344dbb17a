/*
 * Frames a captain's private choice in an overlay: the team's logo and title, whatever content the
 * caller passes in, then a Done and a Cancel button. It keeps no state. The caller decides through
 * isComplete when Done can be pressed, and gets each way out as a callback of its own.
 */
import type { ReactNode } from 'react';
import { Button } from '../../../kit/controls/Button';
import { Overlay } from '../../../kit/dialogs/Overlay';
import { isInApp } from '../../../platform/isInApp';
import { JudgeFooter, JudgeHeader } from '../frame/JudgeFrame';
import { TeamLogo } from '../list/TeamLogo';

type CaptainScreenProps = {
  title: string;
  team: string;
  logo?: string;
  /** What "Done" hides. */
  secret: string;
  isComplete: boolean;
  onDone: () => void;
  onCancel: () => void;
  /**
   * Also what the overlay's own close calls. It is kept apart from onCancel so that a caller can
   * hold on to a half-made choice here and drop it on Cancel.
   */
  onBack: () => void;
  children: ReactNode;
};

/** The whole screen, for one captain's eyes. */
export function CaptainScreen(props: CaptainScreenProps) {
  const { title, team, logo, secret, isComplete, onDone, onCancel, onBack, children } = props;
  return (
    <Overlay
      label={title}
      onClose={onBack}
      style={{
        display: 'block',
        overflowY: 'auto',
        padding: isInApp ? 'max(env(safe-area-inset-top), 22px) 0 env(safe-area-inset-bottom)' : 0,
        background: 'var(--bg-app)',
      }}
    >
      <div className="kvt-judge">
        <JudgeHeader />
        <h2 className="kvt-captain__title">
          <TeamLogo name={team} logo={logo} size={40} />
          <span>{title}</span>
        </h2>
        {children}
        <div className="kvt-captain__end">
          <Button type="button" size="lg" block className="kvt-main" disabled={!isComplete} onClick={onDone}>
            ✓ Done — hide the {secret}
          </Button>
          <Button type="button" variant="ghost" block onClick={onCancel}>
            Cancel
          </Button>
        </div>
        <JudgeFooter />
      </div>
    </Overlay>
  );
}
