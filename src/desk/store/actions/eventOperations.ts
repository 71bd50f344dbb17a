/*
 * Builds the operations that change one event, all around the same actor. Each reads the current
 * event where it needs to, makes a payload and appends it to the log; state is not changed
 * directly here. Calls to the organization's list run beside the log, and their failures are
 * dropped, so registering and renaming also work without a network. Results take a longer way:
 * enterResult goes through guardResult, which may sync first and refuse.
 */
import { cutText } from '../../../shared/cutText';
import { checkPayload, type PayloadDraft } from '../../../engine/ops/formats';
import {
  GHOST_ID,
  PENALTY_POINTS,
  type EntryDeck,
  type EventConfig,
  type EventState,
  type FinishCounts,
  type FinishType,
  type Side,
} from '../../../engine/model/event';
import { findMatch } from '../../../engine/model/findInEvent';
import { isValidFinishPoints } from '../../../engine/ops/matchPoints';
import { formatRuleStamps } from '../../../engine/ops/builtOnMarker';
import { swissStageRounds } from '../../../engine/pairing/eventShape';
import { placeRuleOpIfNeeded } from '../../../engine/presets/teamRuleOps';
import { openRoundRobinMatches } from '../../../engine/team/openRoundRobinMatches';
import type { EventActor } from '../log/eventActor';
import type { NewOp } from '../log/eventLog';
import { guardResult } from './guardResult';
import { newDeskTap } from './newDeskTap';
import { registrationTime } from './registrationTime';
import { tryAgain } from '../../../shared/tryAgain';

/**
 * Milliseconds that tryAgain gets for adding a player to the organization's list. The registration
 * itself doesn't wait for them.
 */
const PLAYER_ROW_WAITS_MS = [0, 800, 3000];

export type EntryAccount = { handle: string; avatarUrl?: string | null; auraColor?: string | null };
export type NewEntry = { displayName: string; account?: EntryAccount };

/**
 * Either takes back an earlier tap or scores a new one; deskDelta tells them apart by the presence
 * of undoOf.
 */
export type DeskTap = { undoOf: string } | { side: Side; finish: FinishType | 'penalty' };

export type ResultOptions = {
  reopen?: boolean;
  release?: boolean;
  claim?: { id: string; name: string };
  claimOnly?: boolean;
  /** The final confirmation that this final carries, or that a reopening takes back. */
  fc?: string;
  uf?: string;
};

/**
 * Missing or empty values leave their key out entirely, so the payload carries no undefined or
 * null fields.
 */
const accountFields = (account?: EntryAccount) => ({
  ...(account && { accountHandle: account.handle }),
  ...(account?.avatarUrl && { avatarUrl: account.avatarUrl }),
  ...(account?.auraColor && { auraColor: account.auraColor }),
});

/** The plain changes of an event: each checks the event of now and appends an op; the fold settles what conflicts. */
export function createEventOperations(actor: EventActor) {
  const { context, log } = actor;
  const { cloud, newId, time } = context;

  /** Whose list of players a new one joins. */
  const organization = () => (actor.isCloudActive() ? actor.getOrgId() : null);
  // The ghost is not an entry and must not use up a seed.
  const entryCount = (event: EventState) => event.players.filter((player) => player.id !== GHOST_ID).length;

  /** What the roster keeps of a player. Who comes with an account also joins the organization's list, in the background. */
  function enroll(displayName: string, seed: number, entryAccount?: EntryAccount, knownId?: string) {
    // The organization is null while the cloud is inactive, and then no row is created there.
    const orgId = organization();
    const playerId = knownId ?? newId();
    // Only somebody with an account and no known id is new to the organization. The row there gets
    // the same playerId as the roster, which keeps the two linked.
    const isNewAccount = !knownId && entryAccount !== undefined && orgId !== null;
    if (isNewAccount) {
      void tryAgain(time, PLAYER_ROW_WAITS_MS, () => cloud.createOrgPlayer(orgId, displayName, playerId)).catch(
        () => {},
      );
    }
    // Spreading a falsy value adds nothing, so a walk-in without an account gets no registered key
    // rather than false.
    const registered = (knownId || isNewAccount) && { registered: true };
    return { playerId, displayName, seed, ...registered, ...accountFields(entryAccount) };
  }

  /** Writes the crown; whoever calls it has looked at the newest view. */
  function crown(playerId: string, event: EventState) {
    const { r1, kd } = actor.marker(event);
    if (event.format) {
      // The rule goes into the log ahead of the crown, so that whoever replays the ops meets it
      // first.
      const rule = placeRuleOpIfNeeded(event);
      if (rule) actor.append(rule.type, rule.payload);
      actor.append('CROWN_CHAMPION', { playerId, kd, ...formatRuleStamps(event) });
    } else {
      // Only a missing setting falls back to 4; a configured 0 is kept. Points are awarded here
      // alone, not in events with a format.
      const points = event.config.championshipPoints ?? 4;
      actor.append('CROWN_CHAMPION', { playerId, r1, kd });
      actor.append('AWARD_POINTS', { playerId, points, reason: 'champion', r1 });
    }
  }

  return {
    crown,

    registerPlayer(
      name: string,
      playerId?: string,
      entryAccount?: EntryAccount,
      decks?: EntryDeck[],
      personKey?: string,
    ) {
      const payload = {
        ...enroll(name, entryCount(actor.getEvent()) + 1, entryAccount, playerId),
        ...(decks?.length && { decks }),
        ...(personKey && { personKey }),
      };
      // The time comes from registrationTime rather than the bare clock, so a slow laptop can't
      // place the new entry before older ones.
      actor.appendMany([{ type: 'REGISTER_PLAYER', payload, wallClock: registrationTime(actor) }]);
    },

    async registerPlayers(entries: NewEntry[]): Promise<number> {
      // Counted once for the whole batch, since nothing is appended until all payloads exist.
      // Three entries added to five players get the seeds 6, 7 and 8, and share one time.
      const first = entryCount(actor.getEvent()) + 1;
      const wallClock = registrationTime(actor);
      const payloads = entries.map((entry, index) => enroll(entry.displayName, first + index, entry.account));
      actor.appendMany(payloads.map((payload): NewOp => ({ type: 'REGISTER_PLAYER', payload, wallClock })));
      return entries.length;
    },

    renamePlayer(playerId: string, newName: string) {
      // The log comes first and decides the name; the organization's list follows in the
      // background. The ghost's name stays in this event.
      actor.append('RENAME_PLAYER', { playerId, newName });
      const orgId = organization();
      if (orgId && playerId !== GHOST_ID) void cloud.renameOrgPlayer(orgId, playerId, newName).catch(() => {});
    },

    setPlayerDecks: (playerId: string, decks: EntryDeck[]) =>
      void actor.append('SET_PLAYER_DECKS', { playerId, decks }),

    dropPlayer(playerId: string) {
      const event = actor.getEvent();
      // Counted on the event from before the drop, so the new op can't influence the answer.
      const hasMatchesLeft = openRoundRobinMatches(event, playerId) > 0;
      // The number of Swiss stage rounds so far. It is 0 before the first pairing, so a drop has
      // to be told by comparing with null, not by truthiness.
      actor.append('DROP_PLAYER', { playerId, droppedRound: swissStageRounds(event).length });
      // In a round robin the opponents still to come win without playing.
      if (hasMatchesLeft) actor.append('WALKOVER', { playerId, on: true });
    },
    undropPlayer: (playerId: string) => void actor.append('DROP_PLAYER', { playerId, droppedRound: null }),

    confirmRound1Decks(playerId: string, swapped: boolean) {
      const { tournament: event, championId } = log.getFold();
      // The length is compared first, which is why the first round can be read without a check.
      const isRoundOne = event.rounds.length === 1 && event.rounds[0]!.stage === 'swiss';
      if (!championId && !event.format && isRoundOne) actor.append('CONFIRM_ROUND1_DECKS', { playerId, swapped });
    },

    /** Settings that the fold would refuse are not taken on this laptop either. */
    updateConfig(config: EventConfig, { team = false } = {}) {
      // The two marks exclude each other: a team change is never marked as yielding, even when
      // bracketOnly is set.
      const payload = { config, ...(team ? { team: true as const } : config.bracketOnly && { yields: true as const }) };
      if (log.isDeleted() || !checkPayload('UPDATE_CONFIG', payload)) return;
      actor.append('UPDATE_CONFIG', payload);
      // Any explicit bracketOnly, false included, stops here: the op is in the log, but the header
      // keeps its old config.
      if (config.bracketOnly !== undefined) return;
      log.setHeader({ ...log.getRecord().base, config });
      actor.sync.syncSoon(false);
    },

    setPhases: (patch: PayloadDraft<'SET_PHASES'>['patch']) => actor.append('SET_PHASES', { patch }),
    assignTable: (matchId: string, tableNo: number | null) => actor.append('ASSIGN_TABLE', { matchId, tableNo }),
    closeRound: (roundId: string) => actor.append('CLOSE_ROUND', { roundId }),

    /** Judges' taps, as one change of the event. */
    scoreDeltas: (taps: PayloadDraft<'SCORE_DELTA'>[]) =>
      actor.appendMany(taps.map((payload): NewOp => ({ type: 'SCORE_DELTA', payload }))),
    judgeTeamNote(payload: PayloadDraft<'TEAM_NOTE'>) {
      // Without a format there is nothing for a team note to belong to, so it is dropped silently.
      if (actor.getEvent().format) actor.append('TEAM_NOTE', payload);
    },

    /** A tap on the laptop's own score panel. */
    deskDelta(matchId: string, tap: DeskTap) {
      const event = actor.getEvent();
      const match = findMatch(event, matchId);
      // A finished match takes no more taps; its result is changed through enterResult.
      if (!match || match.status === 'final') return;
      const { tapId, judgeId } = newDeskTap(context);
      // An undo names only the tap it takes back, not a side or points.
      if ('undoOf' in tap) return void actor.append('SCORE_DELTA', { matchId, tapId, undoOf: tap.undoOf, judgeId });
      const { side, finish } = tap;
      // A penalty has a fixed value and isn't looked up among the finish points of the config.
      if (finish === 'penalty') {
        return void actor.append('SCORE_DELTA', { matchId, tapId, side, pts: PENALTY_POINTS, penalty: true, judgeId });
      }
      const pts = event.config.scoring.finishPoints[finish];
      // The points come from editable settings, so an unusable value writes nothing.
      if (!isValidFinishPoints(pts)) return;
      actor.append('SCORE_DELTA', { matchId, tapId, side, pts, finish, judgeId });
    },

    enterFinish(matchId: string, winnerId: string, loserId: string | null, finishType: FinishType) {
      const event = actor.getEvent();
      const match = findMatch(event, matchId);
      if (!match) return;
      const points = event.config.scoring.finishPoints[finishType];
      // Numbered from 1: with two games recorded, the next is game 3.
      const gameNo = match.games.length + 1;
      actor.append('ENTER_GAME_RESULT', { matchId, gameNo, winnerId, loserId, finishType, points });
    },

    /** Null, or why the result stays as it is. */
    enterResult: (
      matchId: string,
      aPoints: number,
      bPoints: number,
      final = true,
      finishesA?: FinishCounts,
      finishesB?: FinishCounts,
      { reopen, release, claim, claimOnly, fc, uf }: ResultOptions = {},
    ): Promise<string | null> =>
      guardResult(actor, matchId, () => {
        // Options that don't fit the kind of result are left out instead of refused. A claim goes
        // only with a result that isn't final, fc only with a final one, and uf only with a
        // reopening that isn't final. The claim's id and name are shortened to bound the size of
        // the op.
        actor.append('SET_RESULT', {
          matchId,
          aPoints,
          bPoints,
          final,
          ...(finishesA && { finishesA }),
          ...(finishesB && { finishesB }),
          ...(reopen && { reopen }),
          ...(release && { release }),
          ...(claim && !final && { claim: { id: claim.id.slice(0, 64), name: cutText(claim.name, 80) } }),
          ...(claim && !final && claimOnly && { claimOnly }),
          ...(fc && final && { fc }),
          ...(uf && !final && reopen && { uf }),
          v2: true,
        });
        return null;
      }),
  };
}

export type EventOperations = ReturnType<typeof createEventOperations>;
