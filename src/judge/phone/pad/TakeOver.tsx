import { useEffect, useState, type ReactNode } from 'react';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { Notice } from '../frame/mainNotice';
import { NoticeLine } from '../frame/NoticeLine';
import type { Judging, JudgingState } from '../judging';

const GRACE_MS = 4000;

/** Who else holds the match. After a take-over the desk has a moment to say so too. */
export function useLockHolder(judging: Judging, state: JudgingState, match: JudgeMatch) {
  const [isTaking, setTaking] = useState(false);
  useEffect(() => {
    if (!isTaking) return;
    const timer = setTimeout(() => setTaking(false), GRACE_MS);
    return () => clearTimeout(timer);
  }, [isTaking]);
  const isHeld = state.speaksTaps && match.judgedById && match.judgedById !== judging.judge.id;
  return {
    holder: isHeld && !isTaking ? match.judgedBy || 'Another judge' : null,
    takeOver() {
      judging.link.sendClaim(match.id);
      setTaking(true);
    },
  };
}

/** While two phones are on one match. */
export function sharedMatchNotice({ judge }: Judging, { judgedBy, judgedById }: JudgeMatch): Notice | null {
  if (!judgedBy || judgedById === judge.id) return null;
  return { tone: 'amber', text: `${judgedBy} is also on this match — coordinate before confirming.` };
}

type ReleasePairProps = { judging: Judging; matchId: string; onBack: () => void; isHidden?: boolean };

/** For a match that was opened by mistake. Hidden, it keeps its room: on a shorter page the buttons above would move. */
export function ReleasePair({ judging, matchId, onBack, isHidden }: ReleasePairProps) {
  const release = () => {
    judging.link.sendRelease(matchId);
    onBack();
  };
  return (
    <Button
      type="button"
      variant="ghost"
      size="sm"
      style={{ visibility: isHidden ? 'hidden' : undefined }}
      onClick={release}
    >
      ✕ Release pair — not judging this match
    </Button>
  );
}

type TakeOverCardProps = {
  holder: string;
  notice: Notice | null;
  onTakeOver: () => void;
  onBack: () => void;
  children: ReactNode;
};

/** Its children say what the other judge loses. */
export function TakeOverCard({ holder, notice, onTakeOver, onBack, children }: TakeOverCardProps) {
  return (
    <>
      <NoticeLine notices={[notice]} />
      <Card title={`🔒 ${holder} is scoring this match`}>
        <div className="bx-stack">
          <p>{children}</p>
          <Button type="button" size="lg" block className="kvt-main" onClick={onTakeOver}>
            🤝 Take over this match
          </Button>
          <Button type="button" variant="ghost" block onClick={onBack}>
            ← Matches
          </Button>
        </div>
      </Card>
    </>
  );
}
