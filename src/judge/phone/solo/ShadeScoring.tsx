import { useEffect, useState } from 'react';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { startShadeScoring, stopShadeScoring } from '../../../platform/shadeScoring';
import { judgeChannelName } from '../../channel/judgeLink';
import { lanHttpBase } from '../../channel/judgePaths';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { Judging, JudgingState } from '../judging';
import type { SoloPad } from './soloPad';

/** Scoring from the phone's notifications, while its camera films the match. */
export function useShadeScoring({ code, judge }: Judging, { list }: JudgingState, match: JudgeMatch, pad: SoloPad) {
  const [isRunning, setRunning] = useState(false);
  const [note, setNote] = useState<string | null>(null);
  useEffect(() => (isRunning ? stopShadeScoring : undefined), [isRunning]);

  async function start() {
    setNote(null);
    const { spin, over, burst, xtreme } = list!.finishPoints;
    const started = await startShadeScoring(
      {
        topic: judgeChannelName(code),
        judgeId: judge.id,
        judgeName: judge.name,
        tok: judge.token,
        matchId: match.id,
        aName: match.aName,
        bName: match.bName,
        eventName: list!.tournamentName,
        firstTo: match.firstTo,
        aScore: pad.sides.a.points,
        bScore: pad.sides.b.points,
        pSpin: spin,
        pOver: over,
        pBurst: burst,
        pXtreme: xtreme,
      },
      lanHttpBase(),
    );
    setRunning(started);
    if (!started) setNote('Allow notifications for Korvanta to score from the shade — using in-app scoring for now.');
  }

  return { isRunning, note, start: () => void start(), stop: () => setRunning(false) };
}

export function ShadeScoringCard({ firstTo, onStop }: { firstTo: number; onStop: () => void }) {
  return (
    <Card title="📲 Scoring from your notification">
      <div className="bx-stack">
        <p>
          Pull down your notification shade to tap finishes and confirm — while you record the battle on your own camera
          app. Every tap reaches the organizer live. Confirm unlocks at {firstTo}.
        </p>
        <Button type="button" variant="secondary" size="lg" block onClick={onStop}>
          Stop notification scoring
        </Button>
      </div>
    </Card>
  );
}
