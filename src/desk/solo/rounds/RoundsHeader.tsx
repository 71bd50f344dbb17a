import { Badge } from '../../../kit/Badge';
import { Button } from '../../../kit/Button';
import { Card } from '../../../kit/Card';
import { hintTextStyle, noticeBoxStyle } from '../../../kit/styleTokens';
import type { PendingStepBack } from '../../store/log/eventFacts';
import type { RoundsState } from './roundsState';

type RoundsHeaderProps = {
  state: RoundsState;
  pendingStepBack: PendingStepBack | null;
  isPairing: boolean;
  onPair: () => void;
  onShuffle: () => void;
  onProceedKnockout: () => void;
};

/** How far the rounds are, and the one thing to do next. */
export function RoundsHeader(props: RoundsHeaderProps) {
  const { state, pendingStepBack, isPairing, onPair, onShuffle, onProceedKnockout } = props;
  const { current, rounds, isRoundRobin, activeCount } = state;
  const openCount = current?.matches.filter((match) => match.status !== 'final').length;
  const pairLabel = current
    ? `Pair Round ${rounds.length + 1}`
    : `Start ${isRoundRobin ? 'round robin' : 'Swiss match'}`;
  const pairingLabel = current ? 'Pairing…' : 'Syncing all desks…';

  return (
    <Card
      title={`${rounds.length} / ${state.total} ${isRoundRobin ? 'round-robin' : 'Swiss'} rounds`}
      action={
        <>
          {!current && !isRoundRobin && (
            <Button type="button" variant="secondary" size="sm" disabled={activeCount < 2} onClick={onShuffle}>
              Shuffle
            </Button>
          )}
          {state.isAllPaired && !state.isComplete && <Badge tone="accent">Final round in progress</Badge>}
          {state.isAllPaired && state.isComplete && <Badge tone="win">{state.phase} complete</Badge>}
        </>
      }
    >
      <div style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 'var(--space-3)' }}>
        <span style={{ flex: '1 1 200px', fontSize: 'var(--text-md)' }}>
          {current
            ? `${openCount} of ${current.matches.length} matches left this round`
            : `${activeCount} players ready`}
        </span>
        {!state.isAllPaired && (
          <Button type="button" size="lg" disabled={isPairing || !state.canPair} onClick={onPair}>
            {isPairing ? pairingLabel : pairLabel}
          </Button>
        )}
        {state.isAllPaired && state.isComplete && state.leadsToKnockout && (
          <div className="bx-stack" style={{ alignItems: 'center', gap: 'var(--space-1)' }}>
            <Button type="button" size="lg" onClick={onProceedKnockout}>
              Proceed to knockout →
            </Button>
            <div style={hintTextStyle}>Announces the top {state.event.config.topCut} on the live feed</div>
          </div>
        )}
      </div>
      {pendingStepBack && (
        <output style={{ ...noticeBoxStyle, display: 'block', marginTop: 'var(--space-3)' }}>
          {pendingText(pendingStepBack)}
        </output>
      )}
    </Card>
  );
}

function pendingText({ roundNumber: n, byMe }: PendingStepBack): string {
  return byMe
    ? `Round ${n} was taken back to fix scores. Search for the wrong result, fix it with ✎ Correct score, then press Pair Round ${n}. If that result was entered on another laptop, a 'Review' note appears after the fix — that's expected.`
    : `Round ${n} was taken back on another laptop to fix scores. That laptop pairs Round ${n} again.`;
}
