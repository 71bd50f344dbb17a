/*
 * Decides whether another judge holds the match and draws the card that offers to take it over.
 * Pressing the card's button is meant to reach takeOver, which sends the claim and hides the
 * holder for a while, so the pad can show before the match names the new judge.
 */
import { useEffect, useState } from 'react';
import { Button } from '../../../kit/Button';
import { Card } from '../../../kit/Card';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { Judging, JudgingState } from '../judging';

const GRACE_MS = 4000;

/** Who else holds the match. After a take-over the desk has a moment to say so too. */
export function useLockHolder(judging: Judging, state: JudgingState, match: JudgeMatch) {
  const [isTaking, setTaking] = useState(false);
  // If the match still names someone else when the 4000 ms are over, the holder appears again.
  useEffect(() => {
    if (!isTaking) return;
    const timer = setTimeout(() => setTaking(false), GRACE_MS);
    return () => clearTimeout(timer);
  }, [isTaking]);
  // Without single taps no lock applies, and neither does one without a judge id.
  const isHeld = state.speaksTaps && match.judgedById && match.judgedById !== judging.judge.id;
  return {
    holder: isHeld && !isTaking ? match.judgedBy || 'Another judge' : null,
    takeOver() {
      judging.link.sendClaim(match.id);
      setTaking(true);
    },
  };
}

type TakeOverCardProps = { holder: string; onTakeOver: () => void; onBack: () => void };

export function TakeOverCard({ holder, onTakeOver, onBack }: TakeOverCardProps) {
  return (
    <Card title={`🔒 ${holder} is scoring this match`}>
      <div className="bx-stack">
        <p>
          Their phone holds the pads. Take over only if they're handing the match to you at the table — taking over
          locks <em>their</em> pads.
        </p>
        <Button type="button" size="lg" block onClick={onTakeOver}>
          🤝 Take over this match
        </Button>
        <Button type="button" variant="ghost" block onClick={onBack}>
          ← Matches
        </Button>
      </div>
    </Card>
  );
}
