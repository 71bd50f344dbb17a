import { resultLockOf, type ResultLock } from '../../../engine/bracket/resultLock';
import type { Match } from '../../../engine/model/event';
import type { TournamentSession } from '../../store/deskStore';
import { DELETED_HINT } from '../../views/score/DeskScorePanel.texts';
import { DeskScorePanel } from '../../views/score/DeskScorePanel';
import { useSyncedAction } from '../../views/useSyncedAction';

const LOCK_HINTS: Record<ResultLock | 'deleted', string | undefined> = {
  'played-on': undefined,
  crowned: 'Locked — the champion is crowned.',
  deleted: DELETED_HINT,
};

type KnockoutScorePanelProps = { session: TournamentSession; match: Match; onClose: (isSaved: boolean) => void };

/** Scores a knockout match at the desk; it stays open until its result is saved. */
export function KnockoutScorePanel({ session, match, onClose }: KnockoutScorePanelProps) {
  const event = session.tournament;
  const correcting = useSyncedAction();
  const lock = session.deletedInCloud ? 'deleted' : resultLockOf(event, match, session.settledChampionId);
  return (
    <DeskScorePanel
      match={match}
      tournament={event}
      desk={session}
      editable={lock === null}
      lockedHint={LOCK_HINTS[lock ?? 'played-on']}
      raceAdjustable
      onChange={(a, b, finishes) => void session.enterResult(match.id, a, b, false, finishes.a, finishes.b)}
      onDelta={(tap) => session.deskDelta(match.id, tap)}
      onSave={(a, b, finishes) => session.enterResult(match.id, a, b, true, finishes.a, finishes.b)}
      correcting={correcting}
      onClose={onClose}
    />
  );
}
