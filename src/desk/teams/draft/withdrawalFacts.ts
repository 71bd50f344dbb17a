/*
 * Works out what becomes of a team's matches if it is withdrawn now, and puts that into words for
 * the organizer. `withdrawalFacts` gathers the counts, and the text functions take its result, so
 * that label, hint and summary rest on the same numbers. `whatHappens` also reads the event
 * itself, because what it says about placing depends on the format.
 */
import type { EventState } from '../../../engine/model/event';
import { hasKnockout, isTeamEvent, swissStageMatches } from '../../../engine/model/findInEvent';
import { roundRobinSchedule } from '../../../engine/pairing/roundRobinSchedule';
import { openRoundRobinMatches } from '../../../engine/team/openRoundRobinMatches';
import { isTeamSwiss, teamRoundRobinGroups } from '../../../engine/team/teamGroups';
import { matchGamePoints } from '../../../engine/team/teamScoreLegality';
import { isolateName } from '../../../shared/isolateName';
import { entryName } from '../official/officialRoster';

/** What a team leaves behind when it goes now. */
export function withdrawalFacts(t: EventState, entryId: string) {
  const plays = ({ playerAId, playerBId }: { playerAId: string; playerBId: string | null }) =>
    playerAId === entryId || playerBId === entryId;
  const group = isTeamEvent(t) ? teamRoundRobinGroups(t).find((ids) => ids.includes(entryId)) : undefined;
  // Spans the rounds of every stage, so `stage` is kept beside each match: the count of matches to
  // be paired below needs the swiss ones alone.
  const unfinished = t.rounds.flatMap(({ stage, matches }) =>
    matches.flatMap((match) => (plays(match) && !match.isBye && match.status !== 'final' ? [{ stage, match }] : [])),
  );
  const knockoutStarted = hasKnockout(t);
  // Once the knockout has started this is false, and `matchesLeft` stays 0 even if group matches
  // were never finished.
  const inGroups = !t.format?.koOnly && !isTeamSwiss(t) && !knockoutStarted;
  const matchesLeft = inGroups ? openRoundRobinMatches(t, entryId) : 0;
  // `toBePaired` takes the matches already on the schedule off those left: 3 left with 1
  // unfinished swiss match gives 2. It is held at 0 when more are unfinished than left. A team
  // without a group passes an empty list to the schedule.
  return {
    knockoutStarted,
    inGroups,
    groupMatches: roundRobinSchedule(group ?? [])
      .flat()
      .filter((pair) => pair.includes(entryId)).length,
    played: swissStageMatches(t).filter((match) => plays(match) && match.status === 'final' && !match.wo).length,
    matchesLeft,
    toBePaired: Math.max(0, matchesLeft - unfinished.filter(({ stage }) => stage === 'swiss').length),
    /** "Storm (1–0)" */
    unfinished: unfinished.map(({ match }) => {
      // May be null, as `playerBId` can be; the dash then stands in for the name.
      const other = match.playerAId === entryId ? match.playerBId : match.playerAId;
      const { a, b } = matchGamePoints(t, match);
      return `${isolateName((other && entryName(t, other)) || '—')} (${a}–${b})`;
    }),
  };
}

export type WithdrawalFacts = ReturnType<typeof withdrawalFacts>;

const es = (count: number) => (count === 1 ? '' : 'es');

/** What walkovers would mean for the opponents. */
export function walkoverText({ matchesLeft, toBePaired, unfinished }: WithdrawalFacts): string {
  // Zero also means that the team is not in a group stage, so this text names no number.
  if (matchesLeft === 0) {
    return 'Results already played stand. Any match they have not played becomes a W/O win for the opponent: +1 match win, no board or point difference.';
  }
  const paired = toBePaired > 0 ? `${toBePaired} still to be paired` : '';
  // With 3 left and one in play it reads "— vs Storm (1–0) in play, 2 still to be paired —"; with
  // none in play, "(3 still to be paired)". If both are empty, nothing is added.
  const detail =
    unfinished.length > 0
      ? ` — vs ${unfinished.join(' · ')} in play${paired && `, ${paired}`} —`
      : paired && ` (${paired})`;
  const [becomes, wins] = matchesLeft === 1 ? ['becomes a', 'win'] : ['become', 'wins'];
  return `Results already played stand. Their ${matchesLeft} match${es(matchesLeft)} not played yet${detail} ${becomes} W/O ${wins} for the opponent: +1 match win, no board or point difference.`;
}

export function annulHint({ played, groupMatches }: WithdrawalFacts): string {
  // Exactly half is not under half: 2 of 4 gives no hint, 2 of 5 does. The check for zero keeps
  // the hint away from a team without group matches.
  const isUnderHalf = groupMatches > 0 && played < groupMatches / 2;
  return `(They played ${played} of ${groupMatches} group matches${isUnderHalf ? ' — under half, so annulling is an option' : ''}.)`;
}

export function forfeitLabel({ inGroups, unfinished }: WithdrawalFacts): string {
  const matches = `${unfinished.length} unfinished match${es(unfinished.length)}`;
  return inGroups
    ? `Close their ${matches} — it never counts, their results are annulled`
    : `Forfeit their ${matches} to the opponent`;
}

/** The whole decision in words, before it is made. */
export function whatHappens(t: EventState, entryId: string, facts: WithdrawalFacts, annul: boolean): string {
  const { knockoutStarted, inGroups, matchesLeft } = facts;
  // The order decides. Knockout formats and a started knockout say nothing about placing, and an
  // event without a knockout is told apart before the swiss case, as nobody qualifies there. An
  // unset `phases.ko` does not count as "no knockout".
  const placed =
    knockoutStarted || t.format?.koOnly
      ? ''
      : t.phases?.ko === false
        ? ' and placed after every team still in it'
        : isTeamSwiss(t)
          ? ' and is not paired again — it can no longer qualify, the next team in the table moves up'
          : ' and can no longer qualify — the next team in their bracket moves up';
  // Annulling wins over the number of matches left. Outside the groups no walkovers are promised,
  // since `matchesLeft` is always 0 there.
  const results = inGroups
    ? annul
      ? 'Their results are annulled and their remaining opponents rest.'
      : matchesLeft > 0
        ? `Results already played stand; the opponents get the win (W/O) for the ${matchesLeft} match${es(matchesLeft)} left.`
        : 'Results already played stand; they have no group match left.'
    : annul
      ? 'Their results are annulled.'
      : 'Results already played stand.';
  return `${entryName(t, entryId)} is out of the event${placed}. ${results} You can reinstate them later from the Teams tab.`;
}
