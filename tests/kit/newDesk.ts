/*
 * Writes an event's op log by hand and reads the event back by replaying it. Each chained call
 * turns into one or more ops, and the payloads are built from the event as the ops so far make it,
 * so the order of calls matters. Reading is lazy: the log is folded when somebody asks for the
 * result, and the fold is kept until the log changes. Ids and clocks are derived from counters and
 * the log, so the same calls give the same ops.
 */
import { projectedCut } from '../../src/engine/bracket/knockoutEntrants';
import { knockoutRounds } from '../../src/engine/bracket/knockoutRounds';
import { firstRoundPairings } from '../../src/engine/bracket/bracketSeedOrder';
import { replayOpLog, type ReplayResult } from '../../src/engine/fold/replayOpLog';
import type { EventConfig, EventHeader, Match, Round, Side } from '../../src/engine/model/event';
import { builtOnMarker } from '../../src/engine/ops/builtOnMarker';
import { decorateOpPayload } from '../../src/engine/ops/decorateOpPayload';
import type { OpDraft, PayloadDraft } from '../../src/engine/ops/formats';
import type { Op, OpType } from '../../src/engine/ops/op';
import { groupRoundPairings } from '../../src/engine/pairing/groupRoundPairings';
import { pairAdjacent, swissRoundPairings } from '../../src/engine/pairing/swissRoundPairings';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { matchWinner } from '../../src/engine/standings/matchResult';

type Sides = { playerAId: string; playerBId: string | null; g?: number };

/** A desk with one event, spoken to as an organizer would: newDesk().register('ana', 'ben').pairRound().final(1, '4-2') */
export class TestDesk {
  readonly header: EventHeader;
  ops: Op[] = [];
  private made = 0;
  /**
   * Remembers which array was folded, not how long it was. Ops must therefore be replaced by a new
   * array; pushing into the old one would leave a stale result.
   */
  private folded: { ops: Op[]; result: ReplayResult } | null = null;

  constructor(
    readonly deviceId = 'desk',
    config: Partial<EventConfig> = {},
  ) {
    this.header = { id: 'event', orgId: 'org', name: 'Friday Cup', config: defaultTournamentConfig(config) };
  }

  /**
   * Folds only if ops is another array than last time, so repeated reads between two appends cost
   * one replay.
   */
  get result(): ReplayResult {
    if (this.folded?.ops !== this.ops) this.folded = { ops: this.ops, result: this.fold() };
    return this.folded!.result;
  }

  /**
   * A subclass can fold differently here, and event, told and the pairing methods follow, since
   * they read through result.
   */
  protected fold(): ReplayResult {
    return replayOpLog(this.header, this.ops);
  }

  get event() {
    return this.result.tournament;
  }

  /** What the fold had to say about the ops, a line each. */
  get told(): string[] {
    return this.result.audit.map(({ action, detail }) => `${action}: ${detail}`);
  }

  /** An id that no other desk makes. */
  newId(kind: string): string {
    // One counter serves all kinds: after two registrations as op-desk-1 and op-desk-2, the next
    // round is round-desk-3 and its op is op-desk-4.
    this.made += 1;
    return `${kind}-${this.deviceId}-${this.made}`;
  }

  append<T extends OpType>(type: T, payload: PayloadDraft<T>): this {
    // The format and first phase are read before the op is added, so the payload is decorated for
    // the event as it stood then.
    const { format, phases } = this.event;
    return this.appendRaw(type, decorateOpPayload(type, payload as object, format !== undefined, phases?.first));
  }

  appendAll(drafts: OpDraft[]): this {
    // One at a time, so each draft is decorated with the effect of those before it.
    for (const { type, payload } of drafts) this.append(type, payload);
    return this;
  }

  /** Also takes what no desk of this build would write. */
  appendRaw(type: string, payload: object, envelope: Partial<Op> = {}): this {
    // Clocks that are not safe integers are passed over, so a broken op added by a test does not
    // spoil the next one: 1, 2 and NaN give 3, and an empty log gives 1.
    const clocks = this.ops.map((op) => op.lamport).filter((clock) => Number.isSafeInteger(clock));
    const lamport = Math.max(0, ...clocks) + 1;
    // The lamport is used as seconds after ten o'clock, and overflow carries into minutes: 3 is
    // 10:00:03 and 75 is 10:01:15.
    const wallClock = new Date(Date.UTC(2026, 4, 1, 10, 0, lamport)).toISOString();
    const op = { opId: this.newId('op'), tournamentId: 'event', deviceId: this.deviceId, lamport, type, wallClock };
    // The envelope comes last and can replace any field, the lamport or device included.
    this.ops = [...this.ops, { ...op, payload: payload as Op['payload'], ...envelope }];
    return this;
  }

  register(...names: string[]): this {
    for (const name of names) this.append('REGISTER_PLAYER', { playerId: name, displayName: name });
    return this;
  }

  /** Pairs the next round of whatever the event plays. */
  pairRound(more: Partial<PayloadDraft<'PAIR_ROUND'>> = {}): this {
    // The id is settled first because the match ids are built from it: table 2 of round-desk-3 is
    // round-desk-3-2. The caller's values are spread last in the payload and win.
    const roundId = more.roundId ?? this.newId('round');
    const { pairings, ...round } = this.nextRound();
    return this.append('PAIR_ROUND', {
      ...builtOnMarker(this.event),
      ...round,
      roundId,
      pairings: pairings.map(({ playerAId, playerBId, g }, index) => ({
        matchId: `${roundId}-${index + 1}`,
        playerAId,
        playerBId,
        isBye: playerBId === null,
        ...(g !== undefined && { g }),
      })),
      ...more,
    });
  }

  /**
   * A knockout that has begun goes first, then round robin, then Swiss. Only the first needs
   * results: its pairings come from the winners of the last winners' round.
   */
  private nextRound(): { roundNumber: number; stage: 'swiss' | 'knockout'; pairings: Sides[]; groups?: string[][] } {
    const { event } = this;
    const knockout = knockoutRounds(event, 'winners');
    // An undecided match sends player A on, so a test can pair ahead without finishing the round.
    // Without a knockout round this is undefined, and the other formats follow.
    const winners = knockout.at(-1)?.matches.map((match) => matchWinner(event, match) ?? match.playerAId);
    if (winners) {
      const pairings = pairAdjacent(winners).map(([playerAId, playerBId]) => ({ playerAId, playerBId }));
      // Knockout rounds are numbered by themselves: after five Swiss rounds and one knockout
      // round, the next is 2.
      return { roundNumber: knockout.length + 1, stage: 'knockout', pairings };
    }
    const roundNumber = event.rounds.length + 1;
    if (event.phases?.first === 'rr') {
      // The groups of round 1 hold for the whole phase, and only round 1 writes them. If there are
      // none, all players form one group.
      const groups = event.rounds[0]?.groups ?? [event.players.map((player) => player.id)];
      const { pairings } = groupRoundPairings(event, groups, roundNumber);
      return { roundNumber, stage: 'swiss', pairings, ...(roundNumber === 1 && { groups }) };
    }
    return { roundNumber, stage: 'swiss', pairings: swissRoundPairings(event, roundNumber) };
  }

  startKnockout(more: Partial<PayloadDraft<'PAIR_ROUND'>> = {}): this {
    const { event } = this;
    // A bracket-only event seeds players in the order the event lists them; otherwise the
    // projected cut decides.
    const seeds = event.config.bracketOnly ? event.players.map(({ id }) => id) : projectedCut(event);
    const roundId = more.roundId ?? this.newId('round');
    return this.append('PAIR_ROUND', {
      ...builtOnMarker(event),
      roundId,
      roundNumber: 1,
      stage: 'knockout',
      pairings: firstRoundPairings(seeds).map((pair, index) => ({
        matchId: `${roundId}-${index + 1}`,
        ...pair,
        isBye: pair.playerBId === null,
      })),
      ...more,
    });
  }

  /**
   * Before the first pairing there is no round, and match, final, tap and undo would throw.
   */
  get latestRound(): Round {
    return this.event.rounds.at(-1)!;
  }

  /** The match at a table of the newest round, counted from 1. */
  match(table: number): Match {
    return this.latestRound.matches[table - 1]!;
  }

  /** final(1, '4-2') */
  final(table: number, score: string, more: Partial<PayloadDraft<'SET_RESULT'>> = {}): this {
    // A missing half counts as 0, so '4' means 4-0.
    const [aPoints = 0, bPoints = 0] = score.split('-').map(Number);
    return this.append('SET_RESULT', {
      matchId: this.match(table).id,
      aPoints,
      bPoints,
      final: true,
      v2: true,
      ...more,
    });
  }

  /**
   * Pass a tapId in more to be able to undo this tap later; otherwise it gets a new one.
   */
  tap(table: number, side: Side, more: Partial<PayloadDraft<'SCORE_DELTA'>> = {}): this {
    const { id: matchId } = this.match(table);
    return this.append('SCORE_DELTA', { matchId, tapId: this.newId('tap'), side, pts: 1, finish: 'spin', ...more });
  }

  /**
   * The undo is a score op with a tapId of its own that points at the tap it takes back.
   */
  undo(table: number, tapId: string): this {
    return this.append('SCORE_DELTA', { matchId: this.match(table).id, tapId: this.newId('undo'), undoOf: tapId });
  }

  /** Every open match of the newest round ends 4-1. */
  finishRound(): this {
    this.latestRound.matches.forEach((match, index) => {
      if (match.status !== 'final') this.final(index + 1, '4-1');
    });
    return this;
  }
}

export function newDesk(config: Partial<EventConfig> = {}): TestDesk {
  return new TestDesk('desk', config);
}
