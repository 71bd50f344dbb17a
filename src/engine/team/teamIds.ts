import { uuidV5 } from '../../shared/uuidV5';
import type { Stage } from '../model/event';

/** Team Swiss, round robin, and the two brackets of a team knockout. */
export type TeamRoundKind = 'sw' | 'rr' | 'winners' | 'bronze';

/** Two desks that pair the same team round at the same moment give it the same id. */
export function teamRoundId(
  tournamentId: string,
  drawId: string,
  stage: Stage,
  kind: TeamRoundKind,
  roundNumber: number,
): string {
  return uuidV5(roundName(tournamentId, drawId, stage, kind, roundNumber));
}

export function teamMatchId(
  tournamentId: string,
  drawId: string,
  stage: Stage,
  kind: TeamRoundKind,
  roundNumber: number,
  sideAId: string,
  sideBId?: string | null,
): string {
  return uuidV5(`${roundName(tournamentId, drawId, stage, kind, roundNumber)}|${sideAId}|${sideBId || 'bye'}`);
}

function roundName(...parts: [string, string, Stage, TeamRoundKind, number]): string {
  return parts.join('|');
}
