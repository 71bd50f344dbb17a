/*
 * Starts a team Swiss, pairs each further round from the standings and changes the planned length.
 * The checks return a text for the screen, or null when nothing stands in the way, and the log is
 * written only after they pass. The start makes a draw id and stores it on round 1; later rounds
 * read it there to build their own ids. Starting and pairing run under guardTeamAction, while a
 * change of length acts on the current event at once. Whatever prolongs the Swiss first takes back
 * an announced cut.
 */
import type { EventState, Round, TeamEvent } from '../../../../engine/model/event';
import { hasKnockout, isTeamEvent, latestSwissRound } from '../../../../engine/model/findInEvent';
import { swissStageRounds } from '../../../../engine/pairing/eventShape';
import { teamBaseConfig } from '../../../../engine/presets/planEventFormat';
import { DEFAULT_KNOCKOUT_SIZE } from '../../../../engine/team/teamFormatPreset';
import { activeTeamIds, isTeamSwiss } from '../../../../engine/team/teamGroups';
import { teamRoundId } from '../../../../engine/team/teamIds';
import { isValidTeamScore, matchGamePoints } from '../../../../engine/team/teamScoreLegality';
import { MAX_SWISS_ROUNDS, teamSwissPairingPayload } from '../../../../engine/team/teamSwissRoundPairings';
import { freshEvent } from '../guardAction';
import { unlessStale } from '../staleAnswers';
import { guardTeamAction, NOT_TEAM_TEXT, type TeamDesk, type TeamResult } from './teamGuard';

/**
 * Gives a whole number from 1 to MAX_SWISS_ROUNDS: 4.7 becomes 4, while 0, a negative number and
 * NaN become 1.
 */
const clampRounds = (count: number) => Math.min(MAX_SWISS_ROUNDS, Math.max(1, Math.floor(count) || 1));

export type CommunityMap = ReadonlyMap<string, string>;
/**
 * What the screen passes to the start: what the organizer saw and chose, which is checked against
 * the event as it is after syncing.
 */
export type StartSwissOptions = {
  force?: boolean;
  /** The number of teams that the screen showed. */
  teams: number;
  /**
   * The wished length, which passes through clampRounds before it is saved.
   */
  rounds: number;
  /** Asks which community each team stands for; false when the organizer cancelled. */
  communityOf?: () => Promise<CommunityMap | null | false>;
};

/** Why the next round can't be paired from the standings yet. */
function missingResults(event: TeamEvent, { roundNumber, matches }: Round): string | null {
  // A bye has no result to wait for and no score to check.
  const played = matches.filter((match) => !match.isBye);
  const open = played.filter((match) => match.status !== 'final').length;
  if (open > 0) {
    return `Round ${roundNumber} still has ${open} open match${open === 1 ? '' : 'es'} — a Swiss round is paired from the standings, so every result must be in first.`;
  }
  // Reached only when every played match is final. A walkover is exempt, as its score needn't be
  // one that the format allows.
  const invalid = played.filter((match) => {
    const { a, b } = matchGamePoints(event, match);
    return !match.wo && !isValidTeamScore(a, b, event.format);
  }).length;
  if (invalid === 0) return null;
  return invalid === 1
    ? `1 result in round ${roundNumber} is not a legal team score — fix it first.`
    : `${invalid} results in round ${roundNumber} are not a legal team score — fix them first.`;
}

/**
 * Runs before the community question and, through startSwiss, once more after it. The order
 * matters: the kind of event and its rounds come first, so the count of teams is compared only
 * where a start is possible at all.
 */
function startProblem(event: TeamEvent, teams: number): string | null {
  if (!isTeamSwiss(event)) return 'This event is not set to Swiss rounds (another desk may have changed it).';
  if (event.rounds.length > 0) return 'Round 1 is already paired (another desk may have started it).';
  const count = activeTeamIds(event).length;
  if (count < 2) return 'At least 2 teams are needed.';
  // The organizer chose the number of rounds for the teams on screen. With 9 teams now and 8
  // shown, the start stops so that the choice can be looked at again.
  if (count === teams) return null;
  return `The roster changed while every desk synced: ${count} teams now (this screen showed ${teams}). Check the rounds, then press Start again.`;
}

/** One field of teams, paired from the standings round after round. */
export function createTeamSwiss(desk: TeamDesk) {
  const { actor, updateConfig } = desk;

  // Only the start passes communities; later rounds are paired without them. The draw id is
  // written on round 1 alone, the one place where pairSwissRound looks for it.
  function appendRound(event: TeamEvent, drawId: string, roundNumber: number, communityOf?: CommunityMap | null) {
    const { pairings } = teamSwissPairingPayload(event, drawId, roundNumber, { communityOf });
    actor.append('PAIR_ROUND', {
      ...actor.marker(event),
      roundId: teamRoundId(event.id, drawId, 'swiss', 'sw', roundNumber),
      roundNumber,
      stage: 'swiss',
      team: true,
      ...(roundNumber === 1 && { drawId }),
      pairings,
    });
  }

  /** The cut was announced, but the rounds go on: the feed shows them again. */
  function takeBackCut(event: EventState) {
    // Any other broadcast stage is left alone, so callers needn't check whether a cut was
    // announced.
    if (actor.log.getFold().broadcast !== 'cut') return;
    actor.append('SET_BROADCAST', { stage: 'knockout', ...actor.marker(event) });
  }

  return {
    startSwiss: ({ force, teams, rounds, communityOf }: StartSwissOptions) =>
      guardTeamAction(
        desk,
        { name: 'team.startSwiss', busy: 'Already starting — one moment.', force },
        async (first) => {
          // Checked before the question, so nobody is asked about a start that can't happen.
          const problem = startProblem(first, teams);
          if (problem) return problem;
          // Null means no communities and lets the start go on; only false, the cancelled
          // question, ends it.
          const communities = communityOf ? await communityOf() : null;
          if (communities === false) return 'cancelled';
          // The question waited for a person: the event may have changed meanwhile.
          const event = communityOf ? await freshEvent(actor, force) : first;
          if (!event) return 'sync-failed';
          // Repeated because the event may have been read again, and the one that was first handed
          // in says nothing about this one.
          if (!isTeamEvent(event)) return NOT_TEAM_TEXT;
          // The second check uses the event after the wait, so a team that joined or a round
          // paired meanwhile still stops the start.
          const laterProblem = unlessStale(actor, 'team.startSwiss', () => startProblem(event, teams));
          if (laterProblem) return laterProblem;

          const { format, config, phases } = event;
          const topCut = phases?.ko === false ? 0 : (format.koSize ?? DEFAULT_KNOCKOUT_SIZE);
          updateConfig(teamBaseConfig(config, { swissRounds: clampRounds(rounds), topCut }, format.toWin), {
            team: true,
          });
          // A new id for each start sets its round ids apart from those of an earlier start that
          // was taken back.
          appendRound(event, actor.context.newId().slice(0, 8), 1, communities);
          return null;
        },
      ),

    pairSwissRound: ({ round, force }: { round: number; force?: boolean }) =>
      guardTeamAction(
        desk,
        { name: 'team.pairSwissRound', busy: 'Already pairing — one moment.', force },
        (event): TeamResult => {
          if (!isTeamSwiss(event)) return 'This event is not a Swiss.';
          if (hasKnockout(event)) return 'The knockout has started — the Swiss is over.';
          const paired = swissStageRounds(event);
          // Without round 1, or without an id on it, there is nothing to build the next round's id
          // from, so pairing stops.
          const drawId = paired.find(({ roundNumber }) => roundNumber === 1)?.drawId;
          if (!drawId) return 'Start the Swiss first.';
          const next = 1 + Math.max(...paired.map(({ roundNumber }) => roundNumber));
          // The round that the screen asked for must be the next one. If round 4 was paired
          // elsewhere meanwhile, next is 5 and a request for 4 changes nothing.
          if (next !== round) return `Round ${round} was already paired by another desk — nothing was changed.`;
          const { swissRounds } = event.config;
          if (next > swissRounds)
            return `All ${swissRounds} Swiss rounds are paired — add a round first if you want another.`;
          // Another laptop may have reopened a match of any round.
          const notReady = paired.map((before) => missingResults(event, before)).find((problem) => problem !== null);
          // Of all the paired rounds, the first one with a problem is reported, so the organizer
          // gets one message at a time.
          if (notReady) return notReady;
          // Only after every check, so a refused pairing leaves the announced cut in place.
          takeBackCut(event);
          appendRound(event, drawId, next);
          return null;
        },
      ),

    // Null stands both for a change made and for nothing to do, as in an event that is no Swiss or
    // already has this length.
    setSwissRounds(count: number, crowned: boolean): TeamResult {
      const event = actor.getEvent();
      if (!isTeamSwiss(event)) return null;
      if (hasKnockout(event)) return 'The knockout has started — the Swiss length is fixed.';
      if (crowned) return 'The event is crowned — the Swiss length is fixed.';
      // Clamped before the comparisons, so a count above the maximum is judged as the maximum.
      const swissRounds = clampRounds(count);
      const paired = latestSwissRound(event)?.roundNumber ?? 0;
      // With 4 rounds paired, 3 is refused but 4 is allowed, which ends the Swiss with the round
      // already paired.
      if (swissRounds < paired) return `${paired} rounds are already paired.`;
      if (swissRounds === event.config.swissRounds) return null;
      // Only a longer Swiss contradicts an announced cut; a shorter one leaves it standing.
      if (swissRounds > event.config.swissRounds) takeBackCut(event);
      updateConfig({ ...event.config, swissRounds }, { team: true });
      return null;
    },
  };
}
