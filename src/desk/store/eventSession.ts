import { newestEvent } from './actions/guardAction';
import type { DeskContext } from './context/deskContext';
import {
  isSoloDesk,
  isSoloRegistrar,
  lostRoundsOf,
  matchGoneKindOf,
  notCountedOf,
  openConflictsOf,
  pendingStepBackOf,
  rankedOf,
  rivalChampionOf,
  stepBackFixesOf,
  wasEverPaired,
} from './log/eventFacts';
import type { OpenEvent } from './openEvent';
import { lostRoundOne } from '../../engine/salvage/lostRoundOne';
import { isKnockoutAdvanceable, knockoutChampionOf } from '../../engine/bracket/nextKnockoutRounds';

/** Each fact is computed when first asked for: a screen that shows no standings does not pay for them. */
function lazily<Facts extends object>(compute: { [Name in keyof Facts]: () => Facts[Name] }): Readonly<Facts> {
  const facts = {} as Facts;
  for (const name in compute) {
    let known: { value: Facts[typeof name] } | null = null;
    Object.defineProperty(facts, name, { get: () => (known ??= { value: compute[name]() }).value, enumerable: true });
  }
  return facts;
}

/** The open event as the screens see it: its folded state, where it stands with the cloud, and its actions. */
export function eventSession(context: DeskContext, event: OpenEvent) {
  const fold = event.log.getFold();
  const { tournament } = fold;
  const record = event.log.getRecord();
  const { ops, deletedAt = null } = record;
  const { deviceId } = context;
  const { post } = event;

  const facts = lazily({
    ranked: () => rankedOf(tournament),
    stepBackFixes: () => stepBackFixesOf(fold, ops, deviceId),
    notCounted: () => notCountedOf(fold, ops),
    isRoundOneLost: () => lostRoundOne(fold, ops) !== null,
    lostRounds: () => lostRoundsOf(fold, record),
    conflicts: () => openConflictsOf(fold, ops, lostRoundsOf(fold, record)),
    soloDesk: () => isSoloDesk(ops, deviceId),
    soloRegistrar: () => isSoloRegistrar(ops, deviceId),
    rivalChampionId: () => rivalChampionOf(fold, ops),
    /** Whose title no other laptop disputes: it locks the final. */
    settledChampionId: () => (rivalChampionOf(fold, ops) === null ? fold.championId : null),
    knockoutChampion: () => knockoutChampionOf(tournament),
    knockoutAdvanceable: () => isKnockoutAdvanceable(tournament),
  });

  // Spread, all facts would be computed.
  return Object.assign(facts, {
    // The folded event
    tournament,
    audit: fold.audit,
    championId: fold.championId ?? null,
    completed: Boolean(fold.championId),
    ledger: fold.ledger,
    broadcast: fold.broadcast ?? null,
    steppedBack: fold.steppedBack ?? null,
    lastStepBack: fold.stepBacks?.at(-1) ?? null,
    pendingStepBack: pendingStepBackOf(fold, deviceId),
    /** This build cannot read every op of the event. */
    staleBundle: (fold.unknownOps ?? 0) > 0,
    tip: event.log.getTip(),
    whenStored: event.whenStored,
    matchEverPaired: (matchId: string) => wasEverPaired(event.log.getRecord().ops, matchId),
    matchGoneKind: (matchId: string) => matchGoneKindOf(event.log.getFold(), event.log.getRecord().ops, matchId),
    boardWriter: (matchId: string, board: number) =>
      event.log.getFold().boardWriters?.[matchId]?.[String(board)] ?? null,
    boardNoteStamps: () => event.log.getFold().noteStamps ?? {},
    confirmFinals: (matchId: string) => event.log.getFold().confirmFinals?.[matchId],

    // The cloud
    statsWriteFailed: event.banner.getText(),
    deletedInCloud: deletedAt,
    /** Changes of this laptop that the cloud does not take. */
    refusedOps: event.sync.getRefusedOps(),
    syncTroubleSince: event.sync.getTroubleSince(),

    /** A guest made it: it stays on this laptop until the account takes it. */
    isUnclaimed: event.whose() === 'unclaimed',
    saveInAccount: event.saveInAccount,

    // The ranking of teams
    topTeams: event.getTopTeams(),
    officialTeams: event.officialTeams,

    // What the judges' panel tells the desk
    deviceId,
    judges: context.judges,
    races: context.races,
    liveNow: context.liveNow,

    // The board post
    boardPost: post.getPost(),
    goLive: post.goLive,
    listExpected: post.listExpected,
    checkinExpected: post.checkinExpected,
    preregStatus: post.preregStatus,
    setPreregLock: post.setPreregLock,
    eventTeams: post.eventTeams,

    /** For what is saved on it; it waits for the other desks a moment only. */
    newestEvent: () => newestEvent(event.actor),

    ...event.actions,
  });
}
