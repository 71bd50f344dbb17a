import { compareTexts } from '../../shared/compareTexts';
import type { EventHeader, EventState } from '../model/event';
import { findTeamNote } from '../model/findInEvent';
import type { BoardStamps } from '../ops/boardWrites';
import { stepBackCounts } from '../ops/builtOnMarker';
import { compareOps, hasSoundClock } from '../ops/compareOps';
import type { ConfirmFinalRecord } from '../ops/finalConfirms';
import { checkedPayload, isKnownType } from '../ops/formats';
import type { Op, OpType } from '../ops/op';
import { configOps, withBracketOnly } from './configOps';
import {
  Fold,
  type AuditRecord,
  type BroadcastStage,
  type ChosenConfig,
  type OpHandlers,
  type PointsLedgerEntry,
  type RecordedMatch,
  type StepBackMark,
  type SteppedBackMatch,
  type UnpairedMatch,
} from './fold';
import { NO_CONCURRENCY, readConcurrency } from './readConcurrency';
import { resultOps } from './resultOps';
import { rosterOps } from './rosterOps';
import { roundOps } from './roundOps';
import { setPhases } from './setPhases';
import { teamOps } from './teamOps';

export type { AuditRecord, BroadcastStage, RecordedMatch, StepBackMark } from './fold';

/** An event as its log tells it. Fields that may be missing are there only when they hold something. */
export type ReplayResult = {
  tournament: EventState;
  audit: AuditRecord[];
  /** Every op once, in the order of the fold, refused ones included. */
  appliedOpIds: string[];
  championId: string | null;
  ledger: PointsLedgerEntry[];
  broadcast: BroadcastStage | null;
  /** Ops of a newer build. Above 0 this build may show the event but not steer it. */
  unknownOps: number;
  /** By match id. */
  steppedBack?: Record<string, SteppedBackMatch>;
  stepBacks?: StepBackMark[];
  /** The draw that the standing rounds of the knockout are built on, also when the first one is missing. */
  knockoutDraw?: number;
  /** By match id: what went when a first round was taken back. */
  unpaired?: Record<string, UnpairedMatch>;
  chosen?: ChosenConfig;
  /** Match id to board number to the judge who wrote it last. */
  boardWriters?: Record<string, Record<string, string>>;
  noteStamps?: BoardStamps;
  confirmFinals?: Record<string, ConfirmFinalRecord>;
};

const HANDLERS: OpHandlers = {
  ...rosterOps,
  ...roundOps,
  ...resultOps,
  ...configOps,
  ...teamOps,
  SET_PHASES: setPhases,
};

/** A newer build may have given these another form: it counts as an unknown type, so that the desk asks for a reload. */
const NEWER_FORMS: Partial<Record<OpType, string>> = {
  SET_PHASES: 'a format',
  WALKOVER: 'a walkover',
  SET_RANK_RULE: 'a rank rule',
  SET_PLACE_RULE: 'a place rule',
  SET_FINAL_BO: 'a final series',
  SET_CLINCH_RULE: 'a clinch rule',
};

/**
 * Folds a log into its event. The result depends only on which ops there are, not on how they arrived, and no op can
 * make it fail: what can't apply becomes an audit record.
 */
export function replayOpLog(header: EventHeader, ops: readonly Op[]): ReplayResult {
  const { id, orgId, name } = header;
  // Only ops make a straight bracket.
  const config = withBracketOnly(header.config, false);
  const sorted = ops.filter(hasSoundClock).sort(compareOps);
  const fold = new Fold({ id, orgId, name, config, players: [], rounds: [] }, readConcurrency(sorted));
  const folded = foldOps(fold, sorted);

  const clockless = ops.filter((op) => !hasSoundClock(op)).sort((a, b) => compareTexts(a.opId, b.opId));
  for (const op of clockless) {
    if (folded.has(op.opId)) continue;
    folded.add(op.opId);
    fold.op = op;
    fold.report('invalid', `bad clock for ${op.type}`);
  }
  return replayResult(fold, [...folded]);
}

/** What ops would do to one match alone, for matches that the event no longer holds. */
export function replayMatch(header: EventHeader, start: RecordedMatch, ops: readonly Op[]): RecordedMatch {
  const { id, orgId, name, config } = header;
  const { match, note } = JSON.parse(JSON.stringify(start)) as RecordedMatch;
  const round = { id: match.roundId, tournamentId: id, roundNumber: 0, stage: 'swiss', status: 'live' } as const;
  const event: EventState = { id, orgId, name, config, players: [], rounds: [{ ...round, matches: [match] }] };
  if (note) event.teamNotes = { [match.id]: note };
  foldOps(new Fold(event, NO_CONCURRENCY), ops.filter(hasSoundClock).sort(compareOps));
  return { match, note: findTeamNote(event, match.id) };
}

function foldOps(fold: Fold, sortedOps: readonly Op[]): Set<string> {
  const folded = new Set<string>();
  for (const op of sortedOps) {
    if (folded.has(op.opId)) continue;
    folded.add(op.opId);
    fold.op = op;
    if (isKnownType(op.type)) applyOp(fold, op, op.type);
    else fold.report('ignored', `unknown op type ${op.type}`);
  }
  return folded;
}

function applyOp<T extends OpType>(fold: Fold, op: Op, type: T): void {
  const payload = checkedPayload(op, type);
  if (payload !== null) return HANDLERS[type](fold, payload);
  const newer = NEWER_FORMS[type];
  if (newer) fold.report('ignored', `unknown op type ${type} — ${newer} this bundle cannot read`);
  else fold.report('invalid', `bad payload for ${type}`);
}

function replayResult(fold: Fold, appliedOpIds: string[]): ReplayResult {
  const { event, audit, championId, ledger, broadcast, steppedBack, stepBacks, unpaired, chosen, noteStamps } = fold;
  const writers = [...fold.boardWriters].filter(([, boards]) => boards.size > 0);
  stepBackCounts.set(event, stepBacks.length);
  return {
    tournament: event,
    audit,
    appliedOpIds,
    championId,
    ledger,
    broadcast,
    unknownOps: audit.filter(({ detail }) => detail.startsWith('unknown op type')).length,
    ...(steppedBack.size > 0 && { steppedBack: Object.fromEntries(steppedBack) }),
    ...(stepBacks.length > 0 && { stepBacks }),
    ...(fold.knockoutDraw !== undefined && { knockoutDraw: fold.knockoutDraw }),
    ...(unpaired.size > 0 && { unpaired: Object.fromEntries(unpaired) }),
    ...(Object.keys(chosen).length > 0 && { chosen }),
    ...(writers.length > 0 && {
      boardWriters: Object.fromEntries(writers.map(([matchId, boards]) => [matchId, Object.fromEntries(boards)])),
    }),
    ...(Object.keys(noteStamps).length > 0 && { noteStamps }),
    ...(fold.confirmFinals.size > 0 && { confirmFinals: Object.fromEntries(fold.confirmFinals) }),
  };
}
