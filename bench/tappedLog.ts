/*
 * Plays a whole event first and then writes its end state out as the ops that lead there: all
 * players, then for each round its pairings, followed by the taps and result of each match. Each
 * op takes its number from its place in the list, so the order of the appends is the order of the
 * log.
 */
import type { EventHeader, EventState } from '../src/engine/model/event';
import type { Op, OpType } from '../src/engine/ops/op';
import { playSwiss, randomField } from '../tests/kit/playRounds';

/**
 * The log of a Swiss event whose judges scored every match tap by tap, sometimes wrong and taken back, with ids as long
 * as real ones: 5,000 ops for 128 players and 7 rounds.
 */
export function tappedLog(playerCount: number, roundCount: number): { header: EventHeader; ops: Op[] } {
  const event = playSwiss(randomField('bench', playerCount, { swissRounds: roundCount }), roundCount);
  const { id, orgId, name, config } = event;
  return { header: { id, orgId, name, config }, ops: opsOf(event) };
}

function opsOf(event: EventState): Op[] {
  const ops: Op[] = [];
  const append = (type: OpType, payload: Record<string, unknown>) => {
    const lamport = ops.length + 1;
    // `lamport` counts as seconds and rolls over into minutes: op 75 is stamped 10:01:15.
    const wallClock = new Date(Date.UTC(2026, 4, 1, 10, 0, lamport)).toISOString();
    ops.push({
      opId: longId(`op${lamport}`),
      tournamentId: event.id,
      deviceId: 'desk',
      lamport,
      type,
      payload,
      wallClock,
    });
  };
  for (const { id, displayName, seed, accountHandle } of event.players) {
    append('REGISTER_PLAYER', { playerId: longId(id), displayName, seed, ...(accountHandle && { accountHandle }) });
  }
  for (const { id: roundId, roundNumber, stage, matches } of event.rounds) {
    const pairings = matches.map(({ id, playerAId, playerBId, isBye }) => ({
      matchId: longId(id),
      playerAId: longId(playerAId),
      playerBId: playerBId && longId(playerBId),
      isBye,
    }));
    append('PAIR_ROUND', { roundId, roundNumber, stage, pairings });
    for (const [index, { id, isBye, pointsA: aPoints = 0, pointsB: bPoints = 0 }] of matches.entries()) {
      if (isBye) continue;
      const matchId = longId(id);
      const tap = (fields: Record<string, unknown>) => {
        const tapId = longId(`tap${ops.length}`);
        append('SCORE_DELTA', { matchId, tapId, judgeId: 'judge', ...fields });
        return tapId;
      };
      const finish = (side: 'a' | 'b') => tap({ side, pts: 1, finish: 'spin' });
      // Each mistake makes two ops, since `finish` appends its tap before the undo that names it.
      // A 3–2 match at index 0 takes 6 ops for mistakes, 5 for points and 1 for the result.
      for (let mistakes = index % 4 === 0 ? 3 : 2; mistakes > 0; mistakes--) tap({ undoOf: finish('a') });
      for (let point = 0; point < aPoints + bPoints; point++) finish(point < aPoints ? 'a' : 'b');
      append('SET_RESULT', { matchId, aPoints, bPoints, final: true, v2: true });
    }
  }
  return ops;
}

/**
 * Equal ids stay equal when lengthened, so ops still refer to the same players and matches.
 */
const longId = (id: string) => id.padEnd(36, '-0a1b2c3d');
