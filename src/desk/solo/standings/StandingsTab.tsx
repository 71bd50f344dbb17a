/*
 * Shows the standings of an event: a card for the leader, the ranked table and, once the event is
 * completed, the list of final places. The ranking arrives already sorted, and the code here
 * filters and labels it but does not reorder it. The event's shape decides the wording and the
 * rows: a round robin and a Swiss event get different titles and tiebreak texts, and a knockout
 * narrows the table to its entrants.
 */
import { knockoutEntrants } from '../../../engine/bracket/knockoutEntrants';
import { openPlaces } from '../../../engine/bracket/openPlaces';
import { placesSoFar } from '../../../engine/bracket/placesSoFar';
import { topCutSize } from '../../../engine/bracket/topCutSize';
import type { EventState } from '../../../engine/model/event';
import { findEntry, hasKnockout } from '../../../engine/model/findInEvent';
import { eventShape } from '../../../engine/pairing/eventShape';
import type { StandingsEntry } from '../../../engine/standings/rankStandings';
import { isRoundRobinGroups } from '../../../engine/standings/roundRobinGroups';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { monoDigitsStyle, placeTextColor } from '../../../kit/style/styleTokens';
import { StandingsTable } from '../../views/StandingsTable';
import { TiebreakExplainer } from '../../views/TiebreakExplainer';

type StandingsTabProps = {
  tournament: EventState;
  ranked: readonly StandingsEntry[];
  completed?: boolean;
  historyEnabled?: boolean;
};

/**
 * Three wins and one loss with 9 points read "3–1 · 9 pts".
 */
const recordText = ({ standing }: StandingsEntry) => `${standing.wins}–${standing.losses} · ${standing.score} pts`;

export function StandingsTab({ tournament, ranked, completed = false, historyEnabled = false }: StandingsTabProps) {
  // The leader is the first row of the whole ranking, not of the rows cut down for the table
  // below. An empty ranking has no first row, so the early return also protects every later use of
  // leader.
  const [leader] = ranked;
  if (!leader) return <Card>No players yet — add a roster to see standings.</Card>;

  const isRoundRobin = isRoundRobinGroups(tournament);
  const isCut = hasKnockout(tournament);
  const entrants = isCut ? knockoutEntrants(tournament) : null;
  // No entrants set means no cut, and the whole ranking is shown. Filtering keeps the order of the
  // ranking.
  const rows = entrants ? ranked.filter((row) => entrants.has(row.playerId)) : ranked;
  // Falls back to the id, so a row whose entry is not found still has something to show.
  const nameOf = (id: string) => findEntry(tournament, id)?.displayName ?? id;

  return (
    <div className="bx-stack">
      {completed && <FinalStandings tournament={tournament} ranked={ranked} nameOf={nameOf} />}
      <Card accentEdge>
        <div className="bx-row">
          <Badge tone="accent" solid>
            {leaderTitle(tournament)}
          </Badge>
          <strong className="desk-leader">{nameOf(leader.playerId)}</strong>
          <span style={{ ...monoDigitsStyle, color: 'var(--text-2)' }}>
            {recordText(leader)} · {tieText(leader, isRoundRobin)}
          </span>
        </div>
      </Card>
      <Card title={tableTitle(tournament, completed)} padded={false}>
        <StandingsTable tournament={tournament} ranked={rows} variant="full" historyEnabled={historyEnabled} />
        <TiebreakExplainer tournament={tournament} />
      </Card>
    </div>
  );
}

type FinalStandingsProps = Pick<StandingsTabProps, 'tournament' | 'ranked'> & { nameOf: (id: string) => string };

/**
 * Takes the order from the decided places and looks each player's record up by id, since a
 * knockout can place players differently from the ranking.
 */
function FinalStandings({ tournament, ranked, nameOf }: FinalStandingsProps) {
  const places = placesSoFar(tournament);
  // Without a place to list, the card is left out altogether.
  if (places.length === 0) return null;
  const rows = new Map(ranked.map((row) => [row.playerId, row]));
  const open = openPlaces(tournament);
  return (
    <Card title="Final standings">
      <ol className="desk-places">
        {places.map(({ playerId, place }) => {
          // An open place keeps its number but shows neither name nor record, and gets no podium
          // style even when it is 1, 2 or 3.
          const isOpen = open.has(place);
          const row = isOpen ? undefined : rows.get(playerId);
          return (
            <li key={playerId} className={place <= 3 && !isOpen ? 'desk-places__podium' : undefined}>
              <span className="desk-places__place" style={{ color: placeTextColor(place) }}>
                {place}
              </span>
              <span className="desk-places__name">{isOpen ? 'playing out…' : nameOf(playerId)}</span>
              {row && <span style={{ ...monoDigitsStyle, color: 'var(--text-2)' }}>{recordText(row)}</span>}
            </li>
          );
        })}
      </ol>
      <p className="bx-hint">
        Decided by the knockout (final · 3rd-place · placement playoffs); the rest fall in by{' '}
        {isRoundRobinGroups(tournament) ? 'round-robin' : 'Swiss'} standing.
      </p>
    </Card>
  );
}

function leaderTitle(event: EventState): string {
  if (!isRoundRobinGroups(event)) return 'Swiss King';
  // With a knockout in the event's shape, first in the round robin is called the leader, not the
  // 1st.
  return !eventShape(event).ko ? 'Round-robin 1st' : 'Round-robin leader';
}

/** A chain without Buchholz has no such value to show. */
function tieText({ standing, tiebreakers }: StandingsEntry, isRoundRobin: boolean): string {
  // Tested against undefined and not for truth, so a Buchholz of 0 is still shown as "Buch 0".
  if (!isRoundRobin && tiebreakers.buchholz !== undefined) return `Buch ${tiebreakers.buchholz}`;
  // Game points 12 for and 9 against give "GD 3"; more against than for gives a negative number.
  return `GD ${standing.gamePointsFor - standing.gamePointsAgainst}`;
}

function tableTitle(event: EventState, completed: boolean): string {
  // Completion is asked first, so a finished Swiss event with a knockout reads "Swiss standings"
  // and not "Top 8 · knockout cut".
  if (completed) return isRoundRobinGroups(event) ? 'Round-robin standings' : 'Swiss standings';
  return hasKnockout(event) ? `Top ${topCutSize(event)} · knockout cut` : 'Standings';
}
