/*
 * Applies a patch to the phases of an event in two stages. First come the checks whether the event
 * can have such a phase at all, and a refusal there leaves it untouched. Then each key is judged
 * on its own, so one op may change some keys and have others reported as frozen.
 */
import type { EventPhases } from '../model/event';
import { hasKnockout } from '../model/findInEvent';
import type { Payload } from '../ops/formats';
import { isBracketOnly } from '../pairing/eventShape';
import type { Fold } from './fold';

type Patch = Payload<'SET_PHASES'>['patch'];

/** The first phase of an event, Swiss or round robin, and whether a knockout follows. */
export function setPhases(fold: Fold, { patch, team }: Payload<'SET_PHASES'>): void {
  const { event } = fold;
  if (patch.first === null) return removePhases(fold);
  // A patch such as { ko: false } names no first phase and borrows the one already set; without
  // one there is nothing to patch.
  const first = patch.first ?? event.phases?.first;
  if (!first) return fold.report('ignored', 'phases ignored — no first phase to patch');

  const refused = (reason: string) => fold.report('structural_conflict', `phases refused — ${reason}`);
  // Has to come before the solo checks: a round robin meant for teams would pass them and turn
  // into a solo one.
  if (team && !event.format) {
    return refused('a 3v3 first phase, but the 3v3 format was refused (the event stayed solo)');
  }
  if (!event.format && first !== 'rr') {
    return fold.report('ignored', 'unknown op type SET_PHASES — this bundle cannot run a solo Swiss in phases');
  }
  if (event.format?.koOnly) return refused('a knockout-only event has no first phase');
  if (!event.format && (event.config.bracketOnly || isBracketOnly(event))) {
    return refused('a straight bracket has no first phase');
  }
  // Only new phases are refused as a whole once rounds exist. Present ones go on to patchPhases,
  // which freezes key by key.
  if (!event.phases && event.rounds.length > 0) return refused('rounds are already paired');

  event.phases ??= { first, ko: patch.ko ?? true };
  const frozen = patchPhases(fold, event.phases, { ...patch, first });
  if (frozen.length > 0) fold.report('ignored', `phases frozen: ${frozen.join(', ')}`);
}

function removePhases(fold: Fold): void {
  const { event } = fold;
  if (event.phases && event.rounds.length > 0) return fold.report('ignored', 'phases frozen: rounds are paired');
  delete event.phases;
}

/** Sets what the paired rounds don't depend on yet, and lists what had to stay. */
function patchPhases(fold: Fold, phases: EventPhases, patch: Patch): string[] {
  const isPaired = fold.event.rounds.length > 0;
  const draw = isPaired && 'round 1 carries the draw';
  const knockout =
    (hasKnockout(fold.event) && 'the knockout is paired') || (fold.championId !== null && 'the event is completed');
  // Each entry is a reason or false. While a round robin runs, ko and advance are still open, but
  // first, brackets and drawId are not.
  const freezes = {
    first: isPaired && 'rounds are paired',
    ko: knockout,
    brackets: draw,
    drawId: draw,
    advance: knockout,
  };
  const isTeam = fold.event.format !== undefined;
  const keys = isTeam ? (['first', 'ko'] as const) : (['first', 'ko', 'brackets', 'drawId', 'advance'] as const);
  const frozen: string[] = [];
  for (const key of keys) {
    const value = patch[key];
    // Null and an absent key mean the same, so null for a key that isn't set is no change. As this
    // comes before the freeze test, sending a present value again stays silent.
    if (value === undefined || value === (phases[key] ?? null)) continue;
    if (freezes[key]) frozen.push(`${key} (${freezes[key]})`);
    else if (value === null) delete phases[key as 'drawId'];
    else Object.assign(phases, { [key]: value });
  }
  const unused = isTeam ? (['brackets', 'advance', 'drawId'] as const) : [];
  for (const key of unused) if (patch[key] !== undefined) frozen.push(`${key} (not used by a team event)`);
  return frozen;
}
