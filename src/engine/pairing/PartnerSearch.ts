const NOBODY = -1;

/**
 * A complete pairing of numbered people who may not all meet, and the changes it allows (Edmonds' blossom algorithm).
 * Whoever is left over looks for a partner along paths that alternate between allowed and present pairs; a ring of odd
 * length on the way is treated as one person, its base.
 */
export class PartnerSearch {
  private readonly people: number[];
  private readonly partner: number[];
  /** No longer part of the search. */
  private readonly settled: boolean[];

  // Of the running search only:
  private from: number[] = [];
  private base: number[] = [];
  /** Who could be left over in place of the one the search started from. */
  private replaceable: boolean[] = [];

  constructor(
    size: number,
    private readonly allowed: (a: number, b: number) => boolean,
  ) {
    this.people = Array.from({ length: size }, (_, person) => person);
    this.partner = this.people.map(() => NOBODY);
    this.settled = this.people.map(() => false);
  }

  /** False when somebody has to stay alone. */
  pairEverybody(): boolean {
    const { partner, people, allowed } = this;
    for (const a of people) {
      if (partner[a] !== NOBODY) continue;
      const b = people.find((other) => other > a && partner[other] === NOBODY && allowed(a, other));
      if (b !== undefined) this.pair(a, b);
    }
    return people.every((person) => {
      if (partner[person] !== NOBODY) return true;
      const other = this.explore(person);
      if (other !== NOBODY) this.rearrangeTo(other);
      return other !== NOBODY;
    });
  }

  /** Everybody in turn gets the first partner with whom the rest can still be paired. Needs a complete pairing. */
  settleFromTheTop(): [a: number, b: number][] {
    const { partner, settled, people, allowed } = this;
    const pairs: [number, number][] = [];
    for (const a of people) {
      if (settled[a]) continue;
      settled[a] = true;
      const choice = people.filter((other) => !settled[other] && allowed(a, other));
      if (partner[a] !== choice[0]) {
        const leftOver = partner[a]!;
        partner[a] = partner[leftOver] = NOBODY;
        this.explore(leftOver, choice[0]);
        this.from[a] = choice.find((other) => this.replaceable[other])!;
        this.rearrangeTo(a);
      }
      const b = partner[a]!;
      settled[b] = true;
      pairs.push([a, b]);
    }
    return pairs;
  }

  private pair(a: number, b: number) {
    this.partner[a] = b;
    this.partner[b] = a;
  }

  /** Looks for another person left over; stops early once `wanted` turns out replaceable. */
  private explore(start: number, wanted = NOBODY): number {
    const { partner, settled, people, allowed } = this;
    this.from = people.map(() => NOBODY);
    this.base = [...people];
    this.replaceable = people.map((person) => person === start);
    const queue = [start];
    for (const person of queue) {
      for (const other of people) {
        if (this.replaceable[wanted]) return NOBODY;
        if (settled[other] || this.base[person] === this.base[other] || partner[person] === other) continue;
        if (!allowed(person, other)) continue;
        const present = partner[other]!;
        if (other === start || (present !== NOBODY && this.from[present] !== NOBODY)) {
          queue.push(...this.joinRing(person, other));
        } else if (this.from[other] === NOBODY) {
          this.from[other] = person;
          if (present === NOBODY) return other;
          this.replaceable[present] = true;
          queue.push(present);
        }
      }
    }
    return NOBODY;
  }

  /** Pairs `end` with whom it was reached from, whose partner goes one step further back, and so on. */
  private rearrangeTo(end: number) {
    let person = end;
    while (person !== NOBODY) {
      const newPartner = this.from[person]!;
      const next = this.partner[newPartner]!;
      this.pair(person, newPartner);
      person = next;
    }
  }

  /** Treats the ring that a–b closes as one person. Returns those who became replaceable by it. */
  private joinRing(a: number, b: number): number[] {
    const ringBase = this.commonBase(a, b);
    const inRing = new Set<number>();
    this.markRing(a, ringBase, b, inRing);
    this.markRing(b, ringBase, a, inRing);
    const found: number[] = [];
    for (const person of this.people) {
      if (!inRing.has(this.base[person]!)) continue;
      this.base[person] = ringBase;
      if (!this.replaceable[person]) {
        this.replaceable[person] = true;
        found.push(person);
      }
    }
    return found;
  }

  private commonBase(a: number, b: number): number {
    const { base, from, partner } = this;
    const above = new Set<number>();
    let person = base[a]!;
    above.add(person);
    while (partner[person] !== NOBODY) {
      person = base[from[partner[person]!]!]!;
      above.add(person);
    }
    person = base[b]!;
    while (!above.has(person)) person = base[from[partner[person]!]!]!;
    return person;
  }

  private markRing(person: number, ringBase: number, cameFrom: number, inRing: Set<number>) {
    const { base, from, partner } = this;
    while (base[person] !== ringBase) {
      const present = partner[person]!;
      inRing.add(base[person]!).add(base[present]!);
      from[person] = cameFrom;
      cameFrom = present;
      person = from[present]!;
    }
  }
}
