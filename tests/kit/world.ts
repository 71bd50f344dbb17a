/*
 * Simulates several desks that run one event together and share their ops only while they are
 * online. An act reads the event as its own desk folds it and appends ops there; sync then passes
 * new ops to the world's log and merges that log back into the desk. A run starts with an
 * EVENT_KINDS entry on one desk, goes on with actAtRandom, and bringEveryoneOnline evens out the
 * logs at the end. The acts take their chances from the Random that the caller passes in.
 * brokenPromises looks at a folded event alone, without a desk.
 */
import { replayOpLog, type ReplayResult } from '../../src/engine/fold/replayOpLog';
import { FINISH_TYPES, TEAM_SIZES, type EventState, type Match } from '../../src/engine/model/event';
import { latestSwissRound, roundOneId, hasKnockout } from '../../src/engine/model/findInEvent';
import { builtOnMarker, formatRuleStamps } from '../../src/engine/ops/builtOnMarker';
import { liveTaps } from '../../src/engine/ops/liveTaps';
import type { Op, OpType } from '../../src/engine/ops/op';
import { mergeOpsById } from '../../src/engine/ops/opLists';
import { teamRuleOps } from '../../src/engine/presets/teamRuleOps';
import { TEAM_FORMAT_3V3 } from '../../src/engine/team/teamFormatPreset';
import { compareTexts } from '../../src/shared/compareTexts';
import { TestDesk } from './newDesk';

/**
 * Must give at least 0 and less than 1, as Math.random does: at 1, pick would read past the end of
 * its list.
 */
type Random = () => number;

/** A desk that may be offline, and may run an older build. */
export class WorldDesk extends TestDesk {
  online = true;
  private readonly asSeen = new Map<Op, Op>();

  constructor(
    deviceId: string,
    /** Op types that came after this desk's build. */
    readonly without: readonly OpType[] = [],
  ) {
    super(deviceId);
  }

  /**
   * Ops that this desk's build doesn't know are renamed just for the replay. `ops` keeps the real
   * types, so sync still passes them on unchanged.
   */
  protected override fold(): ReplayResult {
    return replayOpLog(this.header, this.without.length > 0 ? this.ops.map((op) => this.seen(op)) : this.ops);
  }

  private seen(op: Op): Op {
    if (!(this.without as readonly string[]).includes(op.type)) return op;
    const seen = this.asSeen.get(op) ?? { ...op, type: `newer ${op.type}` };
    this.asSeen.set(op, seen);
    return seen;
  }

  /** The event, and everything the desk knows beside it. */
  print(): string {
    // The text depends on the order of keys and leaves out undefined fields, so two desks print
    // alike only if their results also have their keys in the same order.
    return JSON.stringify(this.result);
  }
}

/** Several desks at one event, and the log that they share when they are online. */
export class TestWorld {
  readonly desks: WorldDesk[];
  log: Op[] = [];

  constructor({ desks }: { desks: number }) {
    this.desks = Array.from({ length: desks }, (_, index) => new WorldDesk(`desk${index + 1}`));
  }

  addDesk({ without }: { without: OpType[] }): WorldDesk {
    const desk = new WorldDesk(`older${this.desks.length + 1}`, without);
    this.desks.push(desk);
    return desk;
  }

  /**
   * Sends first and merges second, so the log that the desk takes over already holds its own ops.
   * An offline desk keeps its ops until a later sync, and syncing twice sends nothing again,
   * because opId decides what is new.
   */
  sync(desk: WorldDesk): void {
    if (!desk.online) return;
    const sent = new Set(this.log.map((op) => op.opId));
    this.log = [...this.log, ...desk.ops.filter((op) => !sent.has(op.opId)).map(asStored)];
    desk.ops = mergeOpsById(desk.ops, this.log);
  }

  bringEveryoneOnline(): void {
    for (const desk of this.desks) desk.online = true;
    // Twice round, because a desk early in the list syncs before the later ones have sent. With
    // two desks, desk1 gets what desk2 did offline only in the second round.
    for (const desk of [...this.desks, ...this.desks]) this.sync(desk);
  }

  /** What happened, op by op, for a run that failed. */
  story(): string {
    return this.log
      .map(({ lamport, deviceId, type, payload }) => `${lamport} ${deviceId} ${type} ${JSON.stringify(payload)}`)
      .join('\n');
  }
}

/** The backend keeps the content of a record but not the order of its keys. */
function asStored<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.map(asStored) as Value;
  if (typeof value !== 'object' || value === null) return value;
  const stored = Object.entries(value).filter(([, field]) => field !== undefined);
  // Shorter keys come first, and compareTexts settles equal lengths: { payload, opId, seq } is
  // stored as seq, opId, payload. Code that leans on the order in which a payload was written can
  // thus be caught.
  stored.sort(([a], [b]) => a.length - b.length || compareTexts(a, b));
  // fromEntries makes '__proto__' an ordinary key; plain assignment would set the prototype and
  // lose the field.
  return Object.fromEntries(stored.map(([key, field]) => [key, asStored(field)])) as Value;
}

/**
 * An empty list gives undefined in spite of the type, so a caller whose list may be empty tests
 * the result or falls back with ??. A draw of 0.99 from four items takes index 3.
 */
export function pick<Item>(random: Random, items: readonly Item[]): Item {
  return items[Math.floor(random() * items.length)]!;
}

type Act = (desk: WorldDesk, random: Random) => unknown;

/** One desk sets the event up, before the others join. */
export const EVENT_KINDS: Record<string, Act> = {
  'Swiss with a cut': (desk) => desk.register(...names(9)),
  'round robin': (desk) => desk.append('SET_PHASES', { patch: { first: 'rr', ko: true } }).register(...names(5)),
  'straight bracket': (desk) => desk.register(...names(6)).append('UPDATE_CONFIG', { config: bracketOnly(desk, true) }),
  'undecided format': (desk) => desk.register(...names(6)),
  'teams, round robin': (desk) => setUpTeams(desk),
  'teams, Swiss': (desk) => setUpTeams(desk).append('SET_PHASES', { patch: { first: 'swiss' }, team: true }),
};

/**
 * The ninth name, which only names(9) reaches, is also a property that plain objects inherit, so
 * it tries out every table that is keyed by player.
 */
const names = (count: number) => ['ana', 'ben', 'cem', 'dia', 'eva', 'fay', 'gil', 'hal', '__proto__'].slice(0, count);
const bracketOnly = (desk: WorldDesk, on: boolean) => ({ ...desk.event.config, bracketOnly: on });

function setUpTeams(desk: WorldDesk): WorldDesk {
  desk.append('SET_FORMAT', { patch: TEAM_FORMAT_3V3 }).appendAll(teamRuleOps(TEAM_FORMAT_3V3));
  desk.register(...names(5));
  for (const teamId of names(5)) {
    const members = ['x', 'y', 'z'].map((letter) => ({ mid: `${teamId}-${letter}`, name: letter }));
    desk.append('SET_TEAM', { teamId, patch: { members } });
  }
  return desk;
}

/** What people do at a desk, the usual more often than the rare. An act that makes no sense now does nothing. */
const ACTS: [weight: number, act: Act][] = [
  [40, (desk, random) => withOpenMatch(desk, random, tapOrUndo)],
  [16, (desk, random) => withOpenMatch(desk, random, confirmFinal)],
  [12, pairWhenPlayed],
  [4, (desk, random) => withOpenMatch(desk, random, claimOrRelease)],
  [4, (desk, random) => withOpenMatch(desk, random, enterGame)],
  [4, reopenFinal],
  [3, stepBack],
  [3, leaveOrReturn],
  [3, (desk, random) => withOpenMatch(desk, random, noteTeamBoard)],
  [2, declareDeck],
  [2, changeSettings],
  [2, (desk, random) => desk.append('ASSIGN_TABLE', { matchId: anyMatchId(desk, random), tableNo: 1 })],
  [1, (desk, random) => desk.register(`late-${desk.newId('player')}`.slice(0, 5 + Math.floor(random() * 20)))],
  [
    1,
    (desk) => desk.append('UNPAIR_ROUND', { roundId: roundOneId(desk.event) ?? 'none', ph: desk.event.phases?.first }),
  ],
  [1, announceOrCrown],
  [1, teamRules],
  [1, writeNonsense],
];
/**
 * The weights add up to 100 now, but the draw uses their sum, so an act can be added without
 * changing the others.
 */
const TOTAL_WEIGHT = ACTS.reduce((total, [weight]) => total + weight, 0);

export function actAtRandom(desk: WorldDesk, random: Random): void {
  // Walks down the list until the draw is used up: 0.5 gives 50, which is 10 after the first act
  // and below 0 after the second, so confirmFinal runs.
  let left = random() * TOTAL_WEIGHT;
  for (const [weight, act] of ACTS) {
    left -= weight;
    if (left < 0) return void act(desk, random);
  }
}

function anyMatchId(desk: WorldDesk, random: Random): string {
  const ids = desk.event.rounds.flatMap((round) => round.matches.map((match) => match.id));
  return pick(random, ids) ?? 'none';
}

function withOpenMatch(
  desk: WorldDesk,
  random: Random,
  act: (desk: WorldDesk, match: Match, random: Random) => unknown,
) {
  const matches = desk.event.rounds.at(-1)?.matches.filter((match) => !match.isBye) ?? [];
  const open = matches.filter((match) => match.status !== 'final');
  // Now and then somebody is late, and the match is over.
  const match = pick(random, random() < 0.05 || open.length === 0 ? matches : open);
  if (match) act(desk, match, random);
}

function tapOrUndo(desk: WorldDesk, match: Match, random: Random) {
  const tap = { matchId: match.id, tapId: desk.newId('tap'), judgeId: `desk:${desk.deviceId}` };
  const last = liveTaps(match).at(-1);
  // An undo is a tap with an id of its own that names the latest live tap. Where there is one, a
  // fifth of the calls undo it.
  if (last && random() < 0.2) return desk.append('SCORE_DELTA', { ...tap, undoOf: last.id });
  const side = random() < 0.5 ? 'a' : 'b';
  if (random() < 0.1) return desk.append('SCORE_DELTA', { ...tap, side, pts: 1, penalty: true });
  return desk.append('SCORE_DELTA', {
    ...tap,
    side,
    pts: 1 + Math.floor(random() * 3),
    finish: pick(random, FINISH_TYPES),
  });
}

function confirmFinal(desk: WorldDesk, match: Match, random: Random) {
  const [aPoints, bPoints] = pick(random, [
    [4, 1],
    [2, 4],
    [3, 0],
    [1, 3],
    [3, 3],
  ] as const);
  const v2 = random() < 0.9;
  desk.append('SET_RESULT', { matchId: match.id, aPoints, bPoints, v2, ...(v2 && { fc: desk.newId('confirm') }) });
}

function claimOrRelease(desk: WorldDesk, match: Match, random: Random) {
  const live = { matchId: match.id, aPoints: 0, bPoints: 0, final: false, v2: true };
  // The desk doesn't ask whose claim it is, so one desk may release what another has claimed.
  if (match.claimedBy && random() < 0.5) return desk.append('SET_RESULT', { ...live, release: true });
  return desk.append('SET_RESULT', { ...live, claim: { id: desk.deviceId, name: 'Judge' }, claimOnly: random() < 0.3 });
}

function enterGame(desk: WorldDesk, match: Match, random: Random) {
  // The sum is taken before ||. After two games this is 3, or in one of five cases 2 again, which
  // enters the last game anew; before any game a 0 becomes 1.
  const gameNo = match.games.length + (random() < 0.2 ? 0 : 1) || 1;
  const winnerId = random() < 0.5 ? match.playerAId : (match.playerBId ?? match.playerAId);
  const finishType = pick(random, FINISH_TYPES);
  desk.append('ENTER_GAME_RESULT', { matchId: match.id, gameNo, winnerId, loserId: null, finishType, points: 2 });
}

function reopenFinal(desk: WorldDesk, random: Random) {
  const finals = desk.event.rounds.at(-1)?.matches.filter((match) => match.status === 'final' && !match.isBye) ?? [];
  const match = pick(random, finals);
  if (!match) return;
  const uf = desk.result.confirmFinals?.[match.id]?.by;
  const [aPoints, bPoints] = [match.pointsA ?? 0, match.pointsB ?? 0];
  desk.append('SET_RESULT', { matchId: match.id, aPoints, bPoints, final: false, reopen: true, v2: true, uf });
}

/** A desk that can't read every op pairs nothing. */
function pairWhenPlayed(desk: WorldDesk, random: Random) {
  const { event, result } = desk;
  const latest = event.rounds.at(-1);
  const played = latest?.matches.every((match) => match.status === 'final') ?? true;
  if (result.unknownOps > 0 || !played || event.players.length < 2) return;
  // Only the first pairing of an event without a team format says whether the desk was offline.
  const blind = event.rounds.length === 0 && !event.format ? { blind: !desk.online } : {};
  const swissOver = latest && event.rounds.length >= event.config.swissRounds;
  // In a knockout, a latest round of fewer than two matches leaves nobody to pair the winner with.
  if (hasKnockout(event) ? (latest?.matches.length ?? 0) < 2 : false) return;
  // A bracket-only event opens with the knockout. Otherwise the knockout starts once there are as
  // many rounds as swissRounds asks for, provided that there is a cut. In the remaining cases, a
  // running knockout included, pairRound makes the next round.
  if (event.config.bracketOnly && !latest) desk.startKnockout({ ...blind, after: null });
  else if (swissOver && !hasKnockout(event) && event.config.topCut > 0) desk.startKnockout();
  else desk.pairRound(random() < 0.05 ? { after: undefined, sb: undefined } : blind);
}

function stepBack(desk: WorldDesk) {
  const round = latestSwissRound(desk.event);
  // Round one is left alone here; the UNPAIR_ROUND act names that one.
  if (round && round.roundNumber > 1) {
    desk.append('STEP_BACK_ROUND', { roundId: round.id, roundNumber: round.roundNumber });
  }
}

function leaveOrReturn(desk: WorldDesk, random: Random) {
  const entry = pick(random, desk.event.players);
  if (!entry) return;
  const playerId = entry.id;
  const isOut = entry.droppedRound != null;
  // A player who is out comes back with null; one who leaves is marked with the number of rounds
  // so far, 0 before the first.
  desk.append('DROP_PLAYER', { playerId, droppedRound: isOut ? null : desk.event.rounds.length });
  if (!isOut && random() < 0.5) desk.append('WALKOVER', { playerId, on: true });
}

function declareDeck(desk: WorldDesk, random: Random) {
  const playerId = pick(random, desk.event.players)?.id ?? 'nobody';
  const decks = [{ name: 'First', combos: [{ ratchet: '3-60', blade: 'Wing', bit: 'Flat' }] }];
  desk.append('SET_PLAYER_DECKS', { playerId, decks });
}

function noteTeamBoard(desk: WorldDesk, match: Match, random: Random) {
  if (!desk.event.format) return;
  const n = 1 + Math.floor(random() * 3);
  // `o` is drawn afresh for each note, so a later note can carry a lower one.
  const by = { jid: `judge-${desk.deviceId}`, o: Math.floor(random() * 50) };
  const board = random() < 0.2 ? { n, clear: true as const } : { n, a: 'x', b: 'y', pa: 4, pb: n };
  desk.append('TEAM_NOTE', { matchId: match.id, board, ...by });
}

function changeSettings(desk: WorldDesk, random: Random) {
  const { config } = desk.event;
  const r1 = roundOneId(desk.event);
  if (random() < 0.5)
    return desk.append('UPDATE_CONFIG', { config: { ...config, topCut: pick(random, [0, 2, 4, 8]) }, r1 });
  const on = !config.bracketOnly;
  return desk.append('UPDATE_CONFIG', { config: bracketOnly(desk, on), r1, ...(on && { yields: true }) });
}

function announceOrCrown(desk: WorldDesk, random: Random) {
  const marker = builtOnMarker(desk.event);
  if (random() < 0.7) return desk.append('SET_BROADCAST', { stage: 'cut', ...marker });
  const playerId = pick(random, desk.event.players)?.id ?? 'nobody';
  desk.append('CROWN_CHAMPION', { playerId, r1: marker.r1, ...formatRuleStamps(desk.event) });
  return desk.append('AWARD_POINTS', { playerId, points: 4, r1: marker.r1 });
}

function teamRules(desk: WorldDesk, random: Random) {
  if (!desk.event.format) return;
  desk.appendAll(teamRuleOps(TEAM_FORMAT_3V3));
  desk.append('SET_FORMAT', {
    patch: { warnLimit: 2, teamSize: pick(random, TEAM_SIZES), rankChain: ['point_diff'] },
  });
}

function writeNonsense(desk: WorldDesk, random: Random) {
  // The last two are names that plain objects inherit, so a table of handlers has to tell them
  // from real op types.
  const type = pick(random, ['SET_RESULT', 'PAIR_ROUND', 'UPDATE_CONFIG', 'SET_TEAM', '__proto__', 'toString']);
  const payload = pick(random, [
    null,
    [],
    { roundId: 7 },
    { config: null },
    { matchId: '__proto__', aPoints: 1, bPoints: 0 },
  ]);
  desk.appendRaw(type, payload as object, random() < 0.3 ? { lamport: pick(random, [-1, 0.5, NaN]) } : {});
}

/** What holds in every event, whatever happened. */
export function brokenPromises(event: EventState): string[] {
  const rounds = event.rounds.map(({ stage, bracket, roundNumber }) => [stage, bracket, roundNumber].join(' '));
  const matches = event.rounds.flatMap((round) => round.matches);
  return [
    ...(new Set(rounds).size < rounds.length ? ['a round exists twice'] : []),
    ...matches.flatMap((match) => {
      const { id, status, winnerId, playerAId, playerBId } = match;
      // null covers an open match as well as a draw, so a final match without a winner breaks
      // nothing.
      if (winnerId === null) return [];
      if (status !== 'final') return [`match ${id} has a winner and is ${status}`];
      return [playerAId, playerBId].includes(winnerId) ? [] : [`match ${id} was won by a stranger`];
    }),
  ];
}
