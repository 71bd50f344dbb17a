/*
 * Turns a logged pairing into a round of the event, or into an audit record that says why not.
 * `pairingRefusal` runs its checks in a fixed order and hands back the first reason, or null when
 * the pairing may stand. An accepted pairing first gets its held seed order and configuration,
 * then its matches are built and the round is added, and last come the draw number, walkovers and
 * team groups. All of it reads and writes the shared `fold`, so the outcome depends on the ops
 * folded before.
 */
import { compareTexts } from '../../shared/compareTexts';
import { jsonEqual } from '../../shared/jsonEqual';
import { knockoutRounds } from '../bracket/knockoutRounds';
import type { EventPhases, EventState, Round } from '../model/event';
import { isWinnersRoundOne, walkoverIds } from '../model/findInEvent';
import { newMatch } from '../model/newMatch';
import { drawNumber } from '../ops/builtOnMarker';
import type { Payload } from '../ops/formats';
import { isBracketOnly } from '../pairing/eventShape';
import { isRoundRobin } from '../pairing/groupRoundPairings';
import { isTeamSwiss } from '../team/teamGroups';
import { drawMismatch, rankRuleMismatch, roundOneStaleness, stepBackStaleness } from './builtOnChecks';
import { rememberChosenCut, withBracketOnly } from './configOps';
import type { AuditRecord, Fold } from './fold';
import { applySeedOrder } from './rosterOps';
import { autoWalkover } from './walkovers';

type Pairing = Payload<'PAIR_ROUND'>;

/**
 * This text goes into the refusal and is also what `hasMissedWalkovers` searches for, so both have
 * to use the one constant.
 */
const MISSED_WALKOVERS = "seeded without this event's walkovers";
/** Somebody had been dropped, or was back, before a knockout that didn't know of it. */
export const hasMissedWalkovers = ({ detail }: AuditRecord) => detail.includes(MISSED_WALKOVERS);

/** Several desks may pair the same round: the first in order stands, if it was built on what stands. */
export function pairRound(fold: Fold, pairing: Pairing): void {
  const refusal = pairingRefusal(fold, pairing);
  if (refusal) {
    // A plain Swiss round that names this id in `after` is refused later because of this entry. An
    // accepted pairing under the same id clears it again.
    fold.refusedRounds.add(pairing.roundId);
    return fold.report('structural_conflict', refusal);
  }
  fold.refusedRounds.delete(pairing.roundId);
  // Comes before `pairedRound`, because `newMatch` is given the event that this may still change.
  startHeld(fold, pairing);
  for (const { matchId } of pairing.pairings) fold.steppedBack.delete(matchId);

  const round = pairedRound(fold, pairing);
  fold.addRound(round);
  // The first knockout round with a known draw sets the number and later ones leave it alone. A
  // Swiss round yields undefined and changes nothing.
  fold.knockoutDraw ??= drawOf(pairing);
  if (round.stage !== 'swiss') return;
  const { event } = fold;
  if (isRoundRobin(event) && event.players.some((entry) => entry.walkover)) {
    for (const match of round.matches) autoWalkover(fold, match);
  }
  // Done only after acceptance, so a refused round 1 leaves the groups of the format as they were.
  if (event.format && round.roundNumber === 1 && round.groups) {
    event.format.groups = round.groups;
    if (round.drawId) event.format.drawId = round.drawId;
  }
}

/** "knockout losers round 2" */
export function roundPhrase({ stage, bracket, roundNumber }: Pick<Round, 'stage' | 'bracket' | 'roundNumber'>): string {
  return `${stage}${bracket ? ` ${bracket}` : ''} round ${roundNumber}`;
}

/** The draw that a round of a knockout is, or was built on. */
function drawOf(pairing: Pairing): number | undefined {
  if (pairing.stage !== 'knockout') return undefined;
  // Winners round 1 is the draw, so its number is computed from its own pairings. Any other
  // knockout round carries the number it was built on in `kd`.
  return isWinnersRoundOne(pairing) ? drawNumber(pairing.bracket, pairing.pairings) : pairing.kd;
}

/** Another desk may have drawn a team knockout anew meanwhile. Its first round can come back, no other one. */
function isRoundBeforeGone(event: EventState, { bracket, roundNumber }: Pairing): boolean {
  // Bronze round 3 looks for winners round 3, while winners round 3 looks for round 2. Winners
  // round 2 would look for round 1, which `before > 1` leaves out.
  const before = bracket === 'bronze' ? roundNumber : roundNumber - 1;
  const isStanding = knockoutRounds(event, 'winners').some((round) => round.roundNumber === before);
  return event.format !== undefined && before > 1 && !isStanding;
}

/**
 * Besides answering, this can change the fold: a pairing that gives way also loses its held start.
 */
function pairingRefusal(fold: Fold, pairing: Pairing): string | null {
  const { event } = fold;
  const { stage, roundNumber, after, sb } = pairing;
  const round = roundPhrase(pairing);
  const stageRound = `${stage} round ${roundNumber}`;
  const refused = (reason: string, of = stageRound) => `pairing refused — ${reason} (${of})`;
  const swissRounds = event.rounds.filter((other) => other.stage === 'swiss');

  if (event.format && !pairing.team) return refused('not a team pairing in a team event (an older console?)');
  if (event.phases) {
    const mismatch = phaseMismatch(event.phases, pairing, event.format !== undefined);
    if (mismatch) return refused(mismatch, round);
  } else if (pairing.ph) {
    const built = pairing.ph === 'rr' ? 'a round robin' : 'a Swiss in phases';
    return refused(`built for ${built}, but this event has no first phase (its format was changed)`);
  }
  // Settled from the whole log in `readConcurrency`, so it applies even if the other desk's round
  // is not folded yet. Without the delete, a later pairing under the same round id would take over
  // this one's seed order.
  if (fold.concurrency.blindYielded.has(fold.op.opId)) {
    fold.heldStarts.delete(pairing.roundId);
    return `${stage} round 1 paired without a sync gives way — another desk's round 1 is already paired`;
  }
  const bracketOnly = event.format ? event.format.koOnly : event.config.bracketOnly || isBracketOnly(event);
  if (stage === 'swiss' && bracketOnly) {
    return refused(`this event is a straight bracket with no ${event.format ? 'group' : 'Swiss'} rounds`);
  }
  if (!event.format && stage === 'knockout' && after === null && swissRounds.length > 0) {
    return refused("a straight bracket's start, but this event's Swiss has begun");
  }
  const roundOneReason = roundOneStaleness(fold, pairing);
  if (roundOneReason) return refused(roundOneReason, round);
  // A single elimination names no bracket: its rounds are winners rounds too.
  const bracketOf = ({ bracket = 'winners' }: Pick<Round, 'bracket'>) => bracket;
  // Stage, number and bracket make a duplicate, not the id: winners round 2 and losers round 2 can
  // stand side by side.
  const isSame = (other: Round) =>
    other.stage === stage && other.roundNumber === roundNumber && bracketOf(other) === bracketOf(pairing);
  if (event.rounds.some(isSame)) return `${round} already paired`;
  if (fold.stepBacks.length > 0) {
    const stale = stepBackStaleness(fold, after, sb);
    if (stale) return refused(stale);
    // The 0 covers an event with no Swiss round left, where round 1 is next. With rounds 1 and 2
    // standing, only round 3 passes.
    const latest = Math.max(0, ...swissRounds.map((other) => other.roundNumber));
    if (stage === 'swiss' && roundNumber !== latest + 1) return `${stageRound} paired out of order after a step-back`;
  }
  const draw = drawOf(pairing);
  // While the knockout has no draw number, the pairing is compared with its own.
  const otherDraw = drawMismatch(isRoundBeforeGone(event, pairing) ? undefined : (fold.knockoutDraw ?? draw), draw);
  if (otherDraw) return refused(otherDraw, round);
  if (isWinnersRoundOne(pairing)) {
    // Sorted as a copy, so the payload keeps its order. A missing `wo` counts as an empty list and
    // passes when the event has no walkovers.
    const seededWithout = pairing.wo?.toSorted(compareTexts) ?? [];
    if (!jsonEqual(seededWithout, walkoverIds(event))) {
      const cause = seededWithout.length > 0 ? 'built before a drop or a reinstate' : 'an older console?';
      return refused(`${MISSED_WALKOVERS} (${cause})`);
    }
  }
  if (event.format && (isWinnersRoundOne(pairing) || (stage === 'swiss' && isTeamSwiss(event)))) {
    const mismatch = rankRuleMismatch(event, pairing);
    if (mismatch) return refused(mismatch);
  }
  const plainSwiss = !event.format && !event.phases && stage === 'swiss';
  // An id can stand and be in `refusedRounds` at once, when a second pairing of it was refused.
  // Hence the look at `fold.round` first: only a base that doesn't stand blocks this round.
  if (plainSwiss && after && !fold.round(after) && fold.refusedRounds.has(after)) {
    return refused('built on a round whose own pairing was refused');
  }
  return null;
}

function phaseMismatch({ first, ko }: EventPhases, pairing: Pairing, isTeam: boolean): string | null {
  const { ph, stage, groups, pairings, roundNumber } = pairing;
  if (ph !== first) {
    const built = ph ? `built for a ${ph === 'rr' ? 'round robin' : 'Swiss'}` : 'an older console?';
    return `not built for this event's format (${built})`;
  }
  if (stage === 'knockout') return ko ? null : 'this event has no knockout — its standings decide it';
  if (first === 'swiss') {
    return groups || pairings.some(({ g }) => g !== undefined) ? 'a Swiss has no brackets' : null;
  }
  // No groups, an empty list and a list of empty groups all count as undrawn, since `some` finds
  // nothing in any of them.
  const undrawn = !isTeam && roundNumber === 1 && !groups?.some((group) => group.length > 0);
  return undrawn ? "a round robin's round 1 carries its draw" : null;
}

/** The seed order and the configuration that a desk sent ahead of this pairing. */
function startHeld(fold: Fold, { roundId, stage }: Pairing): void {
  const held = fold.heldStarts.get(roundId);
  // A held start is used up by the first accepted pairing of its round, even where a team event
  // then ignores it.
  fold.heldStarts.delete(roundId);
  const { event } = fold;
  if (!held || event.format) return;
  if (held.order) applySeedOrder(fold, held.order);
  if (held.config && stage === 'knockout') {
    const before = event.config;
    // A held configuration that doesn't mention `bracketOnly` keeps the event's present value, so
    // it can't turn a straight bracket back by omission.
    event.config = withBracketOnly(held.config, held.config.bracketOnly ?? before.bracketOnly ?? false);
    // Needs the configuration from before the swap: if a held cut of 4 replaces 8, the 8 is found
    // only there.
    rememberChosenCut(fold, before);
  }
}

function pairedRound({ event }: Fold, pairing: Pairing): Round {
  const { roundId, roundNumber, stage, bracket, placementBase, team, groups, drawId } = pairing;
  const matches = pairing.pairings.map(({ matchId, playerAId, playerBId, isBye, tableNo = null, g }) => {
    const match = newMatch(event, { id: matchId, roundId, tableNo, playerAId, playerBId, isBye });
    // Compared with undefined and not tested for truth, so a `g` of 0 would be kept.
    if (g !== undefined) match.g = g;
    return match;
  });
  return {
    id: roundId,
    tournamentId: event.id,
    roundNumber,
    stage,
    ...(bracket && { bracket }),
    ...(placementBase !== undefined && { placementBase }),
    status: 'live',
    ...(team && { team }),
    ...(groups && { groups }),
    ...(drawId && { drawId }),
    matches,
  };
}
