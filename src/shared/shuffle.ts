/** A shuffled copy. `random` gives numbers from 0 up to, but not including, 1. */
export function shuffle<Item>(list: readonly Item[], random: () => number): Item[] {
  const shuffled = [...list];
  for (let last = shuffled.length - 1; last > 0; last--) {
    const other = Math.floor(random() * (last + 1));
    [shuffled[last], shuffled[other]] = [shuffled[other]!, shuffled[last]!];
  }
  return shuffled;
}
