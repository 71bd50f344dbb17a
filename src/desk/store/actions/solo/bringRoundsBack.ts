/*
 * Writes rounds that survive only in another laptop's copy into this event's log again, as one
 * batch of ordinary operations. The guarded action finds the lost rounds from the log's fold and
 * record, returns a sentence if the event's format no longer fits them, and otherwise appends what
 * writtenAgain builds. The builders below it work per round and per match and only return lists;
 * the single append happens at the end. Order inside the batch carries meaning, because walkovers
 * are lifted before results and rounds go in and are set again between the Swiss and the later
 * rounds.
 */
import { eliminationMode } from '../../../../engine/bracket/eliminationMode';
import { GHOST_ID, type EventState, type Match, type Round, type Side } from '../../../../engine/model/event';
import { roundOneId, walkoverIds } from '../../../../engine/model/findInEvent';
import { liveTaps } from '../../../../engine/ops/liveTaps';
import type { PayloadDraft } from '../../../../engine/ops/formats';
import { eventShape } from '../../../../engine/pairing/eventShape';
import { FORMAT_LABELS, type FormatKey } from '../../../../engine/presets/formatChoices';
import { inOrderOfLeaving } from '../../../../engine/salvage/inOrderOfLeaving';
import { confirmIdOfCopy, type LostRounds } from '../../../../engine/salvage/lostRounds';
import type { EventActor } from '../../log/eventActor';
import { lostRoundsOf } from '../../log/eventFacts';
import type { NewOp } from '../../log/eventLog';
import type { ActionLock } from '../actionLock';
import { guardAction } from '../guardAction';

/** Pairs rounds again that another laptop had played on from, as they were, and enters what was recorded in them. */
export const createBringRoundsBack =
  ({ actor, lock }: { actor: EventActor; lock: ActionLock }) =>
  ({ force = false }: { force?: boolean } = {}): Promise<string | null> =>
    guardAction({ actor, lock, name: 'bringRoundsBack', force }, (event) => {
      const { log } = actor;
      const lost = lostRoundsOf(log.getFold(), log.getRecord());
      if (!lost) return null;
      // The refusal is worked out before the append, so a refused call leaves the log untouched.
      // Null is the answer both when nothing is lost and when the rounds were written.
      const refusal = formatToChoose(event, lost);
      if (!refusal) actor.appendMany(writtenAgain(actor, event, lost, force));
      return refusal;
    });

/** What has to be set first, because the event's format was changed meanwhile: in another one its rounds are refused. */
export function formatToChoose(event: EventState, { kept: { tournament: kept }, rounds, standIn }: LostRounds) {
  const { first, ko } = eventShape(kept);
  // Only an explicit false counts as switched off, and it matters only if a knockout round is
  // among those to bring back.
  const isKnockoutOff = event.phases?.ko === false && rounds.some(({ stage }) => stage === 'knockout');
  // The shape is asked for with an empty round list, so rounds paired meanwhile have no say in it.
  if (eventShape({ ...event, rounds: [] }).first === first && !isKnockoutOff) return null;
  // A kept round robin with a knockout maps to 'groups', one without to 'groups_only'; for a
  // bracket the elimination mode itself is the key.
  const keys: Record<typeof first, FormatKey> = {
    swiss: ko ? 'swiss' : 'swiss_only',
    rr: ko ? 'groups' : 'groups_only',
    bracket: eliminationMode(kept.config),
  };
  const choose = `choose “${FORMAT_LABELS[keys[first]]}” on the Players tab`;
  return standIn ? `First take the new round 1 back, then ${choose}.` : `First ${choose}.`;
}

function writtenAgain({ marker, log }: EventActor, event: EventState, lost: LostRounds, isAlone: boolean): NewOp[] {
  const { rounds, results, standIn, pressId } = lost;
  const { tournament: kept, confirmFinals = {}, broadcast } = lost.kept;
  // The count is also used as a slice index below, which relies on the Swiss rounds standing ahead
  // of the others in the list.
  const swissCount = rounds.filter(({ stage }) => stage === 'swiss').length;
  // What was played before somebody left stands, but no walkover takes a result: they leave once more.
  const leftIn = (state: EventState) => inOrderOfLeaving(walkoverIds(state), log.getRecord().ops);
  // If only knockout rounds return and no results are entered, both lists stay empty and no
  // walkover is touched.
  const [returning, left] = swissCount > 0 || results.length > 0 ? [leftIn(event), leftIn(kept)] : [[], []];
  const standing = event.rounds.filter((round) => round !== standIn);
  // The batch is appended in one go, so each marker is computed as if the earlier rounds of the
  // batch already stood: the third lost round counts the first two. The sb value is spread later
  // and so comes from the event as it really is.
  const builtOn = (earlier: Round[]) => ({
    ...marker({ ...event, rounds: [...standing, ...earlier] }),
    sb: marker(event).sb,
    ...(swissCount > 0 && { wo: left }),
  });
  // Of two laptops that both bring it back, the later one must not undo what was corrected since. Where the match stands,
  // a judge's own confirmation is used up.
  const record = (match: Match) => {
    // This helper serves both lists: a match taken from the results is found here by identity, one
    // taken from a returning round is not.
    const isStanding = results.includes(match);
    const judgesId = isStanding ? undefined : confirmFinals[match.id]?.by;
    return recordedAgain(match, judgesId ?? confirmIdOfCopy(pressId, match.id), isStanding);
  };
  // Within a round the seeds come first, then the pairing, then the results, which refer to match
  // ids the pairing creates.
  const again = (round: Round, index: number): NewOp[] => {
    const isFirst = round.id === roundOneId(kept);
    const blind = isFirst && !isAlone && { blind: false };
    return [
      ...(isFirst ? startOf(kept, round.id) : []),
      { type: 'PAIR_ROUND', payload: { ...pairingOf(round), ...builtOn(rounds.slice(0, index)), ...blind } },
      ...round.matches.flatMap(record),
    ];
  };
  const walkovers = (ids: string[], on: boolean) =>
    ids.map((playerId): NewOp => ({ type: 'WALKOVER', payload: { playerId, on } }));
  const written = rounds.map(again);
  return [
    ...(standIn ? [takenBack(event, standIn)] : []),
    ...walkovers(returning, false),
    ...results.flatMap(record),
    ...written.slice(0, swissCount).flat(),
    ...walkovers(left, true),
    ...written.slice(swissCount).flat(),
    ...(broadcast ? [{ type: 'SET_BROADCAST', payload: { stage: broadcast, ...builtOn(rounds) } } as const] : []),
  ];
}

const takenBack = ({ phases }: EventState, { id: roundId, stage }: Round): NewOp => ({
  type: 'UNPAIR_ROUND',
  payload: { roundId, ...(stage === 'knockout' ? { bracket: true } : phases && { ph: phases.first }) },
});

/** The seeds, and the settings of a straight bracket, take effect with the round. */
function startOf({ players, config }: EventState, round: string): NewOp[] {
  // The filter yields a new array, so sorting leaves the players list alone. Unseeded players go
  // last; two of them compare as NaN, which sort treats as equal, so they keep their order.
  const order = players
    .filter(({ id }) => id !== GHOST_ID)
    .sort((a, b) => (a.seed ?? Infinity) - (b.seed ?? Infinity))
    .map(({ id }) => id);
  return [
    { type: 'RESEED', payload: { order, round } },
    ...(config.bracketOnly ? [{ type: 'UPDATE_CONFIG', payload: { config, round } } as const] : []),
  ];
}

/**
 * Fields are picked by name so that scores, games and status stay out of the pairing;
 * recordedAgain writes those separately.
 */
function pairingOf({ id, matches, ...round }: Round): PayloadDraft<'PAIR_ROUND'> {
  const { roundNumber, stage, bracket, placementBase, groups, drawId } = round;
  return {
    roundId: id,
    roundNumber,
    stage,
    bracket,
    placementBase,
    groups,
    drawId,
    pairings: matches.map(({ id: matchId, playerAId, playerBId, isBye, tableNo, g }) => {
      return { matchId, playerAId, playerBId, isBye, tableNo, g };
    }),
  };
}

function recordedAgain(match: Match, fc: string, isStanding: boolean): NewOp[] {
  const { id: matchId, isBye, wo, status, games, claimedBy: claim, finishesA, finishesB } = match;
  const { pointsA: aPoints = 0, pointsB: bPoints = 0 } = match;
  // Byes and walkovers have no result of their own to enter, so they add no operation.
  if (isBye || wo) return [];
  const result = (more: Partial<PayloadDraft<'SET_RESULT'>>): NewOp => ({
    type: 'SET_RESULT',
    payload: { matchId, aPoints, bPoints, v2: true, fc, ...more },
  });
  const finishes = { ...(finishesA && { finishesA }), ...(finishesB && { finishesB }) };
  const ops = games.map((game): NewOp => ({ type: 'ENTER_GAME_RESULT', payload: { matchId, ...game } }));
  if (status === 'final') {
    // A final match with games but no stored points is restored by its game entries alone; a
    // SET_RESULT here would write 0–0 from the defaults above.
    const isByGames = games.length > 0 && match.pointsA === undefined;
    if (isByGames) return ops;
    const final = result({ ...finishes, final: true });
    // The second one settles the conflict that the first one makes with the result it replaces.
    return isStanding ? [...ops, final, final] : [...ops, final];
  }
  const taps = liveTaps(match);
  const tapped = (wanted: Side) => taps.reduce((points, { side, pts = 0 }) => points + (side === wanted ? pts : 0), 0);
  for (const { id: tapId, ...tap } of taps) ops.push({ type: 'SCORE_DELTA', payload: { matchId, tapId, ...tap } });
  // A match that stands may count taps that were undone since.
  const isTapped = !isStanding && tapped('a') === aPoints && tapped('b') === bPoints;
  if (!isTapped) ops.push(result({ ...finishes, final: false }));
  // The claim goes last, in a result of its own that repeats the same points and stays non-final.
  if (claim) ops.push(result({ final: false, claim }));
  return ops;
}
