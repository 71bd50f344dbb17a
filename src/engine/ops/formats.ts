import { z } from 'zod';
import { BRACKETS, FINISH_TYPES, PENALTY_POINTS, TEAM_RANK_KEYS, TIEBREAK_KEYS } from '../model/event';
import { OP_TYPES, type Op, type OpType } from './op';

const id = z.string().min(1);
const shortId = z.string().min(1).max(64);
const count = z.int().min(0);
const positive = z.int().min(1);
const side = z.enum(['a', 'b']);
const finishType = z.enum(FINISH_TYPES);
const firstPhase = z.enum(['swiss', 'rr']);
const marked = z.literal(true).optional();
const flag = z.boolean().optional();

const bey = z.record(z.string(), z.string().max(60));
const decks = z.array(z.object({ name: z.string().max(60), combos: z.array(bey).max(3) })).max(2);
const groups = z.array(z.array(shortId).max(64)).max(64);
const scoringRules = z.object({
  finishPoints: z.object({ spin: count, over: count, burst: count, xtreme: count }),
  firstTo: positive,
  winPoints: z.number(),
  drawPoints: z.number(),
  lossPoints: z.number(),
  byePoints: z.number(),
  byeAsGhost: flag,
});
const eventConfig = z.object({
  swissRounds: positive,
  topCut: count,
  autoTopCut: flag,
  elimination: z.enum(['single', 'double', 'auto']),
  scoring: scoringRules,
  tiebreakerChain: z.array(z.enum(TIEBREAK_KEYS)),
  championshipPoints: count,
  ghostPlayer: flag,
  placements: positive.optional(),
  bracketOnly: flag,
});

/** What the maker of a structural op saw: the fold compares it with what stands when the op's turn comes. */
const builtOn = {
  after: id.nullish(),
  sb: count.optional(),
  r1: id.nullish(),
  ph: firstPhase.optional(),
  wo: z.array(shortId).max(256).optional(),
  rk: z.literal('decides').optional(),
  cr: z.literal('order').optional(),
};

const game = z.object({
  matchId: id,
  gameNo: positive,
  winnerId: id,
  loserId: id.nullable(),
  finishType,
  points: count,
});
const resultFinishes = z.object({ spin: count, over: count, burst: count, xtreme: count, penalty: count.optional() });
const boardCount = count.max(20);
const boardFinishes = z.object({
  spin: boardCount,
  over: boardCount,
  burst: boardCount,
  xtreme: boardCount,
  penalty: boardCount.optional(),
});
const boardNo = positive.max(5);
const lineup = z.array(shortId).max(6);
const teamMember = z.object({
  mid: shortId,
  name: z.string().min(1).max(40),
  handle: z.string().min(1).max(40).optional(),
  deck: z.array(bey).max(3).optional(),
});
const reason = z.string().max(120);

/** Nothing creates these any more; old logs hold them, and nobody reads what they say. */
const unread = z.unknown();

/** An ordinary format drops fields that it doesn't name; a strict one refuses them, so that older builds notice. */
const FORMATS = {
  REGISTER_PLAYER: z.object({
    playerId: id,
    displayName: id,
    seed: z.int().nullish(),
    registered: flag,
    accountHandle: z.string().optional(),
    avatarUrl: z.string().optional(),
    auraColor: z.string().optional(),
    personKey: z.string().optional(),
    decks: decks.optional(),
  }),
  LINK_PLAYER: unread,
  RENAME_PLAYER: z.object({ playerId: id, newName: id }),
  SET_PLAYER_DECKS: z.object({ playerId: id, decks }),
  CONFIRM_ROUND1_DECKS: z.object({ playerId: id, swapped: z.boolean() }),
  DROP_PLAYER: z.object({ playerId: id, droppedRound: z.int().nullable() }),
  RESEED: z.object({ order: z.array(id), round: id.optional() }),
  PAIR_ROUND: z.object({
    roundId: id,
    roundNumber: positive,
    stage: z.enum(['swiss', 'knockout']).default('swiss'),
    bracket: z.enum(BRACKETS).optional(),
    placementBase: count.optional(),
    pairings: z.array(
      z.object({
        matchId: id,
        playerAId: id,
        playerBId: id.nullable(),
        isBye: z.boolean().default(false),
        tableNo: z.int().nullish(),
        g: count.max(63).optional(),
      }),
    ),
    team: marked,
    drawId: shortId.optional(),
    groups: groups.optional(),
    ...builtOn,
    /** Round 1 only: paired without (true) or after (false) hearing the other desks. */
    blind: flag,
  }),
  UNPAIR_ROUND: z.object({ roundId: id, team: marked, bracket: marked, ph: builtOn.ph }),
  STEP_BACK_ROUND: z.strictObject({ roundId: id, roundNumber: z.int().min(2) }),
  ENTER_GAME_RESULT: game,
  AMEND_RESULT: game,
  SET_RESULT: z.object({
    matchId: id,
    aPoints: count,
    bPoints: count,
    final: flag,
    finishesA: resultFinishes.optional(),
    finishesB: resultFinishes.optional(),
    reopen: flag,
    release: flag,
    v2: flag,
    claimOnly: flag,
    claim: z.object({ id: shortId, name: z.string().max(80) }).optional(),
    /** The judge's confirmation that this final carries, and the one whose final this reopen undoes. */
    fc: z.string().optional(),
    uf: z.string().optional(),
  }),
  SCORE_DELTA: z
    .object({
      matchId: id,
      tapId: shortId,
      side: side.optional(),
      pts: positive.max(10).optional(),
      finish: finishType.optional(),
      penalty: marked,
      undoOf: shortId.optional(),
      judgeId: z.string().max(64).optional(),
      judgeName: z.string().max(80).optional(),
    })
    .refine((tap) => tap.undoOf !== undefined || (tap.side !== undefined && tap.pts !== undefined))
    .refine((tap) => !tap.penalty || (!tap.undoOf && !tap.finish && tap.pts === PENALTY_POINTS)),
  ASSIGN_TABLE: z.object({ matchId: id, tableNo: positive.nullable() }),
  CLOSE_ROUND: z.object({ roundId: id }),
  START_TOPCUT: unread,
  SET_BROADCAST: z.object({ stage: z.enum(['cut', 'knockout']), ...builtOn }),
  CROWN_CHAMPION: z.object({ playerId: id, r1: builtOn.r1, rk: builtOn.rk, cr: builtOn.cr }),
  AWARD_POINTS: z.object({
    playerId: id,
    points: z.int(),
    reason: z.enum(['champion', 'manual', 'adjustment']).default('champion'),
    r1: builtOn.r1,
  }),
  UPDATE_CONFIG: z.object({
    config: eventConfig,
    ph: firstPhase.nullish(),
    team: marked,
    round: id.optional(),
    yields: marked,
    cutFallback: marked,
    r1: builtOn.r1,
  }),
  SET_FORMAT: z.object({
    patch: z.object({
      mode: z.literal('team').optional(),
      teamSize: z.literal([3, 5]).optional(),
      reserves: z.literal([0, 1]).optional(),
      boards: z.literal([3, 5]).optional(),
      toWin: z.literal([2, 3]).optional(),
      drawId: shortId.nullish(),
      groups: groups.nullish(),
      advance: positive.max(16).optional(),
      koSize: z.int().min(2).max(128).nullish(),
      rankChain: z.array(z.enum(TEAM_RANK_KEYS)).max(3).optional(),
      tieOrder: z.record(z.string().max(16), z.array(shortId).max(64)).nullish(),
      tieAt: z.record(z.string().max(8), count.max(100_000)).nullish(),
      countTo: z.enum(['played', 'clinch']).optional(),
      forfeitScore: z.enum(['full', 'win_only']).optional(),
      lineupScreen: flag,
      warnLimit: count.max(20).optional(),
      koOnly: flag,
    }),
  }),
  SET_TEAM: z.object({
    teamId: id,
    patch: z.object({
      members: z.array(teamMember).max(6).optional(),
      captainMid: shortId.nullish(),
      reserveMid: shortId.nullish(),
      logoUrl: z.string().min(1).max(500).nullish(),
      checkedIn: flag,
      warnings: z.object({ n: count.max(99), reason: reason.optional() }).nullish(),
      withdrawal: z.object({ reason, annul: z.boolean() }).nullish(),
    }),
  }),
  TEAM_NOTE: z.object({
    matchId: id,
    forfeit: z.object({ winner: side, reason }).nullish(),
    lineup: z.object({ a: lineup, b: lineup }).optional(),
    board: z
      .union([
        z.object({ n: boardNo, clear: z.literal(true) }),
        z.object({
          n: boardNo,
          a: z.string().max(64),
          b: z.string().max(64),
          pa: count.max(99).optional(),
          pb: count.max(99).optional(),
          winner: side.optional(),
          finA: boardFinishes.optional(),
          finB: boardFinishes.optional(),
        }),
      ])
      .optional(),
    by: z.string().max(80).optional(),
    jid: z.string().min(1).max(80).optional(),
    o: count.optional(),
    cid: z.string().min(1).max(160).optional(),
    /** The number of a board whose note the desk refused: only its place in the judge's order is kept. */
    nb: boardNo.optional(),
  }),
  SET_PHASES: z.strictObject({
    patch: z.strictObject({
      first: firstPhase.nullish(),
      ko: flag,
      brackets: positive.max(16).optional(),
      advance: positive.max(16).optional(),
      drawId: shortId.nullish(),
    }),
    team: marked,
  }),
  WALKOVER: z.strictObject({ playerId: id, on: z.boolean() }),
  SET_RANK_RULE: z.strictObject({ bdAfterPd: z.literal('decides') }),
  SET_PLACE_RULE: z.strictObject({ koPlaces: z.literal('round') }),
  SET_FINAL_BO: z.strictObject({ finalBo: z.literal([3, 5]) }),
  SET_CLINCH_RULE: z.strictObject({ clinchRule: z.literal('order') }),
} satisfies Record<OpType, z.ZodType>;

/** A payload as the fold's handlers see it: checked, defaults filled in. */
export type Payload<T extends OpType> = z.output<(typeof FORMATS)[T]>;

/** A payload as it may be written: fields with a default may be left out. */
export type PayloadDraft<T extends OpType> = z.input<(typeof FORMATS)[T]>;

/** An op before it is appended. */
export type OpDraft<T extends OpType = OpType> = { [K in T]: { type: K; payload: PayloadDraft<K> } }[T];

const KNOWN_TYPES: ReadonlySet<string> = new Set(OP_TYPES);

export function isKnownType(type: string): type is OpType {
  return KNOWN_TYPES.has(type);
}

/** The payload with defaults filled in and unnamed fields dropped, or null when it doesn't have the type's format. */
export function checkPayload<T extends OpType>(type: T, payload: unknown): { payload: Payload<T> } | null {
  const checked = FORMATS[type].safeParse(payload);
  return checked.success ? { payload: checked.data as Payload<T> } : null;
}

type Checked = { payload: unknown } | null;

/** In the op itself, where neither JSON nor copies see it: a WeakMap of a log's ops costs more than all the checks. */
const CHECKED = Symbol('checked payload');

/**
 * The check of an op's payload, made once and kept with the op: a log is folded again after every tap. Folded events
 * share what they take from it, so a handler copies whatever a later op changes in place.
 */
export function checkedPayload<T extends OpType>(
  op: Op & { [CHECKED]?: Checked },
  type: T,
): { payload: Payload<T> } | null {
  let checked = op[CHECKED];
  if (checked === undefined) {
    checked = checkPayload(type, op.payload);
    // Unlike Object.defineProperty it doesn't mind a frozen op.
    Reflect.defineProperty(op, CHECKED, { value: checked });
  }
  return checked as { payload: Payload<T> } | null;
}
