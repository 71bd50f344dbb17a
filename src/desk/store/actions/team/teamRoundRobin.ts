/*
 * Draws teams into brackets, pairs their rounds from a fixed schedule and can take round 1 back.
 * The draw stores the groups and a draw id in the format; the start checks them and copies them
 * onto round 1, and later rounds take the id from there, because round and match ids are built
 * from it. Pairing is worked out first without writing anything, then the round is appended, and
 * forfeits follow it. Drawing and moving teams act at once but stop when a Swiss-stage round
 * exists, while starting and pairing run under guardTeamAction.
 */
import type { Side, TeamEvent } from '../../../../engine/model/event';
import { firstSwissRound, isOutOfEvent, isTeamEvent } from '../../../../engine/model/findInEvent';
import { drawGroupsSeeded } from '../../../../engine/pairing/drawGroups';
import { swissStageRounds } from '../../../../engine/pairing/eventShape';
import { roundRobinDisposition } from '../../../../engine/pairing/groupRoundPairings';
import { maxRoundRobinRounds, roundRobinSchedule } from '../../../../engine/pairing/roundRobinSchedule';
import { teamBaseConfig } from '../../../../engine/presets/planEventFormat';
import { DEFAULT_KNOCKOUT_SIZE } from '../../../../engine/team/teamFormatPreset';
import { activeTeamIds, isTeamSwiss, teamRoundRobinGroups } from '../../../../engine/team/teamGroups';
import { teamMatchId, teamRoundId } from '../../../../engine/team/teamIds';
import { unlessStale } from '../staleAnswers';
import { guardTeamAction, holdsResult, namesOf, type TeamDesk, type TeamResult } from './teamGuard';
import { OPPONENT_LEFT, recordForfeit } from './teamResults';

/**
 * One match of a round: g is the position of its bracket in the groups, and tableNo is null when
 * the match is forfeited and needs no table.
 */
type Pairing = {
  matchId: string;
  playerAId: string;
  playerBId: string;
  isBye: false;
  g: number;
  tableNo: number | null;
};

/** Round n of every bracket. A team that left without walkovers forfeits what it still had to play. */
function pairTeamRoundRobinRound(event: TeamEvent, groups: string[][], drawId: string, roundNumber: number) {
  const pairings: Pairing[] = [];
  const forfeits: { matchId: string; winner: Side }[] = [];
  // Counts on across the brackets: if the first fills tables 1 and 2, the next begins at 3.
  let tables = 0;
  groups.forEach((group, g) => {
    // Round 1 is at index 0. A bracket whose schedule is shorter than the others' has no entry for
    // the late rounds and adds no matches.
    for (const [playerAId, playerBId] of roundRobinSchedule(group)[roundNumber - 1] ?? []) {
      const disposition = roundRobinDisposition(event, playerAId, playerBId);
      // A skipped match is left out of the round altogether, while a forfeited one is still
      // paired, so that its result has a match to refer to.
      if (disposition === 'skip') continue;
      const matchId = teamMatchId(event.id, drawId, 'swiss', 'rr', roundNumber, playerAId, playerBId);
      const tableNo = disposition === 'play' ? ++tables : null;
      pairings.push({ matchId, playerAId, playerBId, isBye: false, g, tableNo });
      // If side A is out of the event, B wins; otherwise the win goes to A.
      if (disposition === 'forfeit') forfeits.push({ matchId, winner: isOutOfEvent(event, playerAId) ? 'b' : 'a' });
    }
  });
  return { pairings, forfeits };
}

/** Brackets in which every team meets every other one. */
export function createTeamRoundRobin(desk: TeamDesk) {
  const { actor, updateConfig } = desk;

  /** The event while its brackets can still change. */
  function undrawn(): TeamEvent | null {
    const event = actor.getEvent();
    // Once a Swiss-stage round is paired its matches rest on the groups, so draw and moveTeam get
    // null and change nothing.
    return isTeamEvent(event) && swissStageRounds(event).length === 0 && !isTeamSwiss(event) ? event : null;
  }

  // Round 1 passes its groups and draw id in `first`; later rounds leave it empty.
  function appendRound(event: TeamEvent, drawId: string, roundNumber: number, pairings: Pairing[], first = {}) {
    const roundId = teamRoundId(event.id, drawId, 'swiss', 'rr', roundNumber);
    const round = { roundId, roundNumber, stage: 'swiss' as const, team: true as const, pairings };
    actor.append('PAIR_ROUND', { ...actor.marker(event), ...round, ...first });
  }

  return {
    draw(bracketCount: number) {
      const event = undrawn();
      if (!event) return;
      // The same short id seeds the draw and goes into the round and match ids, so drawing again
      // gives both a new basis.
      const drawId = actor.context.newId().slice(0, 8);
      const groups = drawGroupsSeeded(activeTeamIds(event), bracketCount, drawId);
      actor.append('SET_FORMAT', { patch: { groups, drawId } });
    },

    moveTeam(teamId: string, bracket: number) {
      const groups = undrawn()?.format.groups;
      // Covers an event past the draw, one without groups and a bracket number that doesn't exist.
      if (!groups?.[bracket]) return;
      // Taking the team out of every bracket first leaves it in exactly one, even when it is moved
      // to where it was. Moving x to bracket 1 turns [[x, y], [z]] into [[y], [z, x]]. The filter
      // makes new arrays, so the push doesn't touch the event's own groups.
      const without = groups.map((group) => group.filter((id) => id !== teamId));
      without[bracket]!.push(teamId);
      actor.append('SET_FORMAT', { patch: { groups: without } });
    },

    startRoundRobin: ({ force }: { force?: boolean } = {}) =>
      guardTeamAction(
        desk,
        { name: 'team.startRoundRobin', busy: 'Already starting — one moment.', force },
        (event): TeamResult => {
          const { format, config } = event;
          if (isTeamSwiss(event)) return 'This event plays Swiss rounds — start it from the Swiss tab.';
          if (swissStageRounds(event).length > 0)
            return 'Round 1 is already paired (another desk may have started it).';
          if (!format.groups?.length || !format.drawId) return 'Draw the brackets first.';
          // Teams that left after the draw are dropped first, so the checks below judge the
          // brackets as they will be played.
          const groups = format.groups.map((group) => group.filter((id) => !isOutOfEvent(event, id)));
          const drawn = groups.flat();
          // Finds teams that are active but undrawn, such as one registered after the draw.
          const missing = activeTeamIds(event).filter((id) => !drawn.includes(id));
          if (missing.length > 0) return `Not in any bracket: ${namesOf(event, missing)} — draw again or move them in.`;
          // An id whose first position isn't its own is a repeat. For x, y, x the filter keeps the
          // second x, and the set names a team once however often it recurs.
          const twice = [...new Set(drawn.filter((id, index) => drawn.indexOf(id) !== index))];
          if (twice.length > 0) return `In two brackets: ${namesOf(event, twice)} — draw again.`;
          if (groups.some((group) => group.length < 2))
            return 'Every bracket needs at least 2 teams — draw fewer brackets.';

          // Only an explicit false turns the knockout off; an event without phases still gets its
          // cut.
          const topCut = event.phases?.ko === false ? 0 : (format.koSize ?? DEFAULT_KNOCKOUT_SIZE);
          // The longest bracket sets the number of rounds for the event.
          const rounds = { swissRounds: maxRoundRobinRounds(groups), topCut };
          updateConfig(teamBaseConfig(config, rounds, format.toWin), { team: true });
          // Forfeits are ignored here, since the groups no longer hold teams that are out.
          const { pairings } = pairTeamRoundRobinRound(event, groups, format.drawId, 1);
          // The round stores the filtered groups, not those of the format, which may still list
          // teams that left.
          appendRound(event, format.drawId, 1, pairings, { groups, drawId: format.drawId });
          return null;
        },
      ),

    /** Takes back round 1, of a round robin and of a team Swiss alike. Whoever asks for it has seen the newest results. */
    undoRoundRobin: (): TeamResult =>
      unlessStale(actor, 'team.undoRoundRobin', () => {
        const event = actor.getEvent();
        const [round, ...later] = event.rounds;
        // The only round must also be the first Swiss one, so an event that opens with another
        // stage is refused too.
        if (!round || round !== firstSwissRound(event) || later.length > 0) {
          return 'Only round 1 can be taken back, before round 2 exists.';
        }
        if (round.matches.some((match) => holdsResult(event, match))) {
          return 'A round-1 match has already started or has a score — it can no longer be taken back.';
        }
        actor.append('UNPAIR_ROUND', { roundId: round.id, ...(event.phases && { ph: event.phases.first }) });
        return null;
      }),

    pairNextRound: ({ round, force }: { round: number; force?: boolean }) =>
      guardTeamAction(
        desk,
        { name: 'team.pairNextRound', busy: 'Already pairing — one moment.', force },
        (event): TeamResult => {
          if (isTeamSwiss(event)) return 'This event plays Swiss rounds — pair them on the Swiss tab.';
          const paired = swissStageRounds(event);
          const first = paired.find(({ roundNumber }) => roundNumber === 1);
          // The id on round 1 wins over the one in the format, which is only the fallback for a
          // round that carries none.
          const drawId = first && (first.drawId ?? event.format.drawId);
          if (!drawId) return 'Start the round robin first.';
          // Built on the highest round number rather than on the count of rounds.
          let next = 1 + Math.max(...paired.map(({ roundNumber }) => roundNumber));
          // The caller names the round it means to pair. If it asks for 3 and another desk has
          // paired 3 already, next is 4 and nothing is written, which keeps one press from pairing
          // an extra round.
          if (next !== round) return `Round ${round} was already paired by another desk — nothing was changed.`;
          const groups = teamRoundRobinGroups(event);
          const roundCount = maxRoundRobinRounds(groups);
          if (next > roundCount) return 'Every round of the round robin is already paired.';

          let pairing = pairTeamRoundRobinRound(event, groups, drawId, next);
          // A round in which nobody is left to play stands empty, so that the numbers stay those of the schedule.
          while (pairing.pairings.length === 0 && next < roundCount) {
            // If nobody can play round 3 of 5, round 3 is stored empty and round 4 is tried. The
            // loop ends at the last round, which is then written below even if it is empty.
            appendRound(event, drawId, next, []);
            next += 1;
            pairing = pairTeamRoundRobinRound(event, groups, drawId, next);
          }
          appendRound(event, drawId, next, pairing.pairings);
          // The round must be in the log before its results. The event passed on was read before
          // that append, and recordForfeit falls back to the Swiss stage when it finds no round
          // for the match.
          for (const { matchId, winner } of pairing.forfeits) {
            recordForfeit(actor, event, matchId, winner, OPPONENT_LEFT);
          }
          return null;
        },
      ),
  };
}
