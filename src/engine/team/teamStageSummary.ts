import type { EventState, TeamEvent } from '../model/event';
import { isTeamEvent } from '../model/findInEvent';
import { firstPhaseRoundCount, isFirstPhaseComplete, swissStageRounds } from '../pairing/eventShape';
import { isValidTeamScore, matchGamePoints } from './teamScoreLegality';
import { overallTeamOrder, teamStandings, type OverallTie } from './teamStandings';
import { isOpenTieAt } from './tieClasses';

export type TeamStageSummary = {
  order: string[];
  roundsPaired: number;
  /** 0 for a straight knockout, null before the draw. */
  roundsTotal: number | null;
  complete: boolean;
  /** Matches still to be finished. */
  open: number;
  /** Finished matches whose score no table can count. */
  invalid: number;
  /** Groups whose first place nobody has decided. */
  topTiedGroups: number[];
  topTie: OverallTie | null;
  ties: OverallTie[];
  /** The champion when the table alone decides. */
  championId: string | null;
};

export function teamStageSummary(event: TeamEvent): TeamStageSummary {
  const { order, ties } = overallTeamOrder(event);
  const rounds = swissStageRounds(event);
  const matches = rounds.flatMap((round) => round.matches).filter((match) => !match.isBye);
  const open = matches.filter((match) => match.status !== 'final').length;
  const invalid = matches.filter((match) => {
    if (match.status !== 'final' || match.wo) return false;
    const { a, b } = matchGamePoints(event, match);
    return !isValidTeamScore(a, b, event.format);
  }).length;
  const topTiedGroups = teamStandings(event)
    .filter((group) => group.rows.some(({ w, l }) => w + l > 0) && isOpenTieAt(group, 1))
    .map(({ group }) => group);
  const complete = isFirstPhaseComplete(event);
  const leader = order[0];
  const topTie = ties.find(({ ids }) => leader !== undefined && ids.includes(leader)) ?? null;
  const isDecided = complete && open + invalid + topTiedGroups.length === 0 && topTie?.decided !== false;
  return {
    order,
    roundsPaired: rounds.length,
    roundsTotal: firstPhaseRoundCount(event),
    complete,
    open,
    invalid,
    topTiedGroups,
    topTie,
    ties,
    championId: isDecided ? (leader ?? null) : null,
  };
}

/** Null for a 1v1 event, and when a knockout decides. */
export function teamChampionFromStandings(event: EventState): string | null {
  return isTeamEvent(event) && event.phases?.ko === false ? teamStageSummary(event).championId : null;
}
