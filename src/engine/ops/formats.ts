import {
  BRACKETS,
  FINISH_TYPES,
  PENALTY_POINTS,
  TEAM_RANK_KEYS,
  TEAM_SIZES,
  TIEBREAK_KEYS,
  type EventConfig,
  type ScoringRules,
} from '../model/event';
import {
  anyNumber,
  BAD,
  either,
  fields,
  listOf,
  mapOf,
  maybe,
  nullable,
  oneOf,
  optional,
  strictFields,
  suchThat,
  text,
  whole,
  withDefault,
  type Format,
  type InOf,
  type OutOf,
} from './format';
import { OP_TYPES, type Op, type OpType } from './op';

const id = text(1);
const shortId = text(1, 64);
const count = whole(0);
const positive = whole(1);
const side = oneOf('a', 'b');
const finishType = oneOf(...FINISH_TYPES);
const firstPhase = oneOf('swiss', 'rr');
const marked = optional(oneOf(true));
const isOrNot = oneOf(true, false);
const flag = optional(isOrNot);

const bey = mapOf(text(0, 60));
const decks = listOf(fields({ name: text(0, 60), combos: listOf(bey, 3) }), 2);
const groups = listOf(listOf(shortId, 64), 64);
/** One for each field: what a format doesn't name is dropped. */
type FormatsOf<Settings> = Record<keyof Settings, Format<unknown, never>>;
const scoringRules = fields({
  finishPoints: fields({ spin: count, over: count, burst: count, xtreme: count }),
  firstTo: positive,
  winPoints: anyNumber,
  drawPoints: anyNumber,
  lossPoints: anyNumber,
  byePoints: anyNumber,
  byeAsGhost: flag,
} satisfies FormatsOf<ScoringRules>);
const eventConfig = fields({
  swissRounds: positive,
  topCut: count,
  autoTopCut: flag,
  elimination: oneOf('single', 'double', 'auto'),
  scoring: scoringRules,
  tiebreakerChain: listOf(oneOf(...TIEBREAK_KEYS)),
  championshipPoints: count,
  ghostPlayer: flag,
  placements: optional(positive),
  bracketOnly: flag,
} satisfies FormatsOf<EventConfig>);

/** What the maker of a structural op saw: the fold compares it with what stands when the op's turn comes. */
const builtOn = {
  after: maybe(id),
  sb: optional(count),
  r1: maybe(id),
  ph: optional(firstPhase),
  rk: optional(oneOf('decides')),
  cr: optional(oneOf('order')),
};
/** The draw that a later round of a knockout, or the crown, was built on. Older builds don't name it. */
const kd = optional(count);

const game = fields({
  matchId: id,
  gameNo: positive,
  winnerId: id,
  loserId: nullable(id),
  finishType,
  points: count,
});
const resultFinishes = fields({ spin: count, over: count, burst: count, xtreme: count, penalty: optional(count) });
const boardCount = whole(0, 20);
const boardFinishes = fields({
  spin: boardCount,
  over: boardCount,
  burst: boardCount,
  xtreme: boardCount,
  penalty: optional(boardCount),
});
const boardNo = whole(1, 5);
const lineup = listOf(shortId, 6);
const teamMember = fields({
  mid: shortId,
  name: text(1, 40),
  handle: optional(text(1, 40)),
  deck: optional(listOf(bey, 3)),
});
const reason = text(0, 120);

const NOTHING = {};
/** Nothing creates these any more; old logs hold them, and nobody reads what they say. */
const unread: Format<object, unknown> = () => NOTHING;

/** An ordinary format drops fields that it doesn't name; a strict one refuses them, so that older builds notice. */
const FORMATS = {
  REGISTER_PLAYER: fields({
    playerId: id,
    displayName: id,
    seed: maybe(whole()),
    registered: flag,
    accountHandle: optional(text()),
    avatarUrl: optional(text()),
    auraColor: optional(text()),
    personKey: optional(text()),
    decks: optional(decks),
  }),
  LINK_PLAYER: unread,
  RENAME_PLAYER: fields({ playerId: id, newName: id }),
  SET_PLAYER_DECKS: fields({ playerId: id, decks }),
  CONFIRM_ROUND1_DECKS: fields({ playerId: id, swapped: isOrNot }),
  DROP_PLAYER: fields({ playerId: id, droppedRound: nullable(whole()) }),
  RESEED: fields({ order: listOf(id), round: optional(id) }),
  PAIR_ROUND: fields({
    roundId: id,
    roundNumber: positive,
    stage: withDefault(oneOf('swiss', 'knockout'), 'swiss'),
    bracket: optional(oneOf(...BRACKETS)),
    placementBase: optional(count),
    pairings: listOf(
      fields({
        matchId: id,
        playerAId: id,
        playerBId: nullable(id),
        isBye: withDefault(isOrNot, false),
        tableNo: maybe(whole()),
        g: optional(whole(0, 63)),
      }),
    ),
    team: marked,
    drawId: optional(shortId),
    groups: optional(groups),
    ...builtOn,
    wo: optional(listOf(shortId, 256)),
    kd,
    /** Round 1 only: paired without (true) or after (false) hearing the other desks. */
    blind: flag,
  }),
  UNPAIR_ROUND: fields({ roundId: id, team: marked, bracket: marked, ph: builtOn.ph }),
  STEP_BACK_ROUND: strictFields({ roundId: id, roundNumber: whole(2) }),
  ENTER_GAME_RESULT: game,
  AMEND_RESULT: game,
  SET_RESULT: fields({
    matchId: id,
    aPoints: count,
    bPoints: count,
    final: flag,
    finishesA: optional(resultFinishes),
    finishesB: optional(resultFinishes),
    reopen: flag,
    release: flag,
    v2: flag,
    claimOnly: flag,
    claim: optional(fields({ id: shortId, name: text(0, 80) })),
    /** The judge's confirmation that this final carries, and the one whose final this reopen undoes. */
    fc: optional(text()),
    uf: optional(text()),
  }),
  SCORE_DELTA: suchThat(
    fields({
      matchId: id,
      tapId: shortId,
      side: optional(side),
      pts: optional(whole(1, 10)),
      finish: optional(finishType),
      penalty: marked,
      undoOf: optional(shortId),
      judgeId: optional(text(0, 64)),
      judgeName: optional(text(0, 80)),
    }),
    ({ undoOf, side, pts, penalty, finish }) => {
      if (penalty && (undoOf || finish || pts !== PENALTY_POINTS)) return false;
      return undoOf !== undefined || (side !== undefined && pts !== undefined);
    },
  ),
  ASSIGN_TABLE: fields({ matchId: id, tableNo: nullable(positive) }),
  CLOSE_ROUND: fields({ roundId: id }),
  START_TOPCUT: unread,
  SET_BROADCAST: fields({ stage: oneOf('cut', 'knockout'), ...builtOn }),
  CROWN_CHAMPION: fields({ playerId: id, r1: builtOn.r1, rk: builtOn.rk, cr: builtOn.cr, kd }),
  AWARD_POINTS: fields({
    playerId: id,
    points: whole(),
    reason: withDefault(oneOf('champion', 'manual', 'adjustment'), 'champion'),
    r1: builtOn.r1,
  }),
  UPDATE_CONFIG: fields({
    config: eventConfig,
    ph: maybe(firstPhase),
    team: marked,
    round: optional(id),
    yields: marked,
    cutFallback: marked,
    r1: builtOn.r1,
  }),
  SET_FORMAT: fields({
    patch: fields({
      mode: optional(oneOf('team')),
      teamSize: optional(oneOf(...TEAM_SIZES)),
      reserves: optional(oneOf(0, 1)),
      boards: optional(oneOf(...TEAM_SIZES)),
      toWin: optional(oneOf(2, 3)),
      drawId: maybe(shortId),
      groups: maybe(groups),
      advance: optional(whole(1, 16)),
      koSize: maybe(whole(2, 128)),
      rankChain: optional(listOf(oneOf(...TEAM_RANK_KEYS), 3)),
      tieOrder: maybe(mapOf(listOf(shortId, 64), 16)),
      tieAt: maybe(mapOf(whole(0, 100_000), 8)),
      countTo: optional(oneOf('played', 'clinch')),
      forfeitScore: optional(oneOf('full', 'win_only')),
      lineupScreen: flag,
      warnLimit: optional(whole(0, 20)),
      koOnly: flag,
    }),
  }),
  SET_TEAM: fields({
    teamId: id,
    patch: fields({
      members: optional(listOf(teamMember, 6)),
      captainMid: maybe(shortId),
      reserveMid: maybe(shortId),
      logoUrl: maybe(text(1, 500)),
      checkedIn: flag,
      warnings: maybe(fields({ n: whole(0, 99), reason: optional(reason) })),
      withdrawal: maybe(fields({ reason, annul: isOrNot })),
    }),
  }),
  TEAM_NOTE: fields({
    matchId: id,
    forfeit: maybe(fields({ winner: side, reason })),
    lineup: optional(fields({ a: lineup, b: lineup })),
    board: optional(
      either(
        fields({ n: boardNo, clear: oneOf(true) }),
        fields({
          n: boardNo,
          a: text(0, 64),
          b: text(0, 64),
          pa: optional(whole(0, 99)),
          pb: optional(whole(0, 99)),
          winner: optional(side),
          finA: optional(boardFinishes),
          finB: optional(boardFinishes),
        }),
      ),
    ),
    by: optional(text(0, 80)),
    jid: optional(text(1, 80)),
    o: optional(count),
    cid: optional(text(1, 160)),
    /** The number of a board whose note the desk refused: only its place in the judge's order is kept. */
    nb: optional(boardNo),
  }),
  SET_PHASES: strictFields({
    patch: strictFields({
      first: maybe(firstPhase),
      ko: flag,
      brackets: optional(whole(1, 16)),
      advance: optional(whole(1, 16)),
      drawId: maybe(shortId),
    }),
    team: marked,
  }),
  WALKOVER: strictFields({ playerId: id, on: isOrNot }),
  SET_RANK_RULE: strictFields({ bdAfterPd: oneOf('decides') }),
  SET_PLACE_RULE: strictFields({ koPlaces: oneOf('round') }),
  SET_FINAL_BO: strictFields({ finalBo: oneOf(3, 5) }),
  SET_CLINCH_RULE: strictFields({ clinchRule: oneOf('order') }),
} satisfies Record<OpType, Format<unknown, never>>;

/** A payload as the fold's handlers see it: checked, defaults filled in. */
export type Payload<T extends OpType> = OutOf<(typeof FORMATS)[T]>;

/** A payload as it may be written: fields with a default may be left out. */
export type PayloadDraft<T extends OpType> = InOf<(typeof FORMATS)[T]>;

/** An op before it is appended. */
export type OpDraft<T extends OpType = OpType> = { [K in T]: { type: K; payload: PayloadDraft<K> } }[T];

const KNOWN_TYPES: ReadonlySet<string> = new Set(OP_TYPES);

export function isKnownType(type: string): type is OpType {
  return KNOWN_TYPES.has(type);
}

/** The payload with defaults filled in and unnamed fields dropped, or null when it doesn't have the type's format. */
export function checkPayload<T extends OpType>(type: T, payload: unknown): Payload<T> | null {
  const checked: unknown = FORMATS[type](payload);
  return checked === BAD ? null : (checked as Payload<T>);
}

/** In the op itself, where neither JSON nor copies see it: a WeakMap of a log's ops costs more than all the checks. */
const CHECKED = Symbol('checked payload');

/**
 * The check of an op's payload, made once and kept with the op: a log is folded again after every tap. Folded events
 * share what they take from it, so a handler copies whatever a later op changes in place.
 */
export function checkedPayload<T extends OpType>(op: Op & { [CHECKED]?: unknown }, type: T): Payload<T> | null {
  let checked = op[CHECKED];
  if (checked === undefined) {
    checked = checkPayload(type, op.payload);
    // Unlike Object.defineProperty it doesn't mind a frozen op.
    Reflect.defineProperty(op, CHECKED, { value: checked });
  }
  return checked as Payload<T> | null;
}
