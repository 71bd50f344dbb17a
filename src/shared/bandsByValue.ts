/** Who is level, highest value first; inside a band the order given stays. */
export function bandsByValue<Item>(
  items: Iterable<Item>,
  valueOf: (item: Item) => number,
): { value: number; items: Item[] }[] {
  const bands = new Map<number, Item[]>();
  for (const item of items) {
    const value = valueOf(item);
    const band = bands.get(value);
    if (band) band.push(item);
    else bands.set(value, [item]);
  }
  return [...bands].sort(([a], [b]) => b - a).map(([value, members]) => ({ value, items: members }));
}
