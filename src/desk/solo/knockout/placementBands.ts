/*
 * Groups the games for third place and the placement play-offs into bands of neighbouring places,
 * and words a caption for each round. A round's base counts the places above the ones it decides.
 * Sorting by base, then by number of matches, lets a single pass collect a band with its
 * qualifiers first.
 */
import type { Round } from '../../../engine/model/event';
import { ordinal } from '../../../shared/ordinal';

/** Games that decide neighbouring places, from their first round to the last. */
type PlacementBand = { lo: number; hi: number; label?: string; note: string; rounds: Round[] };

const baseOf = (round: Round) => round.placementBase ?? 0;

/** `rounds` are the match for third place and the placement play-offs. */
export function placementBands(rounds: readonly Round[]): PlacementBand[] {
  const bronze = rounds.filter((round) => round.bracket === 'bronze');
  // The filter makes a new array, so the sort leaves the caller's rounds in their order.
  const playOffs = rounds
    .filter((round) => round.bracket !== 'bronze')
    .sort((a, b) => baseOf(a) - baseOf(b) || b.matches.length - a.matches.length);

  const bands: PlacementBand[] = [];
  if (bronze.length > 0) {
    const note = 'The two players who lost in the semifinals play for 3rd (loser is 4th).';
    bands.push({ lo: 3, hi: 4, note, rounds: bronze });
  }
  let open: PlacementBand | null = null;
  for (const round of playOffs) {
    const base = baseOf(round);
    if (base <= 0) {
      const note = 'This round arrived without a placement base, so the exact places it decides are not recorded.';
      bands.push({ lo: base, hi: base, label: 'Placement game', note, rounds: [round] });
    } else if (open && base < open.hi) {
      // A base inside the open band joins it: base 4 opens 5–8, so a later 4 or 6 belongs there,
      // while 8 opens 9–16.
      open.rounds.push(round);
    } else {
      const note = `The ${base} players who lost in the same knockout round play off — win and you climb toward ${ordinal(base + 1)}, lose and you slide toward ${ordinal(2 * base)}.`;
      open = { lo: base + 1, hi: 2 * base, note, rounds: [round] };
      bands.push(open);
    }
  }
  return bands;
}

export function placementCaption(round: Round): string {
  const base = baseOf(round);
  const count = round.matches.length;
  if (round.bracket === 'bronze') return '3rd place game';
  if (base <= 0) return 'Placement game';
  if (count === 1) return `${ordinal(base + 1)} place game`;
  // With base 4 and 2 matches, winners go to the 5th bracket and losers to the 7th (4 + 2 + 1).
  return `Qualifiers — winners → ${ordinal(base + 1)} bracket, losers → ${ordinal(base + count + 1)} bracket`;
}
