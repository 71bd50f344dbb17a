/*
 * Applies the ops that change an event's configuration, crown its champion, set the broadcast
 * stage or award points. A handler first compares what the op was built on with the event as it
 * stands, and a refusal goes to the audit instead of into the state. A configuration update passes
 * through configRefusal, keepFormat and keepShape, which may refuse it or put single settings
 * back, before it replaces the old configuration. Beside it, `fold.chosen` remembers settings that
 * were overwritten without the organizer choosing so; effectiveConfig later reads them to rebuild
 * the organizer's own configuration.
 */
import type { EventConfig } from '../model/event';
import { hasKnockout } from '../model/findInEvent';
import { knockoutDraw } from '../ops/builtOnMarker';
import type { Payload } from '../ops/formats';
import { isFinalBestOf5, teamFinalMatch } from '../team/boardRules';
import {
  drawMismatch,
  rankRuleMismatch,
  roundOneMismatch,
  roundOneStaleness,
  stepBackStaleness,
} from './builtOnChecks';
import type { ChosenConfig, Fold, OpHandlers } from './fold';

export const configOps = {
  UPDATE_CONFIG: updateConfig,
  CROWN_CHAMPION: crownChampion,
  SET_BROADCAST: setBroadcast,
  AWARD_POINTS: awardPoints,
} satisfies Partial<OpHandlers>;

const CUT_CONFIG_KEYS = ['topCut', 'autoTopCut', 'placements'] as const;
/**
 * Placements isn't among these, so an update built without the phase can still change it.
 */
const ROUND_ROBIN_KEYS = ['swissRounds', 'topCut', 'autoTopCut', 'elimination'] as const;

function updateConfig(fold: Fold, update: Payload<'UPDATE_CONFIG'>): void {
  const { event } = fold;
  const { round, team, config, cutFallback } = update;
  if (team && !event.format) return fold.report('ignored', 'team config ignored — this is not a team event');
  const mismatch = roundOneMismatch(event, update.r1);
  if (mismatch) return fold.report('ignored', `config ignored — ${mismatch}`);
  // The update waits under the round's id without passing the checks below. An order already held
  // for that round stays, while a configuration held earlier is replaced.
  if (round && !team) {
    fold.heldStarts.set(round, { ...fold.heldStarts.get(round), config });
    return;
  }
  const refusal = configRefusal(fold, update);
  if (refusal) return fold.report('ignored', refusal);

  const old = event.config;
  const merged = keepShape(fold, keepFormat(fold, config, update.ph), config.bracketOnly);
  // Null has already been reported by keepShape.
  if (!merged) return;
  event.config = merged;
  fold.chosen = mergeChosen(fold.chosen, old, merged, cutFallback === true);
}

/** A desk may have sent the whole configuration without knowing the event's format by now. */
function configRefusal({ event, concurrency, op }: Fold, { config, ph }: Payload<'UPDATE_CONFIG'>): string | null {
  const { format, phases, rounds } = event;
  const switchesOn = config.bracketOnly === true && event.config.bracketOnly !== true;
  if (switchesOn && !format && rounds.length === 0 && concurrency.yielded.has(op.opId)) {
    return 'format change ignored — another desk paired Swiss round 1';
  }
  if (ph && !phases && rounds.length > 0) {
    return 'config ignored — built for a format this event does not play (its rounds are paired)';
  }
  // Null says that the maker saw no first phase; undefined says nothing about it, and such an
  // update goes on to keepFormat, which holds back single settings.
  if (ph === null && phases) {
    return 'config ignored — built for the event without its first phase (the switch back lost to round 1)';
  }
  if (switchesOn && phases) return 'format change ignored — the event plays a first phase (clear it first)';
  return null;
}

/** What the first phase owns stays, unless the new configuration was built for that phase. */
function keepFormat(fold: Fold, config: EventConfig, ph: string | null | undefined): EventConfig {
  const { phases, format, config: old } = fold.event;
  if (!phases || ph === phases.first) return config;
  const built = "config not built for this event's format (an older console?)";
  if (phases.first === 'swiss') {
    if (config.swissRounds === old.swissRounds) return config;
    fold.report('ignored', `Swiss round count kept — ${built}`);
    return { ...config, swissRounds: old.swissRounds };
  }
  // Only settings that differ are held back and named. With topCut 4 to 8, elimination single to
  // double and placements 3 to 5, the first two stay as they were and placements becomes 5. A team
  // event keeps none of them back.
  const kept = format ? [] : ROUND_ROBIN_KEYS.filter((key) => config[key] !== old[key]);
  if (kept.length === 0) return config;
  fold.report('ignored', `round robin's ${kept.join(', ')} kept — ${built}`);
  return withKeys(config, old, kept);
}

/** Whether the event is a straight bracket is settled once rounds are paired. Null: nothing of the change applies. */
function keepShape(fold: Fold, config: EventConfig, wanted: boolean | undefined): EventConfig | null {
  const { format, rounds, config: old } = fold.event;
  const wasStraight = old.bracketOnly === true;
  if (!wasStraight && wanted === undefined) return config;
  const isPaired = rounds.length > 0;
  // An update that leaves bracketOnly out never conflicts. Once rounds are paired in an event
  // without a format, an explicit false does, even if the event isn't straight, and the whole
  // update is dropped. With a format only the shape is refused and the rest goes on.
  if (isPaired && wanted !== undefined && (wanted !== wasStraight || (!format && !wanted))) {
    fold.report('ignored', 'format change ignored — rounds are paired');
    if (!format) return null;
  }
  const straight = isPaired ? wasStraight : (wanted ?? wasStraight);
  const shaped = withBracketOnly(config, straight);
  // A running straight bracket keeps its cut and elimination: an update to topCut 8 and placements
  // 5 leaves a topCut of 4 but does set placements.
  return straight && isPaired && !format ? withKeys(shaped, old, ['topCut', 'elimination', 'autoTopCut']) : shaped;
}

/** A copy whose given keys are those of `source`; what `source` doesn't have goes. */
export function withKeys(config: EventConfig, source: ChosenConfig, keys: readonly (keyof EventConfig)[]): EventConfig {
  const copy: ChosenConfig = { ...config };
  for (const key of keys) {
    if (source[key] === undefined) delete copy[key];
    else Object.assign(copy, { [key]: source[key] });
  }
  return copy as EventConfig;
}

/** A copy that is a straight bracket, or has no such key at all. */
export function withBracketOnly(config: EventConfig, straight: boolean): EventConfig {
  return withKeys(config, straight ? { bracketOnly: true } : {}, ['bracketOnly']);
}

/** The organizer's own setting stays known while the fold overwrites it, and no longer once it is set again. */
function mergeChosen(chosen: ChosenConfig, old: EventConfig, next: EventConfig, cutFallback: boolean): ChosenConfig {
  if (cutFallback) {
    // Only the first fallback is remembered, or a second one would store the fallback's value as
    // the organizer's. The test is for the key, since the remembered value may itself be
    // undefined.
    const isNew = !('elimination' in chosen) && old.elimination !== next.elimination;
    return isNew ? { ...chosen, elimination: old.elimination } : chosen;
  }
  // With 8 remembered behind an overwritten topCut of 4, an update that still says 4 keeps the 8,
  // and one that says 6 forgets it.
  const kept = Object.entries(chosen).filter(
    ([key]) => old[key as keyof EventConfig] === next[key as keyof EventConfig],
  );
  return Object.fromEntries(kept);
}

/** A straight bracket's start sets the cut to its entrants. */
export function rememberChosenCut(fold: Fold, before: EventConfig): void {
  for (const key of CUT_CONFIG_KEYS) {
    if (!(key in fold.chosen) && before[key] !== fold.event.config[key]) {
      fold.chosen = { ...fold.chosen, [key]: before[key] };
    }
  }
}

export function restoreChosenCut(fold: Fold): void {
  const keys = CUT_CONFIG_KEYS.filter((key) => key in fold.chosen);
  fold.event.config = withKeys(fold.event.config, fold.chosen, keys);
  // Once forgotten, the settings can be remembered afresh at the next start.
  for (const key of keys) delete fold.chosen[key];
}

function crownChampion(fold: Fold, crown: Payload<'CROWN_CHAMPION'>): void {
  const reason = crownRefusal(fold, crown);
  if (reason) return fold.report('structural_conflict', `crown refused — ${reason}`);
  fold.championId = crown.playerId;
  // The first crown that names a draw settles it if none is known yet; later crowns are compared
  // with it.
  fold.knockoutDraw ??= crown.kd;
}

function crownRefusal(fold: Fold, crown: Payload<'CROWN_CHAMPION'>): string | null {
  const { event } = fold;
  const { playerId, r1, kd } = crown;
  // The first round of a team event can come back, and the crown may be all that tells of it.
  const standing = event.format ? (fold.knockoutDraw ?? kd) : knockoutDraw(event);
  const mismatch = roundOneMismatch(event, r1) ?? drawMismatch(standing, kd);
  if (mismatch || !event.format) return mismatch;
  if (!hasKnockout(event)) return rankRuleMismatch(event, crown);
  if (!isFinalBestOf5(event.format)) return null;
  const final = teamFinalMatch(event);
  // The crowned player must also be the winner, so a finished final doesn't let the loser be
  // crowned.
  const isDecided = final?.status === 'final' && final.winnerId === playerId;
  return isDecided ? null : 'the best-of-5 final is not decided';
}

function setBroadcast(fold: Fold, broadcast: Payload<'SET_BROADCAST'>): void {
  const { stage, ph, after, sb } = broadcast;
  const { phases } = fold.event;
  const cause = phases ? 'an older console?' : 'its format was changed';
  // The first reason found is the one reported. Without phases `ph` has to be undefined, so a
  // broadcast that names 'rr' is refused there.
  const reason =
    (phases?.ko === false && 'this event has no knockout') ||
    (ph !== phases?.first && `not built for this event's format (${cause})`) ||
    rankRuleMismatch(fold.event, broadcast) ||
    stepBackStaleness(fold, after, sb) ||
    roundOneStaleness(fold, broadcast);
  if (reason) return fold.report('structural_conflict', `broadcast '${stage}' refused — ${reason}`);
  fold.broadcast = stage;
}

function awardPoints(fold: Fold, { playerId, points, reason, r1 }: Payload<'AWARD_POINTS'>): void {
  const mismatch = roundOneMismatch(fold.event, r1);
  if (mismatch) return fold.report('ignored', `points ignored — ${mismatch}`);
  // Each award adds an entry, and negative points are entered like others.
  fold.ledger.push({ playerId, points, reason });
}
