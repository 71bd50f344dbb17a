/*
 * Turns the event's award statistics into the short public form. Awards name their winners by key,
 * so the players are indexed first and each key is then resolved to a name, a seed and an average.
 */
import type { EventState } from '../model/event';
import { eventStats } from '../stats/eventStats';
import { averageHundredths } from '../stats/formatAverage';
import type { EventStats } from '../stats/statsModel';
import type { LiveAwards } from './liveSnapshot';
import { withoutAbsent } from './withoutAbsent';

const LIVE_AWARD_WINNERS_MAX = 4;

export function liveAwards(event: EventState, championId: string | null): LiveAwards | undefined {
  return liveAwardsBlock(eventStats(event, { championId }));
}

function liveAwardsBlock(stats: EventStats): LiveAwards | undefined {
  if (stats.awards.length === 0) return undefined;
  const players = new Map(stats.players.map((player) => [player.key, player]));
  return withoutAbsent({
    known: stats.known,
    mb: stats.incompleteBoards > 0 ? stats.incompleteBoards : undefined,
    list: stats.awards.map((award) => {
      // A key without a player vanishes here, so the count of further winners covers only those
      // found: six found give four listed and 2 more.
      const winners = award.winners.flatMap((key) => players.get(key) ?? []);
      return withoutAbsent({
        k: award.key,
        v: award.value,
        p: award.provisional ? (1 as const) : undefined,
        w: winners.slice(0, LIVE_AWARD_WINNERS_MAX).map(({ name, seed, all, ko }) => {
          // A knockout award shows the knockout numbers, but falls back to the whole event for a
          // player who has none.
          const { typed, battles } = (award.line === 'ko' && ko) || all;
          const hundredths = averageHundredths(typed, battles);
          // The average comes in hundredths, so 250 is written as 2.5; null stays null.
          return { n: name, s: seed, bt: battles, av: hundredths === null ? null : hundredths / 100 };
        }),
        more: winners.length > LIVE_AWARD_WINNERS_MAX ? winners.length - LIVE_AWARD_WINNERS_MAX : undefined,
      });
    }),
  });
}
