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

/** Computed when first asked for: a screen that shows no standings does not pay for them. */
function lazily<T>(compute: () => T): () => T {
  let known: { value: T } | null = null;
  return () => (known ??= { value: compute() }).value;
}

/** The open event as the screens see it: its folded state, where it stands with the cloud, and its actions. */
export function eventSession(context: DeskContext, event: OpenEvent) {
  const fold = event.log.getFold();
  const { tournament } = fold;
  const record = event.log.getRecord();
  const { ops, deletedAt = null } = record;
  const { deviceId } = context;
  const { actions, post } = event;
  const ranked = lazily(() => rankedOf(tournament));
  const notCounted = lazily(() => notCountedOf(fold, ops));
  const roundOneLost = lazily(() => lostRoundOne(fold, ops) !== null);
  const lostRounds = lazily(() => lostRoundsOf(fold, record));
  const conflicts = lazily(() => openConflictsOf(fold, ops, lostRounds()));
  const stepBackFixes = lazily(() => stepBackFixesOf(fold, ops, deviceId));
  const soloDesk = lazily(() => isSoloDesk(ops, deviceId));
  const soloRegistrar = lazily(() => isSoloRegistrar(ops, deviceId));
  const rivalChampion = lazily(() => rivalChampionOf(fold, ops));
  const knockoutChampion = lazily(() => knockoutChampionOf(tournament));
  const knockoutAdvanceable = lazily(() => isKnockoutAdvanceable(tournament));

  return {
    // The folded event
    tournament,
    get ranked() {
      return ranked();
    },
    audit: fold.audit,
    championId: fold.championId ?? null,
    completed: Boolean(fold.championId),
    ledger: fold.ledger,
    broadcast: fold.broadcast ?? null,
    steppedBack: fold.steppedBack ?? null,
    lastStepBack: fold.stepBacks?.at(-1) ?? null,
    pendingStepBack: pendingStepBackOf(fold, deviceId),
    get stepBackFixes() {
      return stepBackFixes();
    },
    get notCounted() {
      return notCounted();
    },
    get isRoundOneLost() {
      return roundOneLost();
    },
    get lostRounds() {
      return lostRounds();
    },
    get conflicts() {
      return conflicts();
    },
    /** This build cannot read every op of the event. */
    staleBundle: (fold.unknownOps ?? 0) > 0,
    get soloDesk() {
      return soloDesk();
    },
    get soloRegistrar() {
      return soloRegistrar();
    },
    tip: event.log.getTip(),
    whenStored: event.whenStored,
    matchEverPaired: (matchId: string) => wasEverPaired(event.log.getRecord().ops, matchId),
    matchGoneKind: (matchId: string) => matchGoneKindOf(event.log.getFold(), event.log.getRecord().ops, matchId),
    boardWriter: (matchId: string, board: number) =>
      event.log.getFold().boardWriters?.[matchId]?.[String(board)] ?? null,
    boardNoteStamps: () => event.log.getFold().noteStamps ?? {},
    confirmFinals: (matchId: string) => event.log.getFold().confirmFinals?.[matchId],
    get rivalChampionId() {
      return rivalChampion();
    },
    /** Whose title no other laptop disputes: it locks the final. */
    get settledChampionId() {
      return rivalChampion() === null ? fold.championId : null;
    },
    get knockoutChampion() {
      return knockoutChampion();
    },
    get knockoutAdvanceable() {
      return knockoutAdvanceable();
    },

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

    // Changes of the open event
    registerPlayer: actions.registerPlayer,
    registerPlayers: actions.registerPlayers,
    renamePlayer: actions.renamePlayer,
    setPlayerDecks: actions.setPlayerDecks,
    dropPlayer: actions.dropPlayer,
    undropPlayer: actions.undropPlayer,
    confirmRound1Decks: actions.confirmRound1Decks,
    updateConfig: actions.updateConfig,
    setPhases: actions.setPhases,
    shuffle: actions.shuffle,
    pairRound: actions.pairRound,
    unpairRound1: actions.unpairRound1,
    stepBackRound: actions.stepBackRound,
    bringRoundsBack: actions.bringRoundsBack,
    scoreDeltas: actions.scoreDeltas,
    judgeTeamNote: actions.judgeTeamNote,
    deskDelta: actions.deskDelta,
    enterFinish: actions.enterFinish,
    enterResult: actions.enterResult,
    assignTable: actions.assignTable,
    closeRound: actions.closeRound,
    startTopCut: actions.startTopCut,
    advanceKnockout: actions.advanceKnockout,
    setBroadcast: actions.setBroadcast,
    crownChampion: actions.crownChampion,
    team: actions.team,
    bracket: actions.bracket,
    soloPhases: actions.soloPhases,
  };
}
