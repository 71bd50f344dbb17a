/*
 * Turns the plan of a Swiss event into the sentences an organizer reads before the start.
 * swissRoundAdvice does the round arithmetic and swissRoundsText words it; the other functions
 * work from their arguments alone. Nothing is stored, so a changed choice simply means calling
 * them again.
 */
import type { EventConfig } from '../../../engine/model/event';
import { ordinal } from '../../../shared/ordinal';

/** The rounds after which one undefeated player is left, and what suits a day in a hall. */
export function swissRoundAdvice(playerCount: number): { usual: number; suggested: number } {
  // Halving the field each round takes log2 steps, rounded up: 5 players give 2.32, so 3, and 100
  // give 6.64, so 7. Tiny fields still get 3, while an empty one gets 0.
  const usual = playerCount > 0 ? Math.max(3, Math.ceil(Math.log2(playerCount))) : 0;
  if (playerCount > 100) return { usual, suggested: 6 };
  return { usual, suggested: playerCount >= 64 ? 5 : usual };
}

export function swissRoundsText(rounds: number, playerCount: number): string {
  const { usual, suggested } = swissRoundAdvice(playerCount);
  if (rounds >= usual) return `Enough to separate a field of up to ${2 ** rounds} players.`;
  const planned = rounds === suggested ? ' (the planned trade: tiebreakers settle them, the day ends sooner)' : '';
  return `⚠ ${usual} rounds is the usual minimum for ${playerCount} players — with ${rounds}, expect ties at the top${planned}.`;
}

export function topCutText(topCut: number, playerCount: number): string {
  if (topCut === 0) return 'The Swiss standings decide the champion outright — no knockout.';
  // Checked before the percentage, which would otherwise read 133% for a Top 16 of 12 players.
  if (topCut > playerCount) {
    return `⚠ Only ${playerCount} players are entered, so a Top ${topCut} cuts nobody — the whole field advances.`;
  }
  return `${Math.round((topCut / Math.max(playerCount, 1)) * 100)}% of the field advances.`;
}

export function knockoutText(
  elimination: 'single' | 'double',
  topCut: number,
  { placements = 3 }: EventConfig,
): string {
  if (elimination === 'double') {
    return `Losers bracket — roughly ${2 * topCut - 2} knockout matches, about double the time.`;
  }
  // Prizes can't reach past the cut: 32 placements with a Top 8 give 8.
  const prizes = Math.min(placements, topCut || 3);
  return `${topCut - 1} knockout matches plus a 3rd-place match. Prizes to ${prizes === 3 ? 'the podium' : ordinal(prizes)}.`;
}

export function byeText(playerCount: number, byeAsGhost: boolean): { value: string; note?: string } {
  if (playerCount % 2 === 0) return { value: 'Even field — no bye' };
  if (byeAsGhost) return { value: 'Bye scores 4–2' };
  return {
    value: 'Bye scores 0–0',
    note: '⚠ A 0–0 bye is unfair on game difference. Settings → Odd field handling → "Byes score like a ghost" fixes it, and it must be set BEFORE the first pairing.',
  };
}
