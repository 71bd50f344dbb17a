/*
 * Lays out a running first phase, with the parts that differ between formats passed in as nodes
 * and texts. Progress decides what is offered: crowning from the standings when no knockout
 * follows, the way to the knockout when one does, and settings until either a knockout or a
 * champion exists. The view holds the shown round, the search and the opened match, so the header,
 * the picker and the matches passed in as children can work on the same state. A match opened from
 * the header ends up in the same dialog as one opened through the view elsewhere.
 */
import { useRef, useState, type ReactNode } from 'react';
import type { TeamEvent } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import type { TournamentSession } from '../../store/deskStore';
import { useInViewWhenOpen } from '../../views/useInViewWhenOpen';
import type { SyncedAction } from '../../views/useSyncedAction';
import { CrownFromStandings } from '../standings/CrownFromStandings';
import { BoardHeader } from './BoardHeader';
import type { FirstPhaseProgress } from './firstPhaseProgress';
import { OpenedMatch } from './OpenedMatch';
import { RoundPicker } from './RoundPicker';
import type { BoardView } from './useBoardView';

type PhaseBoardProps = {
  t: TeamEvent;
  store: TournamentSession;
  progress: FirstPhaseProgress;
  view: BoardView;
  action: SyncedAction;
  title: string;
  takeBackQuestion: string;
  /** Pairs the next round. */
  pairing: ReactNode;
  /** Said once every result is in and a knockout follows. */
  done: { title: string; text: string };
  /**
   * Called by the button that appears only while every result is in and the knockout has not
   * started.
   */
  onGoKnockout: () => void;
  /** What can still be set, and the button that shows it. */
  settings: { label: string; form: ReactNode };
  /** The matches and the tables. */
  children: ReactNode;
};

/** What a round robin and a Swiss have in common while they are played. */
export function PhaseBoard(props: PhaseBoardProps) {
  const { t, store, progress, view, action, done, settings } = props;
  const [isChanging, setChanging] = useState(false);
  // Its result is the ref of the wrapper around the settings form, which exists only while
  // isChanging is true.
  const form = useInViewWhenOpen(isChanging);
  // Used twice: it marks the header card, and OpenedMatch scrolls to it after the last result of a
  // round, because the button for the next round sits there.
  const header = useRef<HTMLDivElement>(null);
  const { isComplete, koStarted } = progress;
  // Only an explicit false means no knockout; an event without phases is treated as having one.
  const noKnockout = t.phases?.ko === false;
  // A crowned event keeps the crown card even if the phase is no longer complete, while its
  // settings are hidden.
  const isCrowned = store.championId !== null;
  // The dialog at the end is keyed by match id. OpenedMatch remembers on mount whether the round
  // was already over, so switching to another match must remount it, or the remembered answer
  // would belong to the previous match.
  return (
    <div className="bx-stack">
      <BoardHeader
        ref={header}
        {...{ t, store, progress, action }}
        title={props.title}
        takeBackQuestion={props.takeBackQuestion}
        onOpenMatch={view.openMatch}
      >
        {props.pairing}
      </BoardHeader>
      {noKnockout && (isComplete || isCrowned) && <CrownFromStandings t={t} store={store} regNo={view.regNo} />}
      {!noKnockout && isComplete && !koStarted && (
        <div className="bx-phase__done">
          <div>
            <b>{done.title}</b>
            <p className="bx-hint">{done.text}</p>
          </div>
          <div className="bx-row">
            {store.cloudEnabled && (
              <Button variant="secondary" onClick={store.team.groupsDone}>
                Show qualifiers on the feed
              </Button>
            )}
            <Button reads onClick={props.onGoKnockout}>
              Go to Knockout →
            </Button>
          </div>
        </div>
      )}
      <RoundPicker view={view} rounds={progress.rounds} />
      {props.children}
      {!koStarted && !isCrowned && (
        <div className="bx-stack" style={{ alignItems: 'flex-start' }}>
          <Button variant="secondary" size="sm" aria-expanded={isChanging} onClick={() => setChanging(!isChanging)}>
            {settings.label}
          </Button>
          {isChanging && (
            <div ref={form} style={{ width: '100%' }}>
              {settings.form}
            </div>
          )}
        </div>
      )}
      {view.openMatchId && (
        <OpenedMatch
          key={view.openMatchId}
          t={t}
          store={store}
          matchId={view.openMatchId}
          locked={null}
          isRoundOver={progress.open === 0}
          wayOn={header}
          onClose={() => view.openMatch(null)}
        />
      )}
    </div>
  );
}
