/*
 * Holds the questions asked before the event's phases are changed or started. The two phase
 * questions end with the same reminder that other laptops must reload, and the two start texts are
 * for a desk that could not reach the others.
 */
import type { FirstPhase } from '../../../engine/model/event';

const RELOAD_TEXT =
  'Any other laptop on this event must reload its page to run it (an older page shows a red reload banner).';

/**
 * Typed by the phase, so a new kind of first phase needs its description here to compile.
 */
const FIRST_PHASE: Record<FirstPhase, string> = {
  rr: 'Round robin in brackets: every team plays every other team in its bracket once.',
  swiss:
    'Swiss rounds: no brackets — every round pairs teams with the same record, from one table, for the number of rounds you choose. A bye (odd number of teams) counts as a win.',
};

export const firstPhaseQuestion = (next: FirstPhase) => `${FIRST_PHASE[next]}\n\n${RELOAD_TEXT}`;

/**
 * The size is read in one case only, a knockout after a Swiss; after a round robin the text speaks
 * of the top of each bracket.
 */
export function secondPhaseQuestion(first: FirstPhase, next: 'se' | 'none', koSize: number): string {
  const isSwiss = first === 'swiss';
  if (next === 'none') {
    const standings = isSwiss ? 'Swiss' : 'round-robin';
    return `No knockout: the ${standings} standings crown the champion and decide every place. The Knockout tab goes away.\n\n${RELOAD_TEXT}`;
  }
  const knockout = isSwiss
    ? `Knockout after the Swiss: the top ${koSize} of the table go on to a single-elimination knockout, and the final decides the champion.`
    : 'Knockout after the round robin: the top of each bracket goes on to a single-elimination knockout, and the final decides the champion.';
  return `${knockout}\n\n${RELOAD_TEXT}`;
}

/** Before a start: the other desks may know of more teams. */
export const START_ALONE_TEXT =
  "Couldn't sync with the other desks (no connection?).\n\nStart round 1 from THIS laptop's roster anyway?";

/**
 * Powers of two, so a full bracket halves each round down to one final without byes.
 */
export const KNOCKOUT_SIZES = [4, 8, 16, 32] as const;

export const START_KNOCKOUT_ALONE_TEXT =
  "Couldn't sync with the other desks.\n\nStart the knockout from THIS laptop anyway?";
