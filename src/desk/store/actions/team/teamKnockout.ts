/*
 * Ends a team event, either through a knockout or by crowning a team from the standings. Guarded
 * actions check the request against the current event and answer with a sentence on refusal; after
 * that they append the stage and the pairing to the log. Starting pairs round 1 from the seeds,
 * and advancing pairs the next round from the winners of the last. Both go through pair, which
 * also records a forfeit where one side has already left. Callers pass the seeds or teams they
 * saw, so a start based on outdated data is refused.
 */
import { firstRoundPairings, type KnockoutPairing } from '../../../../engine/bracket/bracketSeedOrder';
import { crossedRefusal } from '../../../../engine/bracket/crossedTexts';
import { knockoutRounds } from '../../../../engine/bracket/knockoutRounds';
import type { EventState, Match, TeamEvent } from '../../../../engine/model/event';
import { hasKnockout, isOutOfEvent, isTeamEvent, isWinnersRoundOne } from '../../../../engine/model/findInEvent';
import { isSwissDone } from '../../../../engine/pairing/eventShape';
import { finalBestOfOp } from '../../../../engine/presets/teamRuleOps';
import { matchLoser } from '../../../../engine/standings/matchResult';
import { hasMatchStarted, teamFinalMatch } from '../../../../engine/team/boardRules';
import { activeTeamIds, qualifiersPerGroup } from '../../../../engine/team/teamGroups';
import { teamMatchId, teamRoundId } from '../../../../engine/team/teamIds';
import { teamKnockoutSeeds } from '../../../../engine/team/teamKnockoutSeeds';
import {
  legalScoreList,
  matchBoardRules,
  matchGamePoints,
  teamScoreLegality,
} from '../../../../engine/team/teamScoreLegality';
import { recordCounts, teamStandings } from '../../../../engine/team/teamStandings';
import { teamSizeLabel } from '../../../../engine/team/teamSizeLabel';
import { teamStageSummary } from '../../../../engine/team/teamStageSummary';
import { isOpenTieAt } from '../../../../engine/team/tieClasses';
import { pairWinners } from '../../../../engine/bracket/nextKnockoutRounds';
import { unlessStale } from '../staleAnswers';
import { guardTeamAction, holdsResult, type TeamDesk, type TeamResult } from './teamGuard';
import { OPPONENT_LEFT, recordForfeit } from './teamResults';

/**
 * Goes into the round and match ids. A straight knockout has no draw and uses 'ko'; an event with
 * groups uses the id of its draw, or 'nodraw' when none is stored.
 */
const drawIdOf = ({ format }: TeamEvent) => (format.koOnly ? 'ko' : (format.drawId ?? 'nodraw'));
const bestOf = ({ format }: TeamEvent) => (format.finalBo === 5 ? 5 : 3);

/** "2–0 or 2–1": the scores with which a match can be won. */
function winningScores(event: TeamEvent, match: Match): string {
  // Legal scores come for both sides, so keeping a > b drops the mirrored ones and ties. In a best
  // of 3 that leaves 2–0 and 2–1.
  const scores = legalScoreList(matchBoardRules(event, match.id), 'knockout')
    .filter(([a, b]) => a > b)
    .map(([a, b]) => `${a}–${b}`);
  // A single score stands alone. With more, the last is joined by "or" and the others by commas,
  // as in "3–0, 3–1 or 3–2".
  return scores.length < 2 ? scores.join('') : `${scores.slice(0, -1).join(', ')} or ${scores.at(-1)}`;
}

/** Whom the next round pairs; a desk may not have heard yet that this is a team event. */
function winnersOfLastRound(event: EventState) {
  const last = knockoutRounds(event, 'winners').at(-1);
  // Given to the guard as what advancing rests on: the round number together with the pairs that
  // would come out of it. Before the knockout it is undefined.
  return last && [last.roundNumber, pairWinners(event, last)];
}

/** The end of a team event: its knockout, or the crown from the standings. */
export function createTeamKnockout(desk: TeamDesk) {
  const { actor, updateConfig, crown } = desk;

  // Appends one knockout round and then settles matches whose opponent is gone. The round must be
  // in the log first, because a forfeit refers to a match by its id.
  function pair(event: TeamEvent, roundNumber: number, pairs: KnockoutPairing[], bracket?: 'bronze') {
    const kind = bracket ?? 'winners';
    const drawId = drawIdOf(event);
    const pairings = pairs.map(({ playerAId, playerBId }) => ({
      matchId: teamMatchId(event.id, drawId, 'knockout', kind, roundNumber, playerAId, playerBId),
      playerAId,
      playerBId,
      isBye: playerBId === null,
    }));
    actor.append('PAIR_ROUND', {
      ...actor.marker(event),
      roundId: teamRoundId(event.id, drawId, 'knockout', kind, roundNumber),
      roundNumber,
      stage: 'knockout',
      ...(bracket && { bracket }),
      team: true,
      pairings,
    });
    // A team may have left since the match that brought it here.
    for (const { matchId, playerAId, playerBId } of pairings) {
      // Equal answers mean that both teams are still in or both are out, and then no side can be
      // given the win. A bye has no opponent to check.
      if (playerBId === null || isOutOfEvent(event, playerAId) === isOutOfEvent(event, playerBId)) continue;
      // The event is read afresh because the one passed in dates from before the round was
      // appended. The letter is the side that stays: if A has left, 'b' wins.
      recordForfeit(actor, actor.getEvent(), matchId, isOutOfEvent(event, playerAId) ? 'b' : 'a', OPPONENT_LEFT);
    }
  }

  const broadcast = (event: TeamEvent, stage: 'cut' | 'knockout') =>
    actor.append('SET_BROADCAST', { stage, ...actor.marker(event) });

  function startWith(event: TeamEvent, seeds: string[], stage: 'cut' | 'knockout') {
    // Keeps the configured cut equal to the number of teams that really start. With a cut of 8 and
    // four seeds it becomes 4.
    if (event.config.topCut !== seeds.length) updateConfig({ ...event.config, topCut: seeds.length }, { team: true });
    broadcast(event, stage);
    // The keys of ties must stay what they were when the teams qualified.
    if (stage === 'cut') actor.append('SET_FORMAT', { patch: { tieAt: recordCounts(event) } });
    pair(event, 1, firstRoundPairings(seeds));
  }

  return {
    groupsDone() {
      const event = actor.getEvent();
      // Only an explicit false means there is no knockout, so an event without stored phases is
      // announced as well. Nothing is paired here.
      if (isTeamEvent(event) && event.phases?.ko !== false) broadcast(event, 'cut');
    },

    startKnockout: (seeds: string[], { force }: { force?: boolean } = {}) =>
      guardTeamAction(
        desk,
        { name: 'team.startKnockout', busy: 'Already starting — one moment.', force, restsOn: isSwissDone },
        (event): TeamResult => {
          if (event.phases?.ko === false) return 'This event has no knockout — the standings decide it (Groups tab).';
          if (hasKnockout(event)) {
            return 'The knockout is already paired (another desk may have started it).';
          }
          if (seeds.length < 2) return 'At least 2 teams must qualify.';
          const line = qualifiersPerGroup(event);
          // Checked before the seeds are compared: while a tie is open at the line, who qualifies
          // is itself undecided.
          if (teamStandings(event).some((group) => isOpenTieAt(group, line))) {
            return 'A tie straddles a qualifying line — put it in order with ▲▼ (Knockout tab) first.';
          }
          const current = teamKnockoutSeeds(event);
          // No tie at the cut leaves this undefined and passes. Only a tie that exists and is
          // still undecided stops the start.
          if (current.cutTie?.decided === false) return 'A tie straddles the knockout cut — decide it first.';
          // Joined as text, the lists must match in order as well as content. The same four teams
          // reversed are refused, since the order sets the pairings.
          if (String(current.seeds) !== String(seeds)) {
            return 'The standings changed (another desk entered or fixed a result) — check the knockout preview again, then start.';
          }
          startWith(event, seeds, 'cut');
          return null;
        },
      ),

    startStraightKnockout: (teamIds: string[], { force }: { force?: boolean } = {}) =>
      guardTeamAction(
        desk,
        { name: 'team.startStraightKnockout', busy: 'Already starting — one moment.', force },
        (event): TeamResult => {
          if (!event.format.koOnly) return 'This event plays groups first — start it from the Groups tab.';
          if (event.rounds.length > 0) return 'The knockout is already paired (another desk may have started it).';
          const active = activeTeamIds(event);
          // Here the order is free, unlike in startKnockout: equal length and every active team
          // present are enough. The order the caller gives becomes the seeding.
          if (active.length !== teamIds.length || !active.every((id) => teamIds.includes(id))) {
            return 'The team list changed on another desk — check the bracket preview again, then start.';
          }
          if (teamIds.length < 2) return 'At least 2 teams are needed for a knockout.';
          startWith(event, teamIds, 'knockout');
          return null;
        },
      ),

    /** Whoever asks for it has seen the newest results. */
    undoKnockout: (): TeamResult =>
      unlessStale(actor, 'team.undoKnockout', () => {
        const event = actor.getEvent();
        const rounds = event.rounds.filter((round) => round.stage === 'knockout');
        const [round] = rounds;
        // The length is tested first, so with no knockout round at all the second half never reads
        // a missing round.
        const isFirst = rounds.length === 1 && isWinnersRoundOne(round!);
        if (!isFirst) return 'Only an untouched knockout round 1 can be taken back.';
        // A single match that has been in play or has boards noted blocks the whole take-back,
        // because the round goes as one.
        if (round!.matches.some((match) => holdsResult(event, match))) {
          return 'A knockout match has already started — it can no longer be taken back.';
        }
        actor.append('UNPAIR_ROUND', {
          roundId: round!.id,
          team: true,
          ...(event.phases && { ph: event.phases.first }),
        });
        return null;
      }),

    advanceKnockout: ({ force }: { force?: boolean } = {}) =>
      guardTeamAction(
        desk,
        { name: 'team.advanceKnockout', force, restsOn: winnersOfLastRound },
        (event): TeamResult => {
          const last = knockoutRounds(event, 'winners').at(-1);
          if (!last) return 'Start the knockout first.';
          // One match in the winners' bracket is the final, and no round follows it.
          if (last.matches.length < 2) return 'The final is already paired.';
          const crossed = crossedRefusal(event);
          if (crossed) return crossed;
          const open = last.matches.filter((match) => match.status !== 'final').length;
          if (open > 0) return `${open} match${open === 1 ? '' : 'es'} still being played.`;
          // Byes and walkovers were not decided on boards, so they skip the score check. A played
          // 3–0 in a best of 3 is caught here, before its winner moves on.
          const illegal = last.matches.filter((match) => {
            if (match.isBye || match.wo) return false;
            const { a, b } = matchGamePoints(event, match);
            return teamScoreLegality(matchBoardRules(event, match.id), 'knockout', a, b) !== 'ok';
          });
          if (illegal.length > 0) {
            const scores = winningScores(event, illegal[0]!);
            return illegal.length === 1
              ? `1 result is not a legal knockout score (${scores}) — fix it first.`
              : `${illegal.length} results are not a legal knockout score (${scores}) — fix them first.`;
          }

          const next = last.roundNumber + 1;
          broadcast(event, 'knockout');
          pair(event, next, pairWinners(event, last));
          const [a, b] = last.matches.map((match) => matchLoser(event, match));
          // The match for 3rd place comes out of the semifinals only, which are the round with
          // exactly two matches, and only if both have a loser. It shares the round number of the
          // final and differs by its bracket.
          if (last.matches.length === 2 && a && b) pair(event, next, [{ playerAId: a, playerBId: b }], 'bronze');
          return null;
        },
      ),

    setFinalBo: (wanted: 3 | 5, { force }: { force?: boolean } = {}) =>
      guardTeamAction(desk, { name: 'team.setFinalBo', force }, (event): TeamResult => {
        const { teamSize, boards } = event.format;
        if (teamSize !== 3) return `A ${teamSizeLabel(teamSize)} match is already best of ${boards}.`;
        const current = bestOf(event);
        if (actor.log.getFold().championId) return `The event is crowned — the final stays best of ${current}.`;
        // There may be no final yet. Its length can then be set in advance, and only a final that
        // has started blocks the change.
        const final = teamFinalMatch(event);
        if (final && hasMatchStarted(event, final)) return `The final has started — it stays best of ${current}.`;
        if (wanted === current) return null;
        actor.append('SET_FINAL_BO', finalBestOfOp(wanted).payload);
        const after = actor.getEvent();
        // The event is read again because appending does not prove that the change took hold. If
        // the final still has its old length, the organizer is told so instead of getting null.
        if (!isTeamEvent(after) || bestOf(after) === wanted) return null;
        return `The final had already started on another desk — it stays best of ${bestOf(after)}.`;
      }),

    crownFromStandings: (teamId: string, { force }: { force?: boolean } = {}) =>
      guardTeamAction(desk, { name: 'team.crownFromStandings', force }, (event): TeamResult => {
        if (event.phases?.ko !== false) return 'This event plays a knockout — the final decides the champion.';
        // Only a champion equal to the team asked for is crowned. The refusals below go from a
        // different leader to missing results to illegal scores, so what remains at the end is a
        // tie for first place.
        const { championId, complete, open, invalid } = teamStageSummary(event);
        if (championId === teamId) {
          crown(teamId, event);
          return null;
        }
        if (championId) {
          return 'The standings changed (another desk entered or fixed a result) — check them again, then crown.';
        }
        if (!complete || open > 0) {
          return 'Not every result is in yet (another desk may have reopened one, or a round is still to be paired).';
        }
        if (invalid > 0) return 'A result is not a legal team score — fix it first.';
        return 'First place is a tie only you can decide — order it with ▲▼ first.';
      }),
  };
}
