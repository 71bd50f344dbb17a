/*
 * Puts the desk's shared score panel around one knockout match. A result is editable only while no
 * lock holds it and the session has not been deleted in the cloud.
 */
import { resultLockOf } from '../../../engine/bracket/resultLock';
import type { Match } from '../../../engine/model/event';
import type { TournamentSession } from '../../store/deskStore';
import { DeskScorePanel } from '../../views/score/DeskScorePanel';
import { useSyncedAction } from '../../views/useSyncedAction';

type KnockoutScorePanelProps = { session: TournamentSession; match: Match; onClose: (isSaved: boolean) => void };

/** Scores a knockout match at the desk; it stays open until its result is saved. */
export function KnockoutScorePanel({ session, match, onClose }: KnockoutScorePanelProps) {
  const correcting = useSyncedAction();
  // Null means unlocked. Of the locks, only 'crowned' is given a hint here; another one closes the
  // editing with no text from this component.
  const lock = resultLockOf(session.tournament, match, session.settledChampionId);
  return (
    <DeskScorePanel
      session={session}
      match={match}
      editable={lock === null && !session.deletedInCloud}
      lockedHint={lock === 'crowned' ? 'Locked — the champion is crowned.' : undefined}
      raceAdjustable
      correcting={correcting}
      onClose={onClose}
    />
  );
}
