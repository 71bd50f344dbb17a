/*
 * Builds the rules panel for the team board: a fixed list of rules, one of them holding a points
 * table, is handed to the shared Explainer. Everything here is static text and numbers for
 * reading. No score is worked out from them, so an edit changes only what players are told.
 */
import { Explainer, PointsTable, type ExplainedRule } from './Explainer';

const TOP_TEAMS_PLACE_COLUMNS = ['1st', '2nd', '3rd–4th', '5th–8th', '9th–16th', '17th–32nd', '33rd–64th'];

/**
 * A row starts with the field size, then holds seven values in the order of
 * TOP_TEAMS_PLACE_COLUMNS. A null stands for a place without points and keeps the row as long as
 * the head. With 20 teams the '16+' row applies: 100 for 1st, 15 for 5th–8th, nothing from 9th on.
 */
const TOP_TEAMS_PLACEMENT_POINTS = [
  ['128+', 320, 200, 100, 50, 25, 12, 6],
  ['64+', 250, 150, 75, 40, 20, 10, null],
  ['32+', 200, 120, 60, 30, 15, null, null],
  ['16+', 100, 60, 30, 15, null, null, null],
  ['12+', 40, 24, 12, 6, null, null, null],
  ['8+', 25, 15, 8, null, null, null, null],
  ['4+', 10, 6, null, null, null, null, null],
];

const RULES: ExplainedRule[] = [
  {
    icon: '🏟️',
    title: 'Bigger fields pay more',
    text: (
      <>
        Points by final place. The field = teams that played at least one match.
        <PointsTable head={['Teams', ...TOP_TEAMS_PLACE_COLUMNS]} rows={TOP_TEAMS_PLACEMENT_POINTS} />
        Fewer than 4 teams: no placement points.
      </>
    ),
  },
  {
    icon: '🛡️',
    title: 'Official teams only',
    text: "A team becomes official at the desk of a verified community's event. Other teams still count toward the size of the event, but don't appear here.",
  },
  {
    icon: '⚔️',
    title: 'Every match win counts',
    text: 'Each team match won adds +1 pt at events with 8 or more teams.',
  },
  {
    icon: '🎖️',
    title: 'Only the best 8 results count',
    text: "A team's best 8 events of the year make its score.",
  },
  {
    icon: '💥',
    title: 'A winless event costs 10',
    text: 'Winning no match at an event of 8 or more teams costs −10, and that result always counts.',
  },
  {
    icon: '🔁',
    title: 'Points stay with the team',
    text: 'Players may change teams between events; the points belong to that team. Results lock 12 hours after the champion is crowned.',
  },
  {
    icon: '🔄',
    title: 'Fresh every year',
    text: 'Results from Jan 1 to Dec 31 count. The board starts fresh every New Year.',
  },
];

export const TopTeamsExplainer = () => <Explainer title="How Vud Odiro works" rules={RULES} />;
