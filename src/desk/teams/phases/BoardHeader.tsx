/*
 * Draws the card on top of a first-phase board: the title, badges for open and invalid matches,
 * and the buttons that move the phase on or back. All figures come from the progress object passed
 * in, and the pairing button comes in as children. Taking round 1 back goes through the action
 * handed in by the parent, so its busy state disables the button and its refusal is shown here.
 * Below that, the first match left open gets a button that opens it, and invalid results are
 * listed by name.
 */
import type { ReactNode, Ref } from 'react';
import type { EventState } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { errorTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import type { TournamentSession } from '../../store/deskStore';
import { Refusal } from '../../views/Refusal';
import { StepTitle } from '../../views/stepHead';
import { askWhenSynced, goAloneQuestion, type SyncedAction } from '../../views/useSyncedAction';
import { entryName } from '../official/officialRoster';
import type { FirstPhaseProgress } from './firstPhaseProgress';

type BoardHeaderProps = {
  ref?: Ref<HTMLDivElement>;
  t: EventState;
  store: TournamentSession;
  title: string;
  progress: FirstPhaseProgress;
  /** Shared by all that the header can do: one at a time. */
  action: SyncedAction;
  takeBackQuestion: string;
  onOpenMatch: (matchId: string) => void;
  /** Pairs the next round. */
  children: ReactNode;
};

/** How far the rounds are, the next thing to do, and what keeps it from being done. */
export function BoardHeader(props: BoardHeaderProps) {
  const { t, store, title, progress, action, takeBackQuestion, children } = props;
  // Open and invalid are separate counts: a final match with an invalid result is not unfinished,
  // so "all in" can stand beside "1 invalid".
  const { latest, unfinished, leftOpen, invalid, koStarted } = progress;
  // Just the first of them gets a button; for an empty list this is undefined, and the whole
  // warning row is left out.
  const [left] = leftOpen;
  // Round 1 goes back only while it is the latest round and no knockout exists. At 0 there is
  // nothing to take back, and at 2 another round has already been paired.
  const canTakeBack = latest === 1 && !koStarted;
  const takeBack = () =>
    action.run(
      askWhenSynced(store, () => takeBackQuestion, store.team.undoRoundRobin),
      goAloneQuestion('Take round 1 back'),
    );
  return (
    <Card ref={props.ref} style={{ scrollMarginTop: 'var(--space-3)' }}>
      <div className="bx-stack bx-stack--tight">
        <div className="bx-row" style={{ gap: 'var(--space-2) var(--space-3)' }}>
          <h3 className="bx-card__title">
            <StepTitle>{title}</StepTitle>
          </h3>
          <Badge tone={unfinished.length > 0 ? 'accent' : 'win'}>
            {unfinished.length > 0 ? `${unfinished.length} open` : 'all in'}
          </Badge>
          {invalid.length > 0 && <Badge tone="loss">{invalid.length} invalid</Badge>}
          <div className="bx-row bx-row--end" style={{ flex: '1 1 auto' }}>
            {canTakeBack && (
              <Button variant="ghost" size="sm" disabled={action.isBusy} onClick={takeBack}>
                Take back round 1
              </Button>
            )}
            {children}
          </div>
        </div>
        <Refusal text={action.refusal} />
        {left && (
          <div className="bx-row">
            <span style={warningTextStyle}>
              Still open in {leftOpen.length === 1 ? 'an earlier round' : `earlier rounds (${leftOpen.length})`}:
            </span>
            <Button reads variant="secondary" size="sm" onClick={() => props.onOpenMatch(left.match.id)}>
              Round {left.roundNumber} · {entryName(t, left.match.playerAId)} vs {nameOf(t, left.match.playerBId)}
            </Button>
          </div>
        )}
        {invalid.length > 0 && (
          <p style={errorTextStyle}>
            Invalid results (not a legal team score) — open them and re-enter:{' '}
            {invalid.map((match) => `${entryName(t, match.playerAId)} vs ${nameOf(t, match.playerBId)}`).join(' · ')}
          </p>
        )}
      </div>
    </Card>
  );
}

/**
 * The second side of a match can be null; that, or an empty name, reads as a dash.
 */
const nameOf = (t: EventState, id: string | null) => (id && entryName(t, id)) || '—';
