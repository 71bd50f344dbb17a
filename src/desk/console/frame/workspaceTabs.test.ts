/*
 * Checks which tabs solo and team events show, which one opens first, what replaces a choice that
 * does not fit, and what the stage badge reads. The events are built from short texts, so a case
 * reads as players, rounds and configuration. Each tab list is flattened into one string, which
 * compares order, labels and counts at once.
 */
import { expect, test } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import { teamEventWhere } from '../../../../tests/kit/teamEventWhere';
import { openingTab, shownSoloTab, shownTeamTab, soloTabs, stageOf, teamTabs } from './workspaceTabs';

const players = 'ana ben cem dia';
/**
 * Two matches in the first winners round, so as the latest round it is named Semifinals; the cases
 * that add a second round with one match get a later name.
 */
const semifinals = 'winners 1: ana 4-1 dia, ben 4-2 cem';

test.each([
  {
    event: eventWhere({ players, swiss: ['ana 4-1 ben, cem 2:3 dia'] }),
    tabs: 'Players 4, Swiss 1, Knockout 0, Standings, Settings',
    stage: 'Round 1',
    because: 'Swiss with a cut',
  },
  {
    event: eventWhere({
      players,
      swiss: ['ana 4-1 ben, cem 2:3 dia'],
      knockout: [semifinals, 'winners 2: ana 4-1 ben'],
    }),
    tabs: 'Players 4, Swiss 1, Knockout 2, Standings, Settings',
    stage: 'Bracket · Final',
    because: 'the rounds are over once the knockout has begun',
  },
  {
    event: eventWhere({ players, config: { topCut: 0 } }),
    tabs: 'Players 4, Swiss 0, Standings, Settings',
    stage: 'Setup',
    because: 'the standings decide',
  },
  {
    event: eventWhere({ players, phases: { first: 'rr', ko: false } }),
    tabs: 'Players 4, Round robin 0, Standings, Settings',
    stage: 'Setup',
    because: 'no knockout follows, whatever cut the configuration names',
  },
  {
    event: eventWhere({ players, config: { bracketOnly: true, topCut: 4 }, knockout: [semifinals] }),
    tabs: 'Players 4, Bracket 1, Settings',
    stage: 'Bracket · Semifinals',
    because: 'a straight bracket has no standings',
  },
  {
    event: eventWhere({
      players,
      config: { elimination: 'double' },
      knockout: [semifinals, 'losers 1: dia 4-1 cem', 'winners 2: ana 4-1 ben'],
    }),
    tabs: 'Players 4, Bracket 3, Settings',
    stage: 'Bracket · Winners final',
    because: 'only knockout rounds: a bracket, even if the configuration does not say so',
  },
])('$tabs at $stage: $because', ({ event, tabs, stage }) => {
  // A tab without a count joins an undefined, which join turns into nothing, and trim takes away
  // the space left over. So Standings stands bare, while a count of 0 still shows, as in "Knockout
  // 0".
  expect(
    soloTabs(event)
      .map(({ label, count }) => [label, count].join(' ').trim())
      .join(', '),
  ).toBe(tabs);
  expect(stageOf(event)).toBe(stage);
});

test('a tab that went away when another laptop changed the format shows the players', () => {
  // Both events have only players, so the shape comes from the configuration alone: bracketOnly
  // makes the first a straight bracket, which has no place for the choices 'swiss' and
  // 'standings'.
  const bracket = eventWhere({ players, config: { bracketOnly: true } });
  const withoutCut = eventWhere({ players, config: { topCut: 0 } });
  expect([shownSoloTab(bracket, 'swiss'), shownSoloTab(bracket, 'standings')]).toEqual(['players', 'players']);
  expect([shownSoloTab(bracket, 'knockout'), shownSoloTab(withoutCut, 'knockout')]).toEqual(['knockout', 'knockout']);
});

test.each([
  { story: {}, tabs: 'Teams 1, Groups 0, Knockout 0, Player stats', because: 'a team that left is not counted' },
  {
    story: { phases: { first: 'swiss', ko: false } },
    tabs: 'Teams 1, Swiss 0, Player stats',
    because: 'the table decides',
  },
  {
    story: { format: { koOnly: true } },
    tabs: 'Teams 1, Knockout 0, Player stats',
    because: 'nothing comes before it',
  },
] as const)('a team event shows $tabs: $because', ({ story, tabs }) => {
  // Two teams enter, but blue dropped at round 0, hence "Teams 1" in each case. The story is
  // spread last, so its phases or format join this base.
  const event = teamEventWhere({
    teams: { red: 'ron', blue: 'ben' },
    entries: { blue: { droppedRound: 0 } },
    ...story,
  });
  expect(
    teamTabs(event)
      .map(({ label, count }) => [label, count].join(' ').trim())
      .join(', '),
  ).toBe(tabs);
  // Asks for a solo tab, the first phase and the knockout in turn. 'players' is no team tab, so it
  // falls back to 'teams'; the other two hold only where the expected list names them. The cast is
  // there for the type alone, as 'players' is passed on purpose.
  expect(['players', 'groups', 'tko'].map((tab) => shownTeamTab(event, tab as 'groups'))).toEqual([
    'teams',
    tabs.includes('Groups') || tabs.includes('Swiss') ? 'groups' : 'teams',
    tabs.includes('Knockout') ? 'tko' : 'teams',
  ]);
});

const bothFinal = 'ana 4-1 ben, cem 2:3 dia';
const teams = { red: 'ron', blue: 'ben' };
// The third and fourth cases differ only in the crown, which moves the event from its knockout to
// the standings. The fifth is crowned too but has only knockout rounds, so it stays on the
// bracket.
test.each([
  { event: eventWhere({ players }), opens: 'players' },
  { event: eventWhere({ players, swiss: [bothFinal] }), opens: 'swiss' },
  { event: eventWhere({ players, swiss: [bothFinal], knockout: [semifinals] }), opens: 'knockout' },
  { event: eventWhere({ players, swiss: [bothFinal], knockout: [semifinals] }), isCrowned: true, opens: 'standings' },
  { event: eventWhere({ players, knockout: [semifinals] }), isCrowned: true, opens: 'knockout' },
  { event: teamEventWhere({ teams }), opens: 'teams' },
  { event: teamEventWhere({ teams, swiss: ['red 2-1 blue'] }), opens: 'groups' },
  { event: teamEventWhere({ teams, swiss: ['red 2-1 blue'], knockout: ['winners 1: red 2-0 blue'] }), opens: 'tko' },
])('an event opens where it is worked on: $opens', ({ event, isCrowned = false, opens }) => {
  expect(openingTab(event, isCrowned)).toBe(opens);
});

test('a team event in its knockout no longer counts the rounds before', () => {
  const event = teamEventWhere({ teams, swiss: ['red 2-1 blue'], knockout: ['winners 1: red 2-0 blue'] });
  // One earlier round is stored as well, yet the text is not "Round 1": a winners round exists,
  // and its single match makes it the Final.
  expect(stageOf(event)).toBe('Bracket · Final');
});
