/*
 * Changes the shape of an event before its first round, and starts or takes back a straight
 * bracket, by appending operations to the event log. Both switches pass through changeFormat,
 * which turns away team events and started ones before their own logic runs. Starting a bracket
 * ties seeds, settings and pairing together with one new round id, so that undoing needs only the
 * round to be unpaired. The cut that was set before leaving Swiss is held in the closure and links
 * successive shape changes.
 */
import { bracketPlacements, cutPlacements } from '../../../../engine/bracket/bracketPlacements';
import { firstRoundPairings } from '../../../../engine/bracket/bracketSeedOrder';
import { eliminationMode } from '../../../../engine/bracket/eliminationMode';
import { previewBracket } from '../../../../engine/bracket/previewBracket';
import { isInPlay } from '../../../../engine/fold/roundOps';
import { TIEBREAK_KEYS, type EventConfig, type EventState } from '../../../../engine/model/event';
import { isWinnersRoundOne } from '../../../../engine/model/findInEvent';
import { activeEntryIds } from '../../../../engine/pairing/drawGroups';
import { eventShape } from '../../../../engine/pairing/eventShape';
import { formatShape, ROUND_ROBIN_TIEBREAKERS, type SoloShape } from '../../../../engine/presets/soloDefaults';
import { isRoundRobinGroups } from '../../../../engine/standings/roundRobinGroups';
import { createActionLock, type ActionLock } from '../actionLock';
import type { EventActor } from '../../log/eventActor';
import { guardAction } from '../guardAction';
import { unlessStale } from '../staleAnswers';
import { randomDrawId } from '../../../../engine/pairing/randomDrawId';

const STARTED_TEXT = 'The event has started (another desk may have paired round 1) — its format can no longer change.';
const TEAM_TEXT = 'This is a team event.';

/** Null when done, "sync-failed", or a sentence for the organizer. */
export type SwitchResult = string | null;

type SwitchOptions = {
  actor: EventActor;
  updateConfig: (config: EventConfig) => void;
  lockPreregistration: () => void;
};

/** The shape of a 1v1 event can change until its first round exists: Swiss, round robin or a straight bracket. */
export function createFormatSwitches({ actor, updateConfig, lockPreregistration }: SwitchOptions) {
  const { newId, random } = actor.context;
  // Starting a bracket and changing its shape share this lock; the round robin switch has a
  // separate one.
  const bracketLock = createActionLock();
  const phasesLock = createActionLock();
  /** The cut that a switch away from Swiss replaced. */
  let formerCut: Pick<EventConfig, 'topCut' | 'autoTopCut'> | null = null;

  type FormatSwitch = { name: 'bracket.setShape' | 'soloPhases.setRoundRobin'; lock: ActionLock; force?: boolean };
  // The checks sit inside the guarded callback and judge the event handed to it. The team check
  // comes first, so a team event with rounds is still answered as a team event.
  const changeFormat = (guard: FormatSwitch, change: (event: EventState) => SwitchResult) =>
    guardAction({ actor, ...guard }, (event) => {
      if (event.format) return TEAM_TEXT;
      return event.rounds.length > 0 ? STARTED_TEXT : change(event);
    });

  async function start(order: string[], { force = false } = {}): Promise<SwitchResult> {
    const guard = {
      actor,
      lock: bracketLock,
      force,
      busy: 'Already starting — one moment.',
      name: 'bracket.start' as const,
      // Preregistration is locked as the start begins, and only while the cloud is active.
      onBegin: () => actor.isCloudActive() && lockPreregistration(),
    };
    return guardAction(guard, (event) => {
      if (event.format) return TEAM_TEXT;
      if (event.rounds.length > 0) return 'The bracket has already started (another desk may have started it).';
      if (eventShape(event).first !== 'bracket') {
        return 'The format changed on another desk — check it again, then start.';
      }
      const active = activeEntryIds(event);
      // Equal length plus every active id being present makes the order a permutation of the
      // roster, as long as active ids are distinct. For a roster of A and B, an order of A, A has
      // the right length but lacks B and is refused. The sequence itself is free, since it is the
      // seeding.
      if (active.length !== order.length || !active.every((id) => order.includes(id))) {
        return 'The roster changed on another desk — check the bracket preview again, then start.';
      }
      // The preview also settles which elimination applies, and that value is what gets stored and
      // paired below.
      const { problem, elimination } = previewBracket(event);
      if (problem) return problem;

      // This one id is carried by all three operations and is what binds the seeds and settings to
      // the round.
      const round = newId();
      const placements = bracketPlacements(event.config, order.length, elimination);
      // A straight bracket waits with a cut of 0; only now does the cut become the field size, for
      // example 8 for eight players.
      const config = {
        ...event.config,
        bracketOnly: true,
        topCut: order.length,
        autoTopCut: false,
        elimination,
        placements,
      };
      // The fold holds order and configuration back until the round itself stands.
      actor.append('RESEED', { order, round });
      actor.append('UPDATE_CONFIG', { config, round });
      // A seed without an opponent has a null second player and becomes a bye. The winners label
      // is added for double elimination only, and blind is true only for a forced start with the
      // cloud active.
      actor.append('PAIR_ROUND', {
        roundId: round,
        roundNumber: 1,
        stage: 'knockout',
        ...(elimination === 'double' && { bracket: 'winners' }),
        pairings: firstRoundPairings(order).map((pair) => ({
          matchId: newId(),
          ...pair,
          isBye: pair.playerBId === null,
        })),
        ...actor.marker(event),
        blind: actor.isCloudActive() && force,
      });
      return null;
    });
  }

  function undoStart(): SwitchResult {
    const { tournament: event, championId } = actor.log.getFold();
    if (championId) return 'The event is finished.';
    const [round] = event.rounds;
    // The length is tested first, so the round is looked at only when it exists.
    const isFirstOnly = event.rounds.length === 1 && isWinnersRoundOne(round!);
    if (!isFirstOnly) return 'Only the first round can be taken back, before any later round exists.';
    if (round!.matches.some(isInPlay)) {
      return 'A first-round match has already started — the bracket can no longer be taken back.';
    }
    // The earlier settings need no operation of their own: they were replaced only on behalf of
    // this round, so they show again once it is gone.
    actor.append('UNPAIR_ROUND', { roundId: round!.id, bracket: true });
    return null;
  }

  function leaveRoundRobin({ config, phases }: EventState) {
    // Joined as text, the chains compare entry by entry and in order. Only the untouched round
    // robin chain is swapped for the default keys; a chain somebody arranged is kept.
    const isUsualChain = String(config.tiebreakerChain) === String(ROUND_ROBIN_TIEBREAKERS);
    const tiebreakerChain = isUsualChain ? [...TIEBREAK_KEYS] : config.tiebreakerChain;
    // The cut survives only if the round robin led into a knockout; otherwise it drops to 0.
    const topCut = phases?.ko ? config.topCut : 0;
    actor.append('SET_PHASES', { patch: { first: null } });
    actor.append('UPDATE_CONFIG', { config: { ...config, tiebreakerChain, autoTopCut: false, topCut }, ph: null });
  }

  const setShape = (shape: SoloShape, { force }: { force?: boolean } = {}) =>
    changeFormat({ name: 'bracket.setShape', lock: bracketLock, force }, (event) => {
      // Another desk may have made it a round robin since the organizer chose.
      if (isRoundRobinGroups(event)) leaveRoundRobin(event);
      // Leaving the round robin may just have appended operations, so the settings are read again
      // instead of being taken from the callback's event.
      const { config } = actor.getEvent();
      const current = formatShape(config);
      // Swiss with a double elimination knockout already has the requested shape, yet must go on
      // so that elimination is set back to single.
      const isSwissWithDouble = shape === 'swiss' && eliminationMode(config) === 'double';
      if (current === shape && !isSwissWithDouble) return null;
      // Remembered only on the way out of Swiss, so going on from single to double does not
      // overwrite the cut with the bracket's 0.
      if (current === 'swiss' && shape !== 'swiss') {
        formerCut = { topCut: config.topCut, autoTopCut: config.autoTopCut };
      }
      if (shape === 'single' || shape === 'double') {
        updateConfig({ ...config, bracketOnly: true, topCut: 0, autoTopCut: false, elimination: shape });
        return null;
      }
      const usualCut = { autoTopCut: true, topCut: config.topCut > 0 ? config.topCut : 8 };
      // An event that goes from Swiss with an automatic cut of 4 to single and back gets exactly
      // that cut again. With nothing remembered, a positive cut is kept, a cut of 0 becomes 8, and
      // the automatic cut is turned on.
      const keptCut = current === 'swiss' ? { topCut: config.topCut, autoTopCut: config.autoTopCut } : formerCut;
      const cut = shape === 'swiss_only' ? { autoTopCut: false, topCut: 0 } : (keptCut ?? usualCut);
      const placements = cutPlacements(cut.topCut, config.placements);
      updateConfig({ ...config, ...cut, elimination: 'single', bracketOnly: false, placements });
      return null;
    });

  const setRoundRobin = (on: boolean, { force, ko }: { force?: boolean; ko?: boolean } = {}) =>
    changeFormat({ name: 'soloPhases.setRoundRobin', lock: phasesLock, force }, (event) => {
      const { config, phases } = event;
      const cut = config.topCut > 0 ? config.topCut : 8;
      // Placements are held between 3 and the cut: 8 stays 8 with a cut of 16 and becomes 4 with a
      // cut of 4. The lower bound wins, so a cut of 2 still gives 3.
      const cutFor = (hasKnockout: boolean) => ({
        topCut: hasKnockout ? cut : 0,
        placements: hasKnockout ? Math.max(3, Math.min(config.placements ?? 3, cut)) : 3,
      });
      if (isRoundRobinGroups(event)) {
        if (on) {
          // For an existing round robin only a different knockout choice counts as a change;
          // anything else appends nothing.
          if (ko === undefined || ko === phases?.ko) return null;
          actor.append('SET_PHASES', { patch: { ko } });
          actor.append('UPDATE_CONFIG', { config: { ...config, ...cutFor(ko) } });
          return null;
        }
        leaveRoundRobin(event);
        return null;
      }
      if (!on) return null;
      // Without an explicit choice the knockout follows the current settings: a positive or
      // automatic cut keeps it, a cut of 0 or a straight bracket leaves it off.
      const hasKnockout = ko ?? (!config.bracketOnly && (config.topCut > 0 || config.autoTopCut === true));
      const plain = config.bracketOnly ? { ...config, bracketOnly: false } : config;
      // The straight bracket flag is cleared by an operation of its own, ahead of the phases.
      if (config.bracketOnly) actor.append('UPDATE_CONFIG', { config: plain });
      const drawId = randomDrawId(random);
      actor.append('SET_PHASES', { patch: { first: 'rr', ko: hasKnockout, brackets: 1, drawId } });
      actor.append('UPDATE_CONFIG', {
        config: {
          ...plain,
          tiebreakerChain: [...ROUND_ROBIN_TIEBREAKERS],
          ghostPlayer: false,
          autoTopCut: false,
          elimination: 'single',
          ...cutFor(hasKnockout),
        },
        ph: 'rr',
      });
      return null;
    });

  // Undoing is synchronous and takes no lock; it is wrapped in unlessStale, whereas the other
  // actions go through guardAction.
  return {
    bracket: { start, undoStart: () => unlessStale(actor, 'bracket.undoStart', undoStart), setShape },
    soloPhases: { setRoundRobin },
  };
}

/**
 * Derived from the factory's return value, so these types follow whenever an action's signature
 * changes.
 */
export type BracketActions = ReturnType<typeof createFormatSwitches>['bracket'];
export type SoloPhaseActions = ReturnType<typeof createFormatSwitches>['soloPhases'];
