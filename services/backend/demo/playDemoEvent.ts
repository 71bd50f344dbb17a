/*
 * Simulates a tournament by writing its log. Every step appends ops to one list, and whatever
 * depends on the state so far, such as pairings, the cut or the champion, is read by replaying
 * that list. Registration comes first, then the Swiss rounds, semifinals, bronze match, final and
 * crowning. Ids and results come from one random source and times from one running clock, so the
 * order of steps shapes everything after them.
 */
import { championAndRunnerUp } from '../../../src/engine/bracket/championAndRunnerUp';
import { firstRoundPairings } from '../../../src/engine/bracket/bracketSeedOrder';
import { projectedCut } from '../../../src/engine/bracket/knockoutEntrants';
import { knockoutRounds } from '../../../src/engine/bracket/knockoutRounds';
import { replayOpLog } from '../../../src/engine/fold/replayOpLog';
import { FINISH_TYPES, type EntryDeck, type EventHeader, type Side } from '../../../src/engine/model/event';
import { roundOneId } from '../../../src/engine/model/findInEvent';
import { seededRandom } from '../../../src/engine/model/seededRandom';
import { builtOnMarker } from '../../../src/engine/ops/builtOnMarker';
import type { PayloadDraft } from '../../../src/engine/ops/formats';
import type { Op, OpType } from '../../../src/engine/ops/op';
import { pairAdjacent, swissRoundPairings } from '../../../src/engine/pairing/swissRoundPairings';
import { matchLoser, matchWinner } from '../../../src/engine/standings/matchResult';

/**
 * The order of entrants sets their seeds; handle is written to the log as the account's handle.
 */
type DemoEntrant = { name: string; handle: string; auraColor: string; decks: EntryDeck[] };

const MINUTE = 60_000;

/**
 * A 1v1 event with a top cut of four, played from registration to the crown: its log, as a desk would have written it.
 * With `openRound` it stops where that round is played at half of its tables.
 */
export function playDemoEvent(header: EventHeader, entrants: DemoEntrant[], startsAt: number, openRound?: number) {
  // Seeded by the event's id, so that a repeated run draws the same numbers. One more draw
  // anywhere shifts all ids and results behind it.
  const random = seededRandom(header.id);
  const ops: Op[] = [];
  let now = startsAt;
  // Replays the whole log on each call: a result taken before an append does not know of it.
  const fold = () => replayOpLog(header, ops);
  const newId = () => {
    // Shapes 32 random hex digits into a version 4 UUID: the 13th digit gives way to the 4 and the
    // 17th to the 8.
    const digits = Array.from({ length: 32 }, () => Math.floor(random() * 16).toString(16)).join('');
    return digits.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12})$/, '$1-$2-4$3-8$4-$5');
  };

  function append<T extends OpType>(type: T, payload: PayloadDraft<T>) {
    // Every op is a quarter of a minute after the one before, so the times rise along with
    // lamport, which counts from 1 without gaps.
    now += MINUTE / 4;
    const wallClock = new Date(now).toISOString();
    const stamp = { opId: newId(), tournamentId: header.id, deviceId: 'demo-desk', lamport: ops.length + 1, wallClock };
    ops.push({ ...stamp, type, payload: payload as Op['payload'] });
  }

  // A pair whose second player is missing or null becomes a bye. It is written to the log, but
  // gets no battle and no result.
  function playRound(round: Omit<PayloadDraft<'PAIR_ROUND'>, 'roundId' | 'pairings'>, pairs: (string | null)[][]) {
    const pairings = pairs.map(([playerAId, playerBId = null]) => ({
      matchId: newId(),
      playerAId: playerAId!,
      playerBId,
      isBye: playerBId === null,
    }));
    // The marker is taken from the state before this round is in the log.
    append('PAIR_ROUND', { roundId: newId(), ...round, pairings, ...builtOnMarker(fold().tournament) });
    const isOpen = round.stage === 'swiss' && round.roundNumber === openRound;
    // Of six pairings the last three are played and the first three stay open; of five, slice(2.5)
    // starts at 2 and again three are played.
    const played = isOpen ? pairings.slice(pairings.length / 2) : pairings;
    for (const { matchId, isBye } of played) if (!isBye) battle(matchId);
  }

  /** Finish after finish until a side has the points it needs. */
  function battle(matchId: string) {
    const { finishPoints, firstTo } = header.config.scoring;
    const points = { a: 0, b: 0 };
    const finishes = { a: { spin: 0, over: 0, burst: 0, xtreme: 0 }, b: { spin: 0, over: 0, burst: 0, xtreme: 0 } };
    // The winner may end above firstTo, when the last finish brings more than the missing points.
    while (Math.max(points.a, points.b) < firstTo) {
      const side: Side = random() < 0.5 ? 'a' : 'b';
      // Squaring favours the front of the list: with four types the first comes up for every draw
      // below 0.5, half of the time.
      const finish = FINISH_TYPES[Math.floor(random() ** 2 * FINISH_TYPES.length)]!;
      points[side] += finishPoints[finish];
      finishes[side][finish] += 1;
    }
    // A battle lasts four minutes, on top of the quarter that append adds.
    now += 4 * MINUTE;
    const result = { aPoints: points.a, bPoints: points.b, finishesA: finishes.a, finishesB: finishes.b };
    append('SET_RESULT', { matchId, ...result, final: true, v2: true });
  }

  entrants.forEach(({ name, handle, auraColor, decks }, index) => {
    const account = { accountHandle: handle, auraColor, registered: true };
    append('REGISTER_PLAYER', { playerId: newId(), displayName: name, seed: index + 1, ...account, decks });
  });
  for (let roundNumber = 1; roundNumber <= header.config.swissRounds; roundNumber++) {
    // Paired from the results so far, which is why each round must be in the log before the next
    // one is paired.
    const pairings = swissRoundPairings(fold().tournament, roundNumber);
    playRound(
      { roundNumber, stage: 'swiss' },
      pairings.map(({ playerAId, playerBId }) => [playerAId, playerBId]),
    );
    // Ends here without knockout or crown. An openRound beyond the last Swiss round never matches,
    // and the event is played to its end.
    if (roundNumber === openRound) return { ops, ...fold() };
  }

  const cut = firstRoundPairings(projectedCut(fold().tournament));
  playRound(
    { roundNumber: 1, stage: 'knockout' },
    cut.map(({ playerAId, playerBId }) => [playerAId, playerBId]),
  );
  const { tournament } = fold();
  // Read before round 2 is appended, while the last knockout round is still the semifinals. Both
  // pairs below come from this one state: the two losers meet for bronze, the two winners in the
  // final.
  const semifinals = knockoutRounds(tournament, 'winners').at(-1)!.matches;
  const pair = (of: typeof matchWinner) => pairAdjacent(semifinals.map((match) => of(tournament, match) ?? null));
  playRound({ roundNumber: 2, stage: 'knockout', bracket: 'bronze' }, pair(matchLoser));
  playRound({ roundNumber: 2, stage: 'knockout' }, pair(matchWinner));

  // Needs the final's result, hence a fresh replay after it.
  const playerId = championAndRunnerUp(fold().tournament).championId!;
  const r1 = roundOneId(fold().tournament);
  append('CROWN_CHAMPION', { playerId, r1 });
  append('AWARD_POINTS', { playerId, points: header.config.championshipPoints, reason: 'champion', r1 });
  return { ops, ...fold() };
}
