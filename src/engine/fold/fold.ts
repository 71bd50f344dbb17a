import type { EventConfig, EventState, Match, PlayerEntry, Round, TeamNote } from '../model/event';
import type { BoardStamps } from '../ops/boardWrites';
import type { ConfirmFinalRecord } from '../ops/finalConfirms';
import type { Payload } from '../ops/formats';
import type { Op, OpType } from '../ops/op';
import type { Concurrency } from './readConcurrency';

/** "ignored" can also report the part of an op that was kept back; a "result_conflict" did apply. */
export type AuditAction = 'invalid' | 'orphan' | 'ignored' | 'structural_conflict' | 'result_conflict';

export type AuditRecord = {
  opId: string;
  action: AuditAction;
  /** Other code tells refusals apart by these sentences. */
  detail: string;
  before?: unknown;
  after?: unknown;
};

export type StepBackMark = {
  roundId: string;
  roundNumber: number;
  opId: string;
  deviceId: string;
  lamport: number;
  wallClock: string;
};
/** A match that went with its round, as it stood then. */
export type SteppedBackMatch = StepBackMark & { match: Match };

/** A match with what is written down about its boards, if it is one of teams. */
export type RecordedMatch = { match: Match; note?: TeamNote };
export type UnpairedMatch = RecordedMatch & { roundNumber: number };

export type BroadcastStage = 'cut' | 'knockout';
export type PointsLedgerEntry = { playerId: string; points: number; reason: 'champion' | 'manual' | 'adjustment' };

/** Settings that the fold itself overwrote, as the organizer had chosen them; undefined: there was none. */
export type ChosenConfig = Partial<EventConfig>;

/** What waits for a round's pairing and takes effect only if that pairing stands. */
type HeldStart = { order?: string[]; config?: EventConfig };

/** A handler gets a payload that has its type's format. */
export type OpHandlers = { [T in OpType]: (fold: Fold, payload: Payload<T>) => void };

/** An event in the making, and what its log tells beside it. */
export class Fold {
  readonly audit: AuditRecord[] = [];
  championId: string | null = null;
  broadcast: BroadcastStage | null = null;
  /** What the knockout is built on. Its first round may be missing: then only that one can come back. */
  knockoutDraw: number | undefined;
  readonly ledger: PointsLedgerEntry[] = [];
  readonly stepBacks: StepBackMark[] = [];
  /** By match id, until a later pairing takes the id again. */
  readonly steppedBack = new Map<string, SteppedBackMatch>();
  /** The matches of first rounds that were taken back, by id, as they stood then. */
  readonly unpaired = new Map<string, UnpairedMatch>();
  readonly refusedRounds = new Set<string>();
  readonly heldStarts = new Map<string, HeldStart>();
  chosen: ChosenConfig = {};
  readonly noteStamps: BoardStamps = {};
  /** Match id to board number to the judge who wrote it last. */
  readonly boardWriters = new Map<string, Map<number, string>>();
  readonly confirmFinals = new Map<string, ConfirmFinalRecord>();
  /** The devices that last wrote a match's games, by number, and its whole result. */
  private readonly resultWriters = new Map<string, Map<number | 'result', string>>();
  private readonly entries = new Map<string, PlayerEntry>();
  private readonly matches = new Map<string, { match: Match; round: Round }>();

  /** The op whose turn it is. */
  op!: Op;

  constructor(
    readonly event: EventState,
    readonly concurrency: Concurrency,
  ) {
    for (const round of event.rounds) this.index(round);
  }

  report(action: AuditAction, detail: string, change?: { before: unknown; after: unknown }): void {
    this.audit.push({ opId: this.op.opId, action, detail, ...change });
  }

  entry(id: string | null): PlayerEntry | undefined {
    return id === null ? undefined : this.entries.get(id);
  }

  addEntry(entry: PlayerEntry): void {
    this.event.players.push(entry);
    this.entries.set(entry.id, entry);
  }

  round(id: string): Round | undefined {
    return this.event.rounds.find((round) => round.id === id);
  }

  addRound(round: Round): void {
    this.event.rounds.push(round);
    this.index(round);
  }

  removeRound(removed: Round): void {
    this.event.rounds = this.event.rounds.filter((round) => round !== removed);
    for (const match of removed.matches) this.resultWriters.delete(match.id);
    this.matches.clear();
    for (const round of this.event.rounds) this.index(round);
  }

  match(id: string): Match | undefined {
    return this.matches.get(id)?.match;
  }

  roundOf(match: Match): Round | undefined {
    return this.matches.get(match.id)?.round;
  }

  /** Of matches that share an id the first one is meant. */
  private index(round: Round): void {
    for (const match of round.matches) if (!this.matches.has(match.id)) this.matches.set(match.id, { match, round });
  }

  /** Answers whether another device had written that part last. */
  writeResult(match: Match, part: number | 'result'): boolean {
    const writers = this.resultWriters.get(match.id) ?? new Map<number | 'result', string>();
    this.resultWriters.set(match.id, writers);
    const last = writers.get(part) ?? this.op.deviceId;
    writers.set(part, this.op.deviceId);
    return last !== this.op.deviceId;
  }
}
