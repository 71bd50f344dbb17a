/*
 * Turns the kind and round of an uncounted battle into a heading, a cause and advice for the
 * players. The table holds one function per kind, and notCountedExplanation adds the usual cause
 * where a kind has none of its own. NotCountedNotice groups battles by the heading, so its wording
 * also decides which battles are shown together.
 */
import type { SalvagedResult } from '../../../engine/salvage/salvageOrphanedResults';

type Explanation = { heading: string; cause?: string; next: string };

/**
 * The cause completes "2 battles were …, so they don’t count", so it must start with a participle
 * and have no full stop.
 */
const NO_PAIRING = 'scored in pairings that no longer exist';

const SAME = 'Only if they face the same opponent there may you enter that score.';

/**
 * The Record type makes a new kind of salvaged result a type error until it has an entry here.
 */
const EXPLANATIONS: Record<SalvagedResult['kind'], (round: number) => Explanation> = {
  stepback: (round) => ({ heading: `Round ${round} was taken back`, next: newPairing(round) }),
  stale: (round) => ({
    heading: `Round ${round} was paired on out-of-date results — a round was taken back`,
    next: newPairing(round),
  }),
  refused: (round) => ({
    heading: `Round ${round} was paired twice — the other pairing won`,
    next: newPairing(round),
  }),
  // The round is left out on purpose of the text: with it, each knockout round would form a
  // section of its own.
  knockout: () => ({
    heading: 'The knockout was paired twice — the bracket shows the one that counts',
    next: SAME,
  }),
  round1: (round) => ({
    heading: `Round ${round} was paired from a round 1 that did not stand`,
    next: `Another desk's round 1 is the one this event plays — the players play the pairing it shows now. ${SAME}`,
  }),
  bracket: () => ({
    heading: 'The bracket start lost to Swiss round 1 — this event runs Swiss',
    next: `Another desk paired Swiss round 1 first, so the bracket never started. The players play their Swiss pairing. ${SAME}`,
  }),
  noswiss: (round) => ({
    heading: `Swiss round ${round} was paired, but this event is a straight bracket`,
    next: `An out-of-date laptop paired it; the event has no Swiss rounds. The players play their bracket pairing. ${SAME}`,
  }),
  nogroups: (round) => ({
    heading: `Group round ${round} was paired, but this event is knockout only`,
    next: 'An out-of-date laptop paired it; the event has no group rounds. The teams play their knockout pairing. Only if the same two teams face each other there may you enter that score.',
  }),
  // This kind brings its own cause, because the pairing still exists and only its result was
  // replaced by a walkover.
  walkover: (round) => ({
    heading: `Played in round ${round}, but it stands as a walkover (W/O)`,
    cause: 'confirmed while another laptop dropped one of the two',
    next: 'If it was played before they left, bring them back (“Re-add” on the Players tab, “Reinstate” on the Teams tab), enter the result, then drop them again. Once the knockout has started, the walkover stands.',
  }),
  other: (round) => ({
    heading: `Round ${round}'s pairing was refused by the other desks`,
    next: `It came from an out-of-date laptop. The players play the pairing the event shows now. ${SAME}`,
  }),
};

/**
 * Two kinds of the same round get identical advice from here, which lets the notice print it once
 * for neighbouring sections.
 */
function newPairing(round: number): string {
  return `The players play their NEW Round ${round} pairing. Only if the new pairing is the same two players may you enter that score there.`;
}

/** Why battles of a round don't count, and what the desk does with their players. */
export function notCountedExplanation(kind: SalvagedResult['kind'], roundNumber: number): Required<Explanation> {
  // The default has to come before the spread so that an entry's own cause wins. An entry must
  // leave cause out rather than set it to undefined, which would overwrite the default.
  return { cause: NO_PAIRING, ...EXPLANATIONS[kind](roundNumber) };
}
