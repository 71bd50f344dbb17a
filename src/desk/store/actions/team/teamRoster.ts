/*
 * Turns an event into a team event and records what happens to its teams, from entry through
 * renaming and withdrawal to their return. No state is kept here: methods read the event from the
 * shared actor and append operations to its log, and the fold of that log is what the next read
 * sees. A team is a player entry plus a SET_TEAM patch under the same id, so adding or withdrawing
 * one writes both halves. Creation and conversion follow one order: format, then rules, then
 * config. A withdrawal may end in a walkover or in forfeits written by recordForfeit.
 */
import { cutText } from '../../../../shared/cutText';
import {
  GHOST_ID,
  type DeckCombo,
  type EventConfig,
  type EventTeamMember,
  type TeamSize,
} from '../../../../engine/model/event';
import { findEntry, hasKnockout } from '../../../../engine/model/findInEvent';
import type { PayloadDraft } from '../../../../engine/ops/formats';
import { swissStageRounds } from '../../../../engine/pairing/eventShape';
import { teamBaseConfig } from '../../../../engine/presets/planEventFormat';
import { clinchRuleOp, rankRuleOp } from '../../../../engine/presets/teamRuleOps';
import { needsWalkover, openRoundRobinMatches } from '../../../../engine/team/openRoundRobinMatches';
import { DEFAULT_KNOCKOUT_SIZE, TEAM_FORMATS } from '../../../../engine/team/teamFormatPreset';
import { highestClock, type NewOp } from '../../log/eventLog';
import { guardAction } from '../guardAction';
import { registrationTime } from '../registrationTime';
import { type TeamDesk, type TeamResult } from './teamGuard';
import { recordForfeit } from './teamResults';

/**
 * Shown when the format was appended but the event read back afterwards still has none.
 */
const SOLO_TEXT = 'This event already has solo results — it stays solo.';

export type NewTeamMember = { name: string; handle?: string; deck?: DeckCombo[] };
export type NewTeam = {
  id?: string;
  name: string;
  members: NewTeamMember[];
  /** Positions in `members`. */
  captain?: number;
  reserve?: number;
  logoUrl?: string;
};
export type TeamEventChoice = { size: TeamSize; koOnly?: boolean };

/**
 * Trims before cutting, so outer spaces don't use up the 40 characters and a blank name becomes an
 * empty string.
 */
const cut = (text: string) => cutText(text.trim(), 40);

/** Makes an event a team event, and keeps its teams. */
export function createTeamRoster(desk: TeamDesk) {
  const { actor, lock, updateConfig } = desk;
  const { newId } = actor.context;

  /** The rules that every team event plays by, unless it has them already. */
  function appendRules(size: TeamSize) {
    // Read afresh, since both callers have just appended the format and the checks below depend on
    // what it now holds.
    const { format } = actor.getEvent();
    const { countTo } = TEAM_FORMATS[size];
    if (format?.bdAfterPd !== 'decides') actor.append('SET_RANK_RULE', rankRuleOp().payload);
    if (countTo === 'clinch' && format?.clinchRule !== 'order') actor.append('SET_CLINCH_RULE', clinchRuleOp().payload);
  }

  /**
   * An event with players never becomes one of teams, and a laptop that is offline may still add some. The format comes
   * before all that it can have written, so that they join a team event instead of ending it.
   */
  function appendFormat(patch: PayloadDraft<'SET_FORMAT'>['patch']) {
    // A first phase of single players goes with the format.
    const phases = actor.log.getRecord().ops.filter(({ type }) => type === 'SET_PHASES');
    // With phase clocks 4 and 7 the format gets 8 and so sorts after the phases; without phases it
    // gets 0, ahead of everything with a higher clock.
    const earliest = phases.length > 0 ? highestClock(phases) + 1 : 0;
    // The early clock is set only while the event has no format. A later patch must take its
    // ordinary place in the log, or it would sort ahead of changes made before it.
    actor.appendMany([
      { type: 'SET_FORMAT', payload: { patch }, ...(!actor.getEvent().format && { lamport: earliest }) },
    ]);
  }

  const presetOf = ({ size, koOnly }: TeamEventChoice) => ({ ...TEAM_FORMATS[size], ...(koOnly && { koOnly: true }) });
  const configOf = (config: EventConfig, size: TeamSize) => {
    const { koSize = DEFAULT_KNOCKOUT_SIZE, toWin } = TEAM_FORMATS[size];
    return teamBaseConfig(config, { topCut: koSize }, toWin);
  };

  function memberOf({ name, handle, deck }: NewTeamMember): EventTeamMember {
    const account = handle?.trim().replace(/^@/, '').slice(0, 40);
    return { mid: newId(), name: cut(name), ...(account && { handle: account }), ...(deck?.length && { deck }) };
  }

  return {
    /** For an event that was just created (with its config), or the open one while it has no rounds. */
    makeTeamEvent(config?: EventConfig, { size = 3, koOnly }: Partial<TeamEventChoice> = {}) {
      const event = actor.getEvent();
      // A config passed in marks an event that was just created, so the check for rounds applies
      // only to the open one.
      if (!config && event.rounds.length > 0) return;
      appendFormat(presetOf({ size, koOnly }));
      appendRules(size);
      updateConfig(configOf(config ?? event.config, size), { team: true });
    },

    async convertToTeams({ size, koOnly }: TeamEventChoice): Promise<TeamResult> {
      const result = await guardAction({ actor, lock, name: 'team.convertToTeams' }, (event): TeamResult => {
        // Already a team event, perhaps through another desk: that counts as done, and nothing is
        // written twice.
        if (event.format) return null;
        // The ghost entry is no registered player, so it alone doesn't block the conversion.
        if (event.rounds.length > 0 || event.players.some((player) => player.id !== GHOST_ID)) {
          return 'Another desk has already registered players or paired a round — this event stays solo.';
        }
        appendFormat(presetOf({ size, koOnly }));
        // The append alone proves nothing: the event is read back, and without a format the rules
        // and the team config must not follow.
        if (!actor.getEvent().format) return SOLO_TEXT;
        appendRules(size);
        actor.append('UPDATE_CONFIG', { config: configOf(event.config, size), team: true });
        return null;
      });
      if (result !== 'sync-failed') return result;
      return "Couldn't sync with the other desks — check the connection and try again.";
    },

    setFormat: (patch: PayloadDraft<'SET_FORMAT'>['patch']) => void actor.append('SET_FORMAT', { patch }),
    setRankChain(rankChain: PayloadDraft<'SET_FORMAT'>['patch']['rankChain']) {
      const event = actor.getEvent();
      const { format } = event;
      actor.append('SET_FORMAT', { patch: { rankChain } });
      // The format looked at here is the one from before the patch. The rule is added only to an
      // event that already had a format, lacks the rule and has no knockout yet, so standings that
      // fed a knockout keep their rule.
      if (format && format.bdAfterPd !== 'decides' && !hasKnockout(event))
        actor.append('SET_RANK_RULE', rankRuleOp().payload);
    },
    setPhases: (patch: PayloadDraft<'SET_PHASES'>['patch']) => void actor.append('SET_PHASES', { patch, team: true }),

    addTeams(teams: NewTeam[]): number {
      // New seeds continue after the whole players list: with 5 entries, two added teams get seeds
      // 6 and 7.
      const entryCount = actor.getEvent().players.length;
      const wallClock = registrationTime(actor);
      const ops = teams.flatMap((team, index): NewOp[] => {
        const teamId = team.id ?? newId();
        // Blank rows stay as null for now, because captain and reserve are positions in the list
        // as it was typed. With Ann, a blank and Cy, captain 2 still finds Cy, although only two
        // members are saved.
        const byPosition = team.members.map((member) => (member.name.trim() ? memberOf(member) : null));
        // No captain means position -1, which finds nothing. A captain on a blank row finds null,
        // and the patch then leaves the key out.
        const captainMid = byPosition[team.captain ?? -1]?.mid;
        const reserveMid = byPosition[team.reserve ?? -1]?.mid;
        const logoUrl = team.logoUrl?.trim();
        const patch = {
          members: byPosition.filter((member) => member !== null),
          ...(captainMid && { captainMid }),
          ...(reserveMid && { reserveMid }),
          ...(logoUrl && { logoUrl }),
        };
        const entry = { playerId: teamId, displayName: cut(team.name), seed: entryCount + index + 1 };
        // The entry comes before the team data that refers to it by id, and one appendMany writes
        // the pairs of all teams together.
        return [
          { type: 'REGISTER_PLAYER', payload: entry, wallClock },
          { type: 'SET_TEAM', payload: { teamId, patch } },
        ];
      });
      actor.appendMany(ops);
      return teams.length;
    },

    updateTeam(teamId: string, patch: PayloadDraft<'SET_TEAM'>['patch'], newName = '') {
      const name = cut(newName);
      // The cut name is compared, so added outer spaces cause no rename, and a blank name keeps
      // the old one.
      if (name && name !== findEntry(actor.getEvent(), teamId)?.displayName) {
        actor.append('RENAME_PLAYER', { playerId: teamId, newName: name });
      }
      if (Object.keys(patch).length > 0) actor.append('SET_TEAM', { teamId, patch });
    },
    setPresent: (teamId: string, checkedIn: boolean) => void actor.append('SET_TEAM', { teamId, patch: { checkedIn } }),

    withdraw(
      teamId: string,
      { reason, annul, forfeitOpen }: { reason: string; annul: boolean; forfeitOpen?: boolean },
    ) {
      const event = actor.getEvent();
      // Counted before the drop is appended, as it decides below between walkovers and forfeits.
      const hasMatchesLeft = openRoundRobinMatches(event, teamId) > 0;
      // The drop carries the number of Swiss-stage rounds paired so far: 3 after three rounds, 0
      // before the first.
      actor.append('DROP_PLAYER', { playerId: teamId, droppedRound: swissStageRounds(event).length });
      actor.append('SET_TEAM', { teamId, patch: { withdrawal: { reason: cutText(reason, 120), annul } } });
      // Walkovers take precedence and end the method, so forfeitOpen can't give the same matches
      // away a second time.
      if (!annul && hasMatchesLeft) return void actor.append('WALKOVER', { playerId: teamId, on: true });
      if (!forfeitOpen) return;
      for (const match of event.rounds.flatMap((round) => round.matches)) {
        // Byes have no opponent to reward, and a final result stands.
        if (match.isBye || match.status === 'final') continue;
        if (match.playerAId === teamId) recordForfeit(actor, event, match.id, 'b', reason);
        else if (match.playerBId === teamId) recordForfeit(actor, event, match.id, 'a', reason);
      }
    },
    reinstate(teamId: string) {
      // Read before the withdrawal is undone, so that a walkover is switched off only where one
      // was given.
      const hasWalkover = findEntry(actor.getEvent(), teamId)?.walkover;
      actor.append('DROP_PLAYER', { playerId: teamId, droppedRound: null });
      actor.append('SET_TEAM', { teamId, patch: { withdrawal: null } });
      if (hasWalkover) actor.append('WALKOVER', { playerId: teamId, on: false });
    },
    giveWalkovers(teamId: string) {
      if (needsWalkover(actor.getEvent(), teamId)) actor.append('WALKOVER', { playerId: teamId, on: true });
    },
    // Round 0 marks a team as dropped before any round; null, as in restoreBeforeStart, lifts the
    // drop. No withdrawal note is written.
    removeBeforeStart: (teamId: string) => void actor.append('DROP_PLAYER', { playerId: teamId, droppedRound: 0 }),
    restoreBeforeStart: (teamId: string) => void actor.append('DROP_PLAYER', { playerId: teamId, droppedRound: null }),
  };
}
