import { useState, useSyncExternalStore } from 'react';
import { decidingMatch } from '../../../engine/bracket/championAndRunnerUp';
import type { Match, Side } from '../../../engine/model/event';
import { findEntry, hasKnockout, swissStageMatches } from '../../../engine/model/findInEvent';
import { deskJudgeId, isDeskJudge, liveTaps } from '../../../engine/ops/liveTaps';
import type { TournamentSession } from '../../store/deskStore';
import type { OtherScorer } from './DeskScorePanel.texts';

/** A match with what both ways of scoring it need. */
export type ScoredMatch = ReturnType<typeof useScoredMatch>;

export function useScoredMatch(match: Match, session: TournamentSession, raceAdjustable: boolean) {
  const { tournament: event, judges, races } = session;
  const { scoring } = event.config;
  const judge = useSyncExternalStore(judges.subscribeMatchJudges, judges.getMatchJudges).get(match.id);
  const race = useSyncExternalStore(races.subscribeRaceOverrides, () => races.getRaceOverride(match.id));
  const [myJudgeId] = useState(() => deskJudgeId(session.deviceId));
  const firstTo = (raceAdjustable && race) || scoring.firstTo;

  const nameOfSide = (side: Side) =>
    findEntry(event, (side === 'a' ? match.playerAId : match.playerBId) ?? '')?.displayName ?? '—';
  const isOtherLaptop = (judgeId = '') => isDeskJudge(judgeId) && judgeId !== myJudgeId;
  const hasForeignTaps = match.status === 'live' && liveTaps(match).some((tap) => isOtherLaptop(tap.judgeId));
  const other: OtherScorer | null = judge ?? (hasForeignTaps ? 'laptop' : null);

  return {
    match,
    scoring,
    names: { a: nameOfSide('a'), b: nameOfSide('b') },
    firstTo,
    /** The most points that a side can be given. */
    cap: Math.max(firstTo + 2, 9),
    myJudgeId,
    /** Names a judge for the warning before a penalty. */
    nameOfJudge: (id: string) =>
      judges.judgeNameOf(id) ?? (match.claimedBy?.id === id ? match.claimedBy.name : undefined),
    other,
    /** Two laptops entered different results, or crowned: whoever knows the right one saves it, changed or not. */
    isInConflict:
      session.conflicts.some(({ matchId }) => matchId === match.id) ||
      (session.rivalChampionId !== null && decidingMatch(event)?.id === match.id),
    /** The knockout was seeded from this result: changing it moves nobody there. */
    isBehindKnockout: hasKnockout(event) && swissStageMatches(event).some(({ id }) => id === match.id),
    setFirstTo: raceAdjustable ? (next: number) => races.setRaceOverride(match.id, next) : null,
  };
}
