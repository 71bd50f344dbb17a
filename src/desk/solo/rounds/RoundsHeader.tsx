/*
 * Shows the progress of the rounds in a bar and offers the next step: shuffle, pair or proceed to
 * the knockout. What is offered and whether it is enabled comes from `RoundsState`; the presses go
 * back to the parent through callbacks. While a round is taken back, a notice below the bar says
 * who is expected to pair it again.
 */
import type { PairTexts } from '../../../engine/roster/pairTexts';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { hintTextStyle, noticeBoxStyle } from '../../../kit/style/styleTokens';
import type { PendingStepBack } from '../../store/log/eventFacts';
import { STEP_HEAD } from '../../views/stepHead';
import type { RoundsState } from './roundsState';

/**
 * The scroll margin leaves room for the warning strip above when the bar is scrolled into view.
 * The `:has` rule adds vertical padding only while the knockout button with its hint is there,
 * because that block is taller than a single button.
 */
const SHEET = `
.bx-rbar {
  display: flex; flex-wrap: wrap; align-items: center; gap: var(--space-2) var(--space-3);
  min-height: 56px; padding: 7px 7px 7px var(--pad-card);
  scroll-margin-top: calc(var(--warning-height) + var(--space-3));
}
.bx-rbar__state { display: flex; flex: 1 1 140px; flex-wrap: wrap; align-items: center; gap: 3px var(--space-3); }
/* On a phone the way on stands below, so that the words keep their lines. */
@media (max-width: 719px) { .bx-rbar__state { flex-basis: 200px; } }
.bx-rbar__left { color: var(--text-2); font-size: var(--text-sm); line-height: 1.3; }
.bx-rbar__open {
  padding: 0; border: 0; background: none; color: var(--draw); cursor: pointer;
  font-size: var(--text-sm); font-weight: var(--weight-semibold); line-height: 1.3; text-align: left; text-decoration: underline; overflow-wrap: anywhere;
}
.bx-rbar:has(.bx-rbar__proceed) { padding-block: var(--space-3); }
.bx-rbar__proceed { display: flex; flex-direction: column; align-items: center; gap: 2px; }
`;

type RoundsHeaderProps = {
  state: RoundsState;
  texts: PairTexts;
  /**
   * Null while no round is taken back, and then there is no notice.
   */
  pendingStepBack: PendingStepBack | null;
  isPairing: boolean;
  onPair: () => void;
  onShuffle: () => void;
  onOpenMatch: (matchId: string) => void;
  onProceedKnockout: () => void;
};

/** How far the rounds are, and the one thing to do next. */
export function RoundsHeader(props: RoundsHeaderProps) {
  injectStyleOnce('bx-rbar-style', SHEET);
  const { state, texts, pendingStepBack, isPairing, onPair, onShuffle, onOpenMatch, onProceedKnockout } = props;
  // `current` is the round being played, while `leftOpen` is a single match with its own round
  // number, so it can point to an earlier round.
  const { current, rounds, leftOpen, isRoundRobin, activeCount } = state;
  // Undefined without a current round, where the bar shows the number of players instead. With one
  // of two matches final it reads "1 of 2 matches left this round".
  const openCount = current?.matches.filter((match) => match.status !== 'final').length;
  // With one round paired the label is "Pair Round 2"; before there is a current round the state
  // supplies the wording, as Swiss and round robin start differently.
  const pairLabel = current ? `Pair Round ${rounds.length + 1}` : state.startLabel;
  const pairingLabel = current ? 'Pairing…' : 'Syncing all desks…';

  // Shuffle is there only before a current round exists and not for a round robin, and needs two
  // active players. The pair button goes once all rounds are paired. Proceeding needs all rounds
  // paired and complete and a knockout to follow; it steps back to a secondary button when the
  // state is over, and its hint goes once the knockout has started.
  return (
    <>
      <Card {...STEP_HEAD} padded={false} className="bx-rbar">
        <div className="bx-rbar__state">
          <h3 className="bx-card__title">
            {rounds.length} / {state.total} {isRoundRobin ? 'round-robin' : 'Swiss'} rounds
          </h3>
          {state.isAllPaired && !state.isRoundOver && <Badge tone="accent">Final round in progress</Badge>}
          {state.isAllPaired && state.isComplete && <Badge tone="win">{state.phase} complete</Badge>}
          <span className="bx-rbar__left">
            {current
              ? `${openCount} of ${current.matches.length} matches left this round`
              : `${activeCount} players ready`}
          </span>
          {leftOpen && (
            <button type="button" className="bx-rbar__open" onClick={() => onOpenMatch(leftOpen.match.id)}>
              Still open: Round {leftOpen.roundNumber}, {texts.pair(leftOpen.match)}
            </button>
          )}
        </div>
        {!current && !isRoundRobin && (
          <Button type="button" variant="secondary" disabled={activeCount < 2} onClick={onShuffle}>
            Shuffle
          </Button>
        )}
        {!state.isAllPaired && (
          <Button type="button" disabled={isPairing || !state.canPair} onClick={onPair}>
            {isPairing ? pairingLabel : pairLabel}
          </Button>
        )}
        {state.isAllPaired && state.isComplete && state.leadsToKnockout && (
          <div className="bx-rbar__proceed">
            <Button type="button" variant={state.isOver ? 'secondary' : 'primary'} onClick={onProceedKnockout}>
              Proceed to knockout →
            </Button>
            {!state.isKnockoutStarted && (
              <span style={hintTextStyle}>Announces the top {state.event.config.topCut} on the live feed</span>
            )}
          </div>
        )}
      </Card>
      {pendingStepBack && <output style={noticeBoxStyle}>{pendingText(pendingStepBack)}</output>}
    </>
  );
}

/**
 * The laptop that took the round back is told how to fix and pair; the others are told to leave
 * the pairing to that laptop.
 */
function pendingText({ roundNumber: n, byMe }: PendingStepBack): string {
  return byMe
    ? `Round ${n} was taken back to fix scores. Search for the wrong result, fix it with ✎ Correct score, then press Pair Round ${n}. If that result was entered on another laptop, a 'Review' note appears after the fix — that's expected.`
    : `Round ${n} was taken back on another laptop to fix scores. That laptop pairs Round ${n} again.`;
}
