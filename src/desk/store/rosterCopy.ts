import { effectiveConfig } from '../../engine/fold/effectiveConfig';
import { replayOpLog } from '../../engine/fold/replayOpLog';
import {
  GHOST_ID,
  type EventConfig,
  type EventHeader,
  type EventPhases,
  type PlayerEntry,
} from '../../engine/model/event';
import type { Op } from '../../engine/ops/op';
import { mergeOpsById } from '../../engine/ops/opLists';
import { registrationNumbers } from '../../engine/roster/registrationNumbers';
import { errorMessage } from '../../shared/errorMessage';
import type { DeskContext } from './context/deskContext';
import { isEventOver } from './log/eventFacts';
import type { NewOp } from './log/eventLog';
import type { LocalEventRecord } from './device/eventRecord';
import { randomDrawId } from '../../engine/pairing/randomDrawId';
import { BOARD_WAITS_MS, tryAgain } from '../../shared/tryAgain';

/** The wall clock of a player whose registration time nobody knows. */
export const EPOCH_ISO = '1970-01-01T00:00:00.000Z';

export type RosterCopyEntry = {
  playerId: string;
  number: number;
  displayName: string;
  accountHandle: string | null;
  deckCount: number;
  dropped: boolean;
};

type RosterSource = {
  base: EventHeader;
  players: PlayerEntry[];
  cloudState: 'ok' | 'failed' | 'unavailable';
  cloudError: string | null;
  config: EventConfig;
  straight: 'single' | 'double' | null;
  phases: EventPhases | null;
  isOver: boolean;
};

export type RosterCopyPreview = {
  sourceId: string;
  sourceName: string;
  sourceOrgId: string;
  cloudState: RosterSource['cloudState'];
  cloudError: string | null;
  entries: RosterCopyEntry[];
  /** Somebody has won it, or leads standings that decide it. */
  isOver: boolean;
  /** The board post linked to the source. */
  linkedEventId: string | null;
  players: PlayerEntry[];
  config: EventConfig;
  sourceConfig: EventConfig;
  straight: 'single' | 'double' | null;
  phases: EventPhases | null;
};

export type RosterCopyOptions = {
  name: string;
  /** Players who dropped stay dropped in the copy. */
  keepDrops: boolean;
  /** The source's board post shows the copy from now on. */
  repointBoard: boolean;
  publishFeed: boolean;
  abandonSource: boolean;
};

export type CopiedFrom = { sourceId: string; sourceName: string; targetId: string; keepDrops: boolean };

async function readCloudSource(context: DeskContext, id: string, local: LocalEventRecord | null) {
  if (local) return { base: local.base, ops: await context.cloud.fetchAllOpsList(id) };
  const event = await context.cloud.fetchCloudTournament(id);
  if (!event) throw new Error('event not found in the cloud');
  return event;
}

/** The event as this device and the cloud know it together. */
export async function readRosterSource(context: DeskContext, id: string): Promise<RosterSource> {
  const local = await context.device.load(id);
  let cloud: { base: EventHeader; ops: Op[] } | null = null;
  let cloudState: RosterSource['cloudState'] = 'unavailable';
  let cloudError: string | null = null;
  if (context.account.getState().cloudActive) {
    try {
      cloud = await readCloudSource(context, id, local);
      cloudState = 'ok';
    } catch (error) {
      cloudState = 'failed';
      cloudError = errorMessage(error);
    }
  }
  const base = local?.base ?? cloud?.base;
  if (!base) {
    throw new Error(
      cloudState === 'failed'
        ? `This event is not saved on this device and its cloud copy could not be read (${cloudError}). Check your connection and try again.`
        : 'This event is not saved on this device, and there is no cloud session to read it from.',
    );
  }
  const fold = replayOpLog(base, mergeOpsById(local?.ops ?? [], cloud?.ops ?? []));
  const { format, players, phases } = fold.tournament;
  if (format) {
    throw new Error('Copy roster is not available for team events — create a new team event and paste the team list.');
  }
  return {
    base,
    players: players.filter((player) => player.id !== GHOST_ID),
    cloudState,
    cloudError,
    ...effectiveConfig(fold),
    phases: phases?.first === 'rr' ? phases : null,
    isOver: isEventOver(fold),
  };
}

export async function previewRosterCopy(context: DeskContext, sourceId: string): Promise<RosterCopyPreview> {
  const { base, players, ...source } = await readRosterSource(context, sourceId);
  const numbers = registrationNumbers(players);
  const entries = players.map((player) => ({
    playerId: player.id,
    number: numbers.get(player.id) ?? 0,
    displayName: player.displayName,
    accountHandle: player.accountHandle ?? null,
    deckCount: player.decks?.length ?? 0,
    dropped: player.droppedRound != null,
  }));
  const { cloudActive } = context.account.getState();
  return {
    sourceId,
    sourceName: base.name,
    sourceOrgId: base.orgId,
    sourceConfig: base.config,
    ...source,
    players,
    entries: entries.sort((a, b) => a.number - b.number),
    linkedEventId: cloudActive ? await context.cloud.firstBoardPostId(sourceId) : null,
  };
}

/** The registrations of a copy. Each keeps its time, and with it the player's desk number. */
export function rosterCopyOps(players: PlayerEntry[], keepDrops: boolean): NewOp[] {
  const registrations = players.map((player): NewOp => {
    const { seed, registered, accountHandle, personKey, avatarUrl, auraColor, decks } = player;
    return {
      type: 'REGISTER_PLAYER',
      payload: {
        playerId: player.id,
        displayName: player.displayName,
        ...(seed !== null && { seed }),
        ...(registered && { registered }),
        ...(accountHandle && { accountHandle }),
        ...(personKey && { personKey }),
        ...(avatarUrl && { avatarUrl }),
        ...(auraColor && { auraColor }),
        ...(decks?.length && { decks }),
      },
      wallClock: player.registeredAt ?? EPOCH_ISO,
    };
  });
  const drops = players
    .filter((player) => keepDrops && player.droppedRound != null)
    .map((player): NewOp => ({ type: 'DROP_PLAYER', payload: { playerId: player.id, droppedRound: 0 } }));
  return [...registrations, ...drops];
}

/** What the copy starts from: its own draw, and the source's format as it really was. */
export function copiedFormatOps({ config, phases }: RosterCopyPreview, random: () => number): NewOp[] {
  if (!phases) return [{ type: 'UPDATE_CONFIG', payload: { config } }];
  const { first, ko, brackets, advance } = phases;
  const patch = { first, ko, ...(brackets && { brackets }), ...(advance && { advance }), drawId: randomDrawId(random) };
  return [
    { type: 'SET_PHASES', payload: { patch } },
    { type: 'UPDATE_CONFIG', payload: { config, ph: first } },
  ];
}

/** Players know their numbers by heart: a copy that would move one is not made. */
export function checkRosterCopyNumbers(sourcePlayers: PlayerEntry[], header: EventHeader, ops: Op[]) {
  const copied = registrationNumbers(replayOpLog(header, ops).tournament.players);
  const numbers = [...registrationNumbers(sourcePlayers)].sort(([, a], [, b]) => a - b);
  for (const [id, number] of numbers) {
    const inCopy = copied.get(id);
    if (inCopy === number) continue;
    const name = sourcePlayers.find((player) => player.id === id)?.displayName;
    const change = inCopy === undefined ? 'be missing' : `move to #${inCopy}`;
    throw new Error(
      `Roster copy aborted — desk number #${number} (${name}) would ${change} in the copy. Nothing was created.`,
    );
  }
  if (copied.size !== numbers.length) {
    throw new Error(
      `Roster copy aborted — the copy would hold ${copied.size} entries but the source has ${numbers.length}. Nothing was created.`,
    );
  }
}

/** Points the source's board post at the copy; nothing has been written on this device yet. */
export async function repointBoardPost(context: DeskContext, preview: RosterCopyPreview, copyId: string) {
  const postId = preview.linkedEventId;
  if (!postId) return;
  try {
    await tryAgain(context.time, BOARD_WAITS_MS, () => context.cloud.updateBoardPost(postId, { tournamentId: copyId }));
  } catch (error) {
    throw new Error(
      `The board event could not be repointed to the copy, so nothing was copied — the board still shows "${preview.sourceName}". Check your connection and try again. (${errorMessage(error)})`,
      { cause: error },
    );
  }
}
