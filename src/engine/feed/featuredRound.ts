import { knockoutRounds } from '../bracket/knockoutRounds';
import type { EventState, Round } from '../model/event';
import { latestSwissRound } from '../model/findInEvent';
import { statsRoundLabel } from '../stats/statsRoundLabel';
import type { LiveSnapshotOptions } from './liveSnapshot';

/**
 * The round that the public feed puts first. `gated`: the cut is announced but its bracket is still held back, so the
 * last round before the knockout stays in front.
 */
export function featuredRound(
  event: EventState,
  { broadcast, championId }: Pick<LiveSnapshotOptions, 'broadcast' | 'championId'>,
): { featured: Round | undefined; gated: boolean } {
  const gated = broadcast === 'cut' && !championId && event.phases?.ko !== false;
  const lastBefore = latestSwissRound(event) ?? undefined;
  return { featured: gated ? lastBefore : (featuredKnockoutRound(event) ?? lastBefore), gated };
}

function featuredKnockoutRound(event: EventState): Round | undefined {
  const grandFinal = knockoutRounds(event, 'grand_final').at(-1);
  if (grandFinal) return grandFinal;
  const winners = knockoutRounds(event, 'winners').at(-1);
  const losers = knockoutRounds(event, 'losers').at(-1);
  if (winners && losers) {
    const inPlay = [winners, losers].find((round) =>
      round.matches.some((match) => !match.isBye && match.status !== 'final'),
    );
    return inPlay ?? event.rounds.findLast((round) => round === winners || round === losers);
  }
  return winners ?? losers ?? event.rounds.findLast((round) => round.stage === 'knockout');
}

/** A knockout round as the feed's headline names it. */
export function knockoutHeadline(event: EventState, round: Round): string {
  if (round.bracket === 'bronze') return 'Third Place';
  if (round.bracket === 'grand_final' && round.roundNumber >= 2) return 'Grand Final (Reset)';
  return statsRoundLabel(event, round);
}
