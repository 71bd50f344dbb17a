/*
 * Works out the navigation of an event's workspace from the event itself: its tabs with their
 * counts, the tab to open, the tab to show for an earlier choice, and the stage text. Nothing is
 * stored here, so a new round or a changed format shows at the next call. Solo and team events
 * have their own tab ids and share only 'judge'; a choice that belongs to the other kind falls
 * back to 'players' or 'teams'.
 */
import { knockoutMode } from '../../../engine/bracket/eliminationMode';
import { knockoutRounds } from '../../../engine/bracket/knockoutRounds';
import { roundName } from '../../../engine/bracket/roundLabels';
import type { EventState } from '../../../engine/model/event';
import { findTeam, hasKnockout, isOutOfEvent, isTeamEvent } from '../../../engine/model/findInEvent';
import { eventShape } from '../../../engine/pairing/eventShape';
import { readRoster } from '../../../engine/roster/readRoster';
import { isTeamSwiss } from '../../../engine/team/teamGroups';

export type SoloTab = 'players' | 'swiss' | 'knockout' | 'judge' | 'standings' | 'settings';

/**
 * Kept as a list because isTeamTab has to look ids up while running. The type below is taken from
 * it, so an id added here reaches both.
 */
const TEAM_TABS = ['teams', 'groups', 'tko', 'judge', 'pstats'] as const;
export type TeamTab = (typeof TEAM_TABS)[number];
export type WorkspaceTab = SoloTab | TeamTab;

type TabLabel<Id = SoloTab> = { id: Id; label: string; count?: number };

const countRounds = (event: EventState, stage: 'swiss' | 'knockout') =>
  event.rounds.filter((round) => round.stage === stage).length;

/** The event has no rounds before its knockout, or will have none. */
function startsWithBracket(event: EventState): boolean {
  // Team events answer false even when they are knockout only; openingTab and teamTabs settle
  // those by themselves.
  return !isTeamEvent(event) && eventShape(event).first === 'bracket';
}

/** Where the event is worked on. */
export function openingTab(event: EventState, isCrowned: boolean): WorkspaceTab {
  // The furthest stage wins: a team event with two group rounds opens on 'groups', and on 'tko'
  // once its knockout exists.
  if (isTeamEvent(event)) return hasKnockout(event) ? 'tko' : event.rounds.length > 0 ? 'groups' : 'teams';
  if (isCrowned && !startsWithBracket(event)) return 'standings';
  return hasKnockout(event) ? 'knockout' : event.rounds.length > 0 ? 'swiss' : 'players';
}

/**
 * The literal id lets this one object fit both the solo and the team lists.
 */
const JUDGE_TAB = { id: 'judge' as const, label: '📱 Judges' };

/** `hasJudges`: phones can judge here. */
export function soloTabs(event: EventState, hasJudges = false): TabLabel[] {
  const players: TabLabel = { id: 'players', label: 'Players', count: readRoster(event).count };
  const knockoutCount = countRounds(event, 'knockout');
  const settings: TabLabel = { id: 'settings', label: 'Settings' };
  const judges = hasJudges ? [JUDGE_TAB] : [];
  if (startsWithBracket(event)) {
    return [players, { id: 'knockout', label: 'Bracket', count: knockoutCount }, ...judges, settings];
  }
  // The shape decides whether there is a Knockout tab, not the rounds: with a cut planned it shows
  // a count of 0 before the first knockout round.
  const { first, ko } = eventShape(event);
  return [
    players,
    { id: 'swiss', label: first === 'rr' ? 'Round robin' : 'Swiss', count: countRounds(event, 'swiss') },
    ...(ko ? [{ id: 'knockout' as const, label: 'Knockout', count: knockoutCount }] : []),
    ...judges,
    { id: 'standings', label: 'Standings' },
    settings,
  ];
}

/** A straight bracket has neither rounds nor standings to show. */
export function shownSoloTab(event: EventState, chosen: WorkspaceTab, hasJudges = false): SoloTab {
  // Has to come before the team check: 'judge' is in TEAM_TABS too, so isTeamTab would send it to
  // the players even when phones can judge.
  if (chosen === 'judge') return hasJudges ? 'judge' : 'players';
  if (isTeamTab(chosen)) return 'players';
  return startsWithBracket(event) && (chosen === 'swiss' || chosen === 'standings') ? 'players' : chosen;
}

const isTeamTab = (tab: WorkspaceTab): tab is TeamTab => TEAM_TABS.includes(tab as TeamTab);

export function teamTabs(event: EventState, hasJudges = false): TabLabel<TeamTab>[] {
  const { format, phases } = event;
  // Counts the entries that are found as a team and are still in the event: red and blue with blue
  // dropped give 1.
  const teamCount = event.players.filter(({ id }) => findTeam(event, id) && !isOutOfEvent(event, id)).length;
  const groups = { id: 'groups' as const, label: firstPhaseLabel(event), count: countRounds(event, 'swiss') };
  const knockout = { id: 'tko' as const, label: 'Knockout', count: countRounds(event, 'knockout') };
  // The first phase is left out only for koOnly, and the knockout only on an explicit false, so an
  // event without format or phases shows both.
  return [
    { id: 'teams', label: 'Teams', count: teamCount },
    ...(format?.koOnly ? [] : [groups]),
    ...(phases?.ko === false ? [] : [knockout]),
    ...(hasJudges ? [JUDGE_TAB] : []),
    { id: 'pstats', label: 'Player stats' },
  ];
}

export const firstPhaseLabel = (event: EventState) => (isTeamSwiss(event) ? 'Swiss' : 'Groups');

export function shownTeamTab(event: EventState, chosen: WorkspaceTab, hasJudges = false): TeamTab {
  // Looks the choice up in the list really shown, so 'groups' in a knockout-only event, or 'judge'
  // without phones, ends at 'teams'.
  return teamTabs(event, hasJudges).find(({ id }) => id === chosen)?.id ?? 'teams';
}

/** How far the event is, for the badge beside its name. */
export function stageOf(event: EventState): string {
  const stage = knockoutStage(event);
  if (stage) return `Bracket · ${stage}`;
  const swissRounds = countRounds(event, 'swiss');
  return swissRounds > 0 ? `Round ${swissRounds}` : 'Setup';
}

/**
 * Names the latest winners round by its number of matches: two give "Semifinals", one gives
 * "Final". In double elimination a single match is the "Winners final", since the grand final is
 * still to come; once that has a round, it takes over. A losers round alone does not change the
 * name, and without a winners round the answer is null, so stageOf counts rounds instead.
 */
function knockoutStage(event: EventState): string | null {
  const latest = knockoutRounds(event, 'winners').at(-1);
  if (!latest) return null;
  if (knockoutRounds(event, 'grand_final').length > 0) return 'Grand final';
  const isLast = latest.matches.length === 1;
  return isLast && knockoutMode(event) === 'double' ? 'Winners final' : roundName(latest.matches.length);
}
