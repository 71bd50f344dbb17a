import type { DeskContext } from './context/deskContext';
import {
  isSoloDesk,
  isSoloRegistrar,
  matchGoneKindOf,
  notCountedOf,
  openConflictsOf,
  pendingStepBackOf,
  rankedOf,
  stepBackFixesOf,
  wasEverPaired,
} from './log/eventFacts';
import type { OpenEvent } from './openEvent';
import { NO_TOP_TEAMS } from './publish/topTeamsStore';
import { isKnockoutAdvanceable, knockoutChampionOf } from '../../engine/bracket/nextKnockoutRounds';

/** Without an open event every action does nothing. */
const idle: unknown = new Proxy(() => undefined, { get: () => idle });

/** Computed when first asked for: a screen that shows no standings does not pay for them. */
function lazily<T>(compute: () => T): () => T {
  let known: { value: T } | null = null;
  return () => (known ??= { value: compute() }).value;
}

/** The open event as the screens see it: its folded state, where it stands with the cloud, and its actions. */
export function eventSession(context: DeskContext, event: OpenEvent | null) {
  const { cloudActive, orgId, orgChecked, isKnown, isAdmin, orgVerified, orgName, verificationRequested, accentColor } =
    context.account.getState();
  const fold = event?.log.getFold() ?? null;
  const tournament = fold?.tournament ?? null;
  const ops = event?.log.getRecord().ops ?? [];
  const { deviceId } = context;
  const ranked = lazily(() => (tournament ? rankedOf(tournament) : []));
  const notCounted = lazily(() => (fold ? notCountedOf(fold, ops) : []));
  const conflicts = lazily(() => (fold ? openConflictsOf(fold, ops) : []));
  const stepBackFixes = lazily(() => (fold ? stepBackFixesOf(fold, ops, deviceId) : []));
  const soloDesk = lazily(() => isSoloDesk(ops, deviceId));
  const soloRegistrar = lazily(() => isSoloRegistrar(ops, deviceId));
  const knockoutChampion = lazily(() => tournament && knockoutChampionOf(tournament));
  const knockoutAdvanceable = lazily(() => tournament !== null && isKnockoutAdvanceable(tournament));
  const actions = event?.actions ?? (idle as OpenEvent['actions']);
  const post = event?.post ?? (idle as OpenEvent['post']);

  return {
    // The folded event
    tournament,
    get ranked() {
      return ranked();
    },
    audit: fold?.audit ?? [],
    championId: fold?.championId ?? null,
    completed: Boolean(fold?.championId),
    ledger: fold?.ledger ?? [],
    broadcast: fold?.broadcast ?? null,
    steppedBack: fold?.steppedBack ?? null,
    lastStepBack: fold?.stepBacks?.at(-1) ?? null,
    pendingStepBack: fold && pendingStepBackOf(fold, deviceId),
    get stepBackFixes() {
      return stepBackFixes();
    },
    get notCounted() {
      return notCounted();
    },
    get conflicts() {
      return conflicts();
    },
    /** This build cannot read every op of the event. */
    staleBundle: (fold?.unknownOps ?? 0) > 0,
    get soloDesk() {
      return soloDesk();
    },
    get soloRegistrar() {
      return soloRegistrar();
    },
    tip: event?.log.getTip() ?? 0,
    whenStored: async () => (await event?.whenStored()) ?? false,
    matchEverPaired: (matchId: string) => event !== null && wasEverPaired(event.log.getRecord().ops, matchId),
    matchGoneKind: (matchId: string) =>
      event && matchGoneKindOf(event.log.getFold(), event.log.getRecord().ops, matchId),
    boardWriter: (matchId: string, board: number) =>
      event?.log.getFold().boardWriters?.[matchId]?.[String(board)] ?? null,
    boardNoteStamps: () => event?.log.getFold().noteStamps ?? {},
    confirmFinals: (matchId: string) => event?.log.getFold().confirmFinals?.[matchId],
    get knockoutChampion() {
      return knockoutChampion();
    },
    get knockoutAdvanceable() {
      return knockoutAdvanceable();
    },

    // The cloud
    statsWriteFailed: event?.banner.getText() ?? null,
    deletedInCloud: event?.log.getRecord().deletedAt ?? null,
    /** Changes of this laptop that the cloud does not take. */
    refusedOps: event?.sync.getRefusedOps() ?? [],
    syncTroubleSince: event?.sync.getTroubleSince() ?? null,
    syncEnabled: cloudActive && orgId !== null,
    cloudEnabled: cloudActive && orgId !== null,
    /** Whose console this is shows in a moment. */
    isAccountUnread: cloudActive && !orgChecked,
    playerMode: cloudActive && orgChecked && isKnown && !isAdmin && !orgVerified,
    orgVerified,
    orgId,
    orgName,
    accentColor,
    verificationRequested,
    isAdmin,

    // The ranking of teams
    topTeams: event?.getTopTeams() ?? NO_TOP_TEAMS,
    officialTeams: event?.officialTeams ?? (idle as OpenEvent['officialTeams']),

    // What the judges' panel tells the desk
    deviceId,
    judges: context.judges,
    races: context.races,
    liveNow: context.liveNow,

    // The board post
    boardPost: event?.post.getPost() ?? null,
    goLive: post.goLive,
    listExpected: post.listExpected,
    checkinExpected: post.checkinExpected,
    preregStatus: post.preregStatus,
    setPreregLock: post.setPreregLock,
    eventTeams: post.eventTeams,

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
