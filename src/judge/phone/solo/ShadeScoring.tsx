/*
 * Offers to move scoring of the open match from the in-app pad to the phone's notification. A
 * press sends the match, the judge's credentials and the current score to the platform layer,
 * whose yes or no decides what shows next. While it runs, a card with a stop button replaces the
 * pad; otherwise the pad stays, with an amber note after a refusal.
 */
import { useEffect, useState, type ReactNode } from 'react';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { startShadeScoring, stopShadeScoring } from '../../../platform/shadeScoring';
import { judgeChannelName } from '../../channel/judgeLink';
import { lanHttpBase } from '../../channel/judgePaths';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { Judging, JudgingState } from '../judging';
import type { SoloPad } from './soloPad';

export type ShadeScoringProps = {
  judging: Judging;
  state: JudgingState;
  match: JudgeMatch;
  pad: SoloPad;
  /** The pad itself, which makes room while the notification scores. */
  children: ReactNode;
};

/** Scoring from the phone's notifications, while its camera films the match: in the app, where the desk is an older one. */
export function ShadeScoring({ judging, state, match, pad, children }: ShadeScoringProps) {
  const { code, judge } = judging;
  const { list } = state;
  const [isRunning, setRunning] = useState(false);
  const [isRefused, setRefused] = useState(false);
  // The cleanup is the one place that stops the platform side: React runs it when isRunning turns
  // false and also when the component unmounts. Leaving the match therefore ends notification
  // scoring just as the stop button does, which only sets the state.
  useEffect(() => (isRunning ? stopShadeScoring : undefined), [isRunning]);

  async function start() {
    setRefused(false);
    // The list must have arrived before this can be pressed. A missing one would throw here.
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
    setRefused(!started);
  }

  // The children are not rendered while scoring runs, so state held inside them is lost. The score
  // survives because the parent holds it.
  if (!isRunning) {
    return (
      <>
        {children}
        <Button type="button" variant="ghost" size="sm" onClick={() => void start()}>
          📲 Score from the notification shade
        </Button>
        {isRefused && (
          <output className="kvt-tell kvt-tell--amber">
            Allow notifications for Korvanta to score from the shade — using in-app scoring for now.
          </output>
        )}
      </>
    );
  }
  return (
    <Card title="📲 Scoring from your notification">
      <div className="bx-stack">
        <p>
          Pull down your notification shade to tap finishes and confirm — while you record the battle on your own camera
          app. Every tap reaches the organizer live. Confirm unlocks at {match.firstTo}.
        </p>
        <Button type="button" variant="secondary" size="lg" block onClick={() => setRunning(false)}>
          Stop notification scoring
        </Button>
      </div>
    </Card>
  );
}
