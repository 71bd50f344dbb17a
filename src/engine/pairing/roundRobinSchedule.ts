/** Everyone meets everyone once, by the circle method; everyone is side A in about half of their matches. */
export function roundRobinSchedule(ids: readonly string[]): [a: string, b: string][][] {
  const entries = [...new Set(ids)];
  if (entries.length < 2) return [];
  const indexOf = new Map(entries.map((id, index) => [id, index]));
  const odd = entries.length % 2 === 1;
  const modulus = odd ? entries.length : entries.length + 1;
  const sides = (a: string, b: string): [string, string] => {
    const ahead = (indexOf.get(b)! - indexOf.get(a)! + modulus) % modulus;
    return ahead <= (modulus - 1) / 2 ? [a, b] : [b, a];
  };

  // Whoever is lined up against null rests.
  const [fixed = null, ...ring]: (string | null)[] = odd ? [...entries, null] : entries;
  return ring.map((_, round) => {
    const turned = [...ring.slice(ring.length - round), ...ring.slice(0, ring.length - round)];
    const line = [fixed, ...turned];
    const pairs: [string, string][] = [];
    for (let x = 0; x < line.length / 2; x++) {
      const [a, b] = [line[x], line[line.length - 1 - x]];
      if (a != null && b != null) pairs.push(sides(a, b));
    }
    return pairs;
  });
}

export function roundRobinRoundCount(entryCount: number): number {
  if (entryCount < 2) return 0;
  return entryCount % 2 === 0 ? entryCount - 1 : entryCount;
}

/** The rounds until the largest group is through. */
export function maxRoundRobinRounds(groups: readonly (readonly string[])[]): number {
  return Math.max(0, ...groups.map((group) => roundRobinRoundCount(new Set(group).size)));
}
