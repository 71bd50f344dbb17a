import { GHOST_ID, type EventState, type Match } from '../../../engine/model/event';
import { eventGroups } from '../../../engine/pairing/drawGroups';
import { hasAnyScore, isByeLike, isClaimedUnscored } from '../../../engine/salvage/stepBack';

type RoundOneMismatch = {
  /** Removed from the roster before play, but still paired. */
  removed: { id: string; match: Match }[];
  /** On the roster, but neither paired nor resting in a group. */
  missing: string[];
  /** Pairing again would lose scores, or take a match from a judge. */
  isTouched: boolean;
};

/** Whether a lone round 1 and the roster disagree: another desk may have changed the roster while this one paired. */
export function roundOneMismatch(event: EventState): RoundOneMismatch | null {
  const [round] = event.rounds;
  if (event.rounds.length !== 1 || round?.stage !== 'swiss' || round.roundNumber !== 1) return null;
  const matchOf = new Map<string | null, Match>();
  for (const match of round.matches) matchOf.set(match.playerAId, match).set(match.playerBId, match);
  const inGroup = new Set(eventGroups(event).flat());

  const removed: RoundOneMismatch['removed'] = [];
  const missing: string[] = [];
  for (const { id, droppedRound } of event.players) {
    if (id === GHOST_ID) continue;
    const match = matchOf.get(id);
    if (match && droppedRound === 0) removed.push({ id, match });
    if (!match && droppedRound == null && !inGroup.has(id)) missing.push(id);
  }
  if (removed.length + missing.length === 0) return null;
  const isTouched = round.matches.some(
    (match) => !isByeLike(match) && (hasAnyScore(match) || isClaimedUnscored(match)),
  );
  return { removed, missing, isTouched };
}
