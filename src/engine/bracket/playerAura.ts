import { rememberWith } from '../../shared/rememberWith';
import type { EventState, Round, ScoringRules } from '../model/event';
import { roundsInOrder } from '../model/findInEvent';
import { swissStageRounds } from '../pairing/eventShape';
import { matchResult } from '../standings/matchResult';
import { kingSlayerId, swissKingId } from './swissKingId';

export type Aura = {
  /** 0 to 5. */
  level: number;
  /** "king", "slayer", "spectrum", the entry's own colour, or "gold". */
  color: string;
  title: 'Swiss King' | 'King Slayer' | null;
};

/** The glow around an entry: it grows with the winning streak, and a title has a colour of its own. */
export function playerAura(event: EventState, entryId: string, customColor?: string): Aura {
  const level = streakLevel(currentStreak(event, entryId));
  if (entryId === swissKingId(event)) return { level: Math.max(level, 4), color: 'king', title: 'Swiss King' };
  if (entryId === kingSlayerId(event)) return { level: Math.max(level, 3), color: 'slayer', title: 'King Slayer' };
  if (customColor === 'spectrum') return { level: Math.max(level, 3), color: 'spectrum', title: null };
  return { level, color: customColor || 'gold', title: null };
}

export function streakLevel(streak: number): number {
  return Math.max(0, Math.min(5, streak - 1));
}

export function currentStreak(event: EventState, entryId: string): number {
  return fullStreaksByPlayer(event).get(entryId) ?? 0;
}

/** Wins in a row up to now, knockout included. */
const fullStreaksByPlayer = rememberWith((event: EventState): ReadonlyMap<string, number> =>
  streaksOverRounds(roundsInOrder(event), event.config.scoring),
);

export function swissStreaks(event: EventState): ReadonlyMap<string, number> {
  return streaksOverRounds(swissStageRounds(event), event.config.scoring);
}

/** A draw or an open match changes no streak; an entry counts once in a round. */
export function streaksOverRounds(rounds: readonly Round[], scoring: ScoringRules): Map<string, number> {
  const streaks = new Map<string, number>();
  for (const round of rounds) {
    const counted = new Set<string>();
    for (const match of round.matches) {
      const { aId, bId, winnerId } = matchResult(match, scoring);
      const isDecided = match.isBye || (match.status === 'final' && winnerId !== null);
      for (const id of [aId, bId]) {
        if (!id || counted.has(id)) continue;
        counted.add(id);
        const streak = streaks.get(id) ?? 0;
        streaks.set(id, !isDecided ? streak : id === winnerId ? streak + 1 : 0);
      }
    }
  }
  return streaks;
}
