/*
 * Shows one group of the standings as a table, with the reason for each place and buttons where
 * teams are level on everything. The rows arrive already ranked; rows that share a tieKey form one
 * tie, and tieClasses tells what depends on it. A press on ▲ or ▼ goes through move, which stores
 * a new order for the whole tie, and the reordered rows come back through the props. The buttons
 * need a complete first phase, at least one result and no lock.
 */
import { useRef, type ReactNode } from 'react';
import type { TeamEvent } from '../../../engine/model/event';
import { swissStageMatches } from '../../../engine/model/findInEvent';
import { RANK_KEY_LABELS, swapChainItems } from '../../../engine/team/rankChain';
import { isTeamSwiss, qualifiersPerGroup } from '../../../engine/team/teamGroups';
import type { TeamStandingsEntry, TeamStandingsGroup } from '../../../engine/team/teamStandings';
import { isOpenTieAt, tieClasses } from '../../../engine/team/tieClasses';
import { Button } from '../../../kit/controls/Button';
import { classNames } from '../../../kit/style/classNames';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { warningTextStyle } from '../../../kit/style/styleTokens';
import { signedNumber } from '../../../shared/signedNumber';
import type { TournamentSession } from '../../store/deskStore';
import { EntryLabel } from '../../views/EntryLabel';
import { useGlide } from '../../views/useGlide';
import { entryName } from '../official/officialRoster';
import { MoveButtons } from './MoveButtons';
import { TEAM_TABLE_SHEET } from './teamTableSheet';
import { TIE_CLASS_TEXTS, tiedOnEverythingText } from './tiebreakTexts';
import { clearedGroupOrder, groupTieOrderPatch } from './tieOrder';

type TeamStandingsTableProps = {
  t: TeamEvent;
  /** One bracket of the standings, or the only one of a Swiss. */
  group: TeamStandingsGroup | undefined;
  regNo: ReadonlyMap<string, number>;
  store: TournamentSession;
  /** A knockout round exists: the order it was seeded from stands. */
  locked: boolean;
  /** The first phase is complete, so that ties can be put in order. */
  decide: boolean;
  /** The first place (from 0) that only some groups send to the knockout. */
  cutPlace?: number | null;
};

/** Why every team stands where it stands, and ▲▼ where only the organizer can tell. */
export function TeamStandingsTable(props: TeamStandingsTableProps) {
  injectStyleOnce('bx-team-table-style', TEAM_TABLE_SHEET);
  const { t, group, regNo, store, locked, decide, cutPlace = null } = props;
  const body = useRef<HTMLTableSectionElement>(null);
  // The joined ids change when the teams or their order do, not when only a score does. Both hooks
  // stand before the early return because React needs the same hooks on every render.
  useGlide(body, group?.rows.map((row) => row.teamId).join() ?? '');
  if (!group) return null;

  const { rows } = group;
  // In a Swiss a final bye is not enough to count as a result; elsewhere one win or loss in the
  // group will do.
  const hasResults = isTeamSwiss(t)
    ? swissStageMatches(t).some((match) => match.status === 'final' && !match.isBye)
    : rows.some(({ w, l }) => w + l > 0);
  const perGroup = qualifiersPerGroup(t);
  // Only an explicit false counts: an event without phases is treated as one with a knockout.
  const noKnockout = t.phases?.ko === false;
  // One switch for the buttons, the urgent marks and the texts that call for a decision, so that
  // they come and go together.
  const canOrder = decide && hasResults && !locked;
  const classes = tieClasses(group, perGroup, noKnockout, cutPlace);
  // Doesn't ask for results, so an order set earlier can still be cleared when none are left. Null
  // hides the button.
  const cleared = decide && !locked ? clearedGroupOrder(t.format, group.group) : null;
  // Keeps the order of the table. A row without a tieKey would be grouped with every other row
  // that has none, so callers check the key first.
  const tieOf = ({ tieKey }: TeamStandingsEntry) => rows.filter((row) => row.tieKey === tieKey);

  function whyOf(row: TeamStandingsEntry): ReactNode {
    if (!hasResults) return 'no results yet';
    const { tieKey } = row;
    if (tieKey === undefined) return row.why;
    const tied = tiedOnEverythingText(t.format, tieOf(row));
    // A row with a tieKey but no `tied` flag is level with others and already ordered by hand; a
    // row with both is still open.
    if (!row.tied) return `${tied} — in the order you set`;
    // The lookup relies on tieClasses holding an entry for every tieKey in the group. While
    // nothing can be ordered, the plain text avoids asking for a decision.
    return canOrder ? `${tied} — ${TIE_CLASS_TEXTS[classes.get(tieKey)!]}` : 'tied — same record';
  }
  function move(row: TeamStandingsEntry, by: number) {
    const ids = tieOf(row).map(({ teamId }) => teamId);
    // With Red, Blue and Gold level, moving Blue by -1 gives Blue, Red, Gold. The complete list is
    // stored, not just the two that changed places; without a swapped list nothing is stored.
    const swapped = swapChainItems(ids, ids.indexOf(row.teamId), by);
    // Reached only from the buttons of a drawn row that has a tieKey, which is why group and
    // tieKey can be asserted here.
    if (swapped) store.team.setTieOrder(groupTieOrderPatch(t.format, group!, row.tieKey!, swapped));
  }

  // A tie classed as 'places' still gets its buttons but isn't marked as urgent.
  const isUrgent = ({ tied, tieKey }: TeamStandingsEntry) =>
    canOrder && tied === true && tieKey !== undefined && classes.get(tieKey) !== 'places';
  // The number is the line that matters: 1 when the table names the champion, otherwise the teams
  // each group sends on.
  const hasOpenTie = decide && hasResults && isOpenTieAt(group, noKnockout ? 1 : perGroup);
  const hasCutTie =
    !noKnockout && canOrder && rows.some(({ tied, tieKey }) => tied && classes.get(tieKey ?? '') === 'cut');
  return (
    <div className="bx-ttable">
      <table>
        <thead>
          <tr>
            <th scope="col">#</th>
            <th scope="col">Team</th>
            <th scope="col">W–L</th>
            <th scope="col" title="Boards won − boards lost">
              Board ±
            </th>
            <th scope="col" title="Battle points scored − conceded (from the board records)">
              Point ±
            </th>
            <th scope="col">Why</th>
          </tr>
        </thead>
        <tbody ref={body}>
          {rows.map((row) => {
            const { teamId, decidedBy } = row;
            // Null means no buttons. tieOf filters the same array and copies no row, so the first
            // and last of a tie can be found by comparing objects.
            const tie = canOrder && row.tieKey !== undefined ? tieOf(row) : null;
            // A place settled by hand or by team number gets no rule label in front; the text from
            // whyOf stands alone.
            const isRule =
              hasResults && decidedBy !== undefined && decidedBy !== 'tie_order' && decidedBy !== 'team_no';
            return (
              <tr key={teamId} data-glide={teamId} className={classNames(row.qualifies && 'bx-ttable__through')}>
                <td className="bx-ttable__rank">
                  {row.rank}
                  {row.qualifies && ' ✓'}
                </td>
                <td className="bx-ttable__team">
                  <EntryLabel t={t} id={teamId} regNo={regNo} />
                </td>
                <td className="bx-ttable__number">
                  {row.w}–{row.l}
                </td>
                <td className="bx-ttable__number">{signedNumber(row.boardDiff)}</td>
                <td className="bx-ttable__number">{row.pointDiff === null ? 'n/a' : signedNumber(row.pointDiff)}</td>
                <td className={classNames('bx-ttable__why', isUrgent(row) && 'bx-ttable__why--open')}>
                  <div>
                    <span>
                      {isRule && (
                        <>
                          <b title={RANK_KEY_LABELS[decidedBy].label}>{RANK_KEY_LABELS[decidedBy].abbr}</b> ·{' '}
                        </>
                      )}
                      {whyOf(row)}
                    </span>
                    {tie && (
                      <MoveButtons
                        name={entryName(t, teamId)}
                        upHint="Move up — your order for this tie"
                        downHint="Move down — your order for this tie"
                        isFirst={tie[0] === row}
                        isLast={tie.at(-1) === row}
                        onMove={(by) => move(row, by)}
                      />
                    )}
                  </div>
                </td>
              </tr>
            );
          })}
        </tbody>
      </table>
      {(hasOpenTie || hasCutTie) && <p style={warningTextStyle}>{tieWarning(hasOpenTie, noKnockout)}</p>}
      {cleared && (
        <Button type="button" variant="secondary" size="sm" onClick={() => store.team.setTieOrder(cleared)}>
          Clear your order
        </Button>
      )}
    </div>
  );
}

/**
 * Only one warning is shown. When both kinds of tie exist, the open one at the line is named, and
 * the cut between the brackets is mentioned only if it is the sole problem.
 */
function tieWarning(hasOpenTie: boolean, noKnockout: boolean): string {
  if (!hasOpenTie) {
    return '⚠ A tie decides who goes through (the brackets send more teams than the knockout holds) — decide it with ▲▼ before the knockout, or team number decides.';
  }
  return noKnockout
    ? '⚠ A tie for 1st — decide it with ▲▼ before the crown.'
    : '⚠ A tie straddles the qualifying line — decide it with ▲▼ before the knockout.';
}
