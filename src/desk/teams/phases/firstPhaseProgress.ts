import type { TeamEvent } from '../../../engine/model/event';
import { hasKnockout } from '../../../engine/model/findInEvent';
import { firstPhaseRoundCount, matchesLeftOpen, swissStageRounds } from '../../../engine/pairing/eventShape';
import { boardRules } from '../../../engine/team/boardRules';
import { teamResultLegality } from '../../../engine/team/teamScoreLegality';

/** How far the rounds before the knockout are. */
export function firstPhaseProgress(event: TeamEvent) {
  const rounds = swissStageRounds(event);
  const total = firstPhaseRoundCount(event) ?? 0;
  const latest = rounds.at(-1);
  const rules = { ...boardRules(event), countTo: event.format.countTo };
  const matches = rounds.flatMap((round) => round.matches).filter((match) => !match.isBye);
  const invalid = matches.filter((match) => teamResultLegality(rules, 'swiss', event, match) === 'invalid');
  const unfinished = matches.filter((match) => match.status !== 'final');
  return {
    rounds,
    total,
    /** 0 before the first one. */
    latest: latest?.roundNumber ?? 0,
    /** Matches of the latest round that are not over. */
    open: unfinished.filter((match) => match.roundId === latest?.id).length,
    unfinished,
    leftOpen: matchesLeftOpen(event),
    /** Final results that no table can count. */
    invalid,
    isComplete: total > 0 && rounds.length >= total && unfinished.length === 0 && invalid.length === 0,
    koStarted: hasKnockout(event),
  };
}

export type FirstPhaseProgress = ReturnType<typeof firstPhaseProgress>;
