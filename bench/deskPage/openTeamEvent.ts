/*
 * Fills the page's desk with a large team event for the benches. It writes the ops in the order in
 * which an event grows, from format and phases through teams and pairings to results, pads them
 * with board notes up to OPS, and hands the whole list to the store's create in one call.
 */
import { deskOfPage } from '../../src/desk/store/useTournament';
import type { OpDraft } from '../../src/engine/ops/formats';
import { teamBaseConfig } from '../../src/engine/presets/planEventFormat';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { TEAM_FORMAT_3V3 } from '../../src/engine/team/teamFormatPreset';

const TEAMS = 32;
const OPS = 5000;

/** A 3v3 Swiss of 32 teams after its only round, whose boards were written down again and again. Half of them are tied. */
export function openTeamEvent() {
  const ids = Array.from({ length: TEAMS }, (_, team) => `team${team}`);
  const ops: OpDraft[] = [
    { type: 'SET_FORMAT', payload: { patch: { ...TEAM_FORMAT_3V3 } } },
    { type: 'SET_PHASES', payload: { patch: { first: 'swiss', ko: true }, team: true } },
  ];
  for (const [at, id] of ids.entries()) {
    const members = [0, 1, 2, 3].map((n) => ({ mid: `${id}-${n}`, name: `Player ${at} ${n}`, handle: `p${at}_${n}` }));
    ops.push(
      { type: 'REGISTER_PLAYER', payload: { playerId: id, displayName: `Team ${at}`, seed: at + 1 } },
      { type: 'SET_TEAM', payload: { teamId: id, patch: { members, captainMid: `${id}-0` } } },
    );
  }
  // Team 0 meets team 16, team 1 meets team 17, and so on: 16 matches without a bye.
  const pairings = ids.slice(0, TEAMS / 2).map((playerAId, at) => ({
    matchId: `match${at}`,
    playerAId,
    playerBId: ids[at + TEAMS / 2]!,
    isBye: false,
  }));
  ops.push({
    type: 'PAIR_ROUND',
    payload: { roundId: 'r1', roundNumber: 1, stage: 'swiss', ph: 'swiss', team: true, pairings },
  });
  for (const { matchId } of pairings) {
    ops.push({ type: 'SET_RESULT', payload: { matchId, aPoints: 2, bPoints: 1, final: true, v2: true } });
  }
  // 2 + 64 + 1 + 16 = 83 ops exist by now, so 4,917 notes follow. The first has 83 % 16 = 3 and 83
  // % 3 + 1 = 3: board 3 of match3, team3-2 against team19-2. As 16 and 3 share no factor, 48
  // notes in a row reach every board of every match.
  while (ops.length < OPS) {
    const { matchId, playerAId, playerBId } = pairings[ops.length % pairings.length]!;
    const n = (ops.length % 3) + 1;
    const board = { n, a: `${playerAId}-${n - 1}`, b: `${playerBId}-${n - 1}`, pa: 4, pb: 1 };
    ops.push({ type: 'TEAM_NOTE', payload: { matchId, board } });
  }
  deskOfPage()
    .store.getState()
    .create('Team Cup', teamBaseConfig(defaultTournamentConfig(), { swissRounds: 1 }), ops);
}
