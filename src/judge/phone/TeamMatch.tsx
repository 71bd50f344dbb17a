import { lazy, Suspense, type ComponentType, type ReactNode } from 'react';
import { Button } from '../../kit/Button';
import { Card } from '../../kit/Card';
import type { JudgeMatch } from '../channel/judgeSnapshot';
import type { TeamMatchScorerProps } from './judgePageParts';
import type { Judging, JudgingState } from './judging';

const scorers = import.meta.glob<{ TeamMatchScorer: ComponentType<TeamMatchScorerProps> }>(
  './team/TeamMatchScorer.tsx',
);

/** Loads with the first team match: most events have none. */
const TeamMatchScorer = lazy(async () => {
  const load = Object.values(scorers)[0];
  try {
    return { default: (await load!()).TeamMatchScorer };
  } catch {
    return { default: NotLoaded };
  }
});

function NotLoaded({ onBack }: TeamMatchScorerProps) {
  return (
    <Card title="The team scorer did not load">
      <div className="bx-stack">
        <p>Nothing is lost. Check the connection, and load this page again.</p>
        <Button type="button" size="lg" block onClick={() => location.reload()}>
          Load again
        </Button>
        <Button type="button" variant="ghost" block onClick={onBack}>
          ← Matches
        </Button>
      </div>
    </Card>
  );
}

type TeamMatchProps = {
  judging: Judging;
  state: JudgingState;
  match: JudgeMatch;
  notice: ReactNode;
  onBack: () => void;
};

export function TeamMatch({ judging, state, match, notice, onBack }: TeamMatchProps) {
  const { link, judge, code } = judging;
  return (
    <Suspense fallback={<output>Loading…</output>}>
      <TeamMatchScorer
        match={match}
        judgeId={judge.id}
        code={code}
        scoreIs={state.scoreIs}
        ackedTaps={judging.ackedTaps}
        deniedTap={state.deniedTap}
        onTapV2={link.sendTap}
        onUndoTapV2={link.sendUndoTap}
        onFinal2={judging.sendFinal}
        onClaim={link.sendClaim}
        onTeamNote={link.sendTeamNote}
        onLive={link.sendLive}
        onRelease={link.sendRelease}
        finalPending={() => judging.isFinalPending(match.id)}
        onBack={onBack}
        bubble={null}
        notice={notice}
      />
    </Suspense>
  );
}
