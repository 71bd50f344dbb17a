/*
 * Assembles the public live document of a team event. It first settles which round is in front and
 * whether the knockout is held back, then derives a view of the event without the hidden rounds
 * for the board extras and the award race. Standings, places and match extras are computed up
 * front, and `liveDocument` puts them together through callbacks. The decorative parts may fail
 * without stopping the document.
 */
import { settledPlace } from '../bracket/openPlaces';
import { knockoutRounds } from '../bracket/knockoutRounds';
import { noShows } from '../bracket/noShows';
import type { EventState, Round, TeamEvent } from '../model/event';
import { findTeam } from '../model/findInEvent';
import { teamPlacements } from '../stats/teamPlacements';
import { boardRules } from '../team/boardRules';
import { RANK_KEY_LABELS } from '../team/rankChain';
import { groupLetter } from '../team/groupLetter';
import { groupIndexOf, isTeamSwiss, teamRoundRobinGroups } from '../team/teamGroups';
import { teamStandings, type TeamStandingsGroup } from '../team/teamStandings';
import { featuredRound } from './featuredRound';
import { feedEntries } from './feedEntries';
import { leagueAwardsRace } from './leagueAwardsRace';
import { liveDocument, PLAIN_AURA } from './liveDocument';
import type { LiveSnapshotBody, LiveSnapshotOptions, LiveStandingRow, LiveTeamExtras } from './liveSnapshot';
import { liveTeamExtrasByMatch } from './liveTeamExtras';
import { withoutAbsent } from './withoutAbsent';

/** The public document of a team event. */
export function buildTeamLiveSnapshot(event: TeamEvent, options: LiveSnapshotOptions): LiveSnapshotBody {
  const { format, phases } = event;
  const { featured, gated } = featuredRound(event, options);
  const view = withoutKnockout(event, gated);
  const groups = teamRoundRobinGroups(event);
  const groupOf = groupIndexOf(groups);
  const standings = liveTeamStandings(event, groups.length > 0);
  const places = teamPlacements(event);
  const noExtras = new Map<string, LiveTeamExtras>();
  // Tags and races decorate the feed; the scores must go out even when they fail.
  const extras = featured ? orElse(() => liveTeamExtrasByMatch(view, featured, options), noExtras) : noExtras;
  const rules = boardRules(event, featured);
  // The featured round may have its own length. With three boards and two to win as the event's
  // format, a best-of-5 final differs and each of its matches states 5 and 3.
  const hasOwnRules = rules.boards !== format.boards || rules.toWin !== format.toWin;

  // The order of the tests matters: a Swiss phase keeps its name with or without a knockout, and
  // an event without `phases` ends up as "Group stage".
  const phaseName = phases?.first === 'swiss' ? 'Swiss' : phases?.ko === false ? 'Round robin' : 'Group stage';
  return liveDocument(event, options, {
    standings: standingRows(event, standings, places, groups.length > 0),
    firstPhaseHeadline: `${phaseName} · Round`,
    firstPhaseShort: phases?.first === 'swiss' ? 'Swiss' : 'Group',
    // Both teams of a first-phase match share a group, so side A is enough to find it. The round's
    // own board numbers are spread last and win over the same keys in the extras.
    matchFields: (match) => {
      const group = featured?.stage === 'swiss' ? groupOf.get(match.playerAId) : undefined;
      return {
        group: group === undefined ? undefined : groupLetter(group),
        ...extras.get(match.id),
        ...(hasOwnRules && !match.isBye && { nb: rules.boards, tw: rules.toWin }),
      };
    },
    cellFields: () => ({}),
    auraOf: () => PLAIN_AURA,
    places: [...places].map(([playerId, place]) => ({ playerId, place })).sort((a, b) => a.place - b.place),
    recapFields: (id) => {
      const members = findTeam(event, id)?.members.map((member) => member.name) ?? [];
      return { members: members.length > 0 ? members : undefined };
    },
    team: {
      size: format.teamSize,
      boards: format.boards,
      toWin: format.toWin,
      advance: format.advance,
      groups: groups.length,
    },
    stages: phases && { first: phases.first, ko: phases.ko },
    race: options.championId ? undefined : orElse(() => leagueAwardsRace(view), undefined),
  });
}

/**
 * Covers only what `compute` throws while it runs; a promise that rejects later would get past it.
 * The error is dropped, so callers cannot tell a failure from the fallback.
 */
function orElse<Answer>(compute: () => Answer, fallback: Answer): Answer {
  try {
    return compute();
  } catch {
    return fallback;
  }
}

/** While the cut is held back nothing of the knockout may show, not even in the statistics. */
function withoutKnockout(event: EventState, gated: boolean): EventState {
  // Without knockout rounds the same event object comes back. Otherwise the copy is shallow: it
  // has a new `rounds` list, but the rounds in it are shared with the event and must not be
  // changed.
  const isShown = (round: Round) => round.stage !== 'knockout';
  return gated && !event.rounds.every(isShown) ? { ...event, rounds: event.rounds.filter(isShown) } : event;
}

/** Before any draw the one table of a round robin sends nobody anywhere yet. */
function liveTeamStandings(event: TeamEvent, isDrawn: boolean): TeamStandingsGroup[] {
  const standings = teamStandings(event);
  // The qualifying marks stay as they are once groups are drawn, in a Swiss phase, or when a
  // winners bracket exists.
  if (isDrawn || isTeamSwiss(event) || knockoutRounds(event, 'winners').length > 0) return standings;
  // Builds new rows instead of clearing the mark on those that `teamStandings` returned.
  return standings.map(({ group, rows }) => ({ group, rows: rows.map((row) => ({ ...row, qualifies: false })) }));
}

function standingRows(
  event: EventState,
  standings: TeamStandingsGroup[],
  places: ReadonlyMap<string, number>,
  isGrouped: boolean,
): LiveStandingRow[] {
  // No-shows are dropped after ranking and the ranks are not renumbered, so leaving out the team
  // on rank 3 would show 1, 2, 4.
  const absent = noShows(event);
  const { nameOf, seedOf, avatarOf } = feedEntries(event);
  return standings.flatMap(({ group, rows }) =>
    rows
      .filter((row) => !absent.has(row.teamId))
      .map((row) => {
        // Unlike in 1v1 events, a single drawn group already gets its letter.
        const letter = isGrouped ? groupLetter(group) : undefined;
        const name = nameOf(row.teamId);
        // Fields shared with 1v1 events are filled with team values: `points` repeats the wins,
        // and `buchholz` holds the board difference, so two 2-0 wins show 4. `why` goes out only
        // for a withdrawn team or when its text contains a semicolon.
        return withoutAbsent({
          rank: row.rank,
          name: letter === undefined ? name : `${letter} · ${name}`,
          seed: seedOf(row.teamId),
          wins: row.w,
          losses: row.l,
          points: row.w,
          buchholz: row.boardDiff,
          qualified: row.qualifies,
          place: settledPlace(event, places.get(row.teamId)),
          streak: 0,
          aura: PLAIN_AURA,
          avatar: avatarOf(row.teamId),
          handle: null,
          tiebreak: row.decidedBy ? { ...RANK_KEY_LABELS[row.decidedBy], value: row.decidedValue ?? 0 } : null,
          group: letter,
          boardDiff: row.boardDiff,
          pointDiff: row.pointDiff,
          why: row.withdrawn || row.why.includes(';') ? row.why : undefined,
        });
      }),
  );
}
