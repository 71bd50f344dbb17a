/*
 * Turns the standings of the first phase into knockout seeds and shows what still stands in the
 * way. Standings, ties and seeds are worked out from the event on each render. When the organizer
 * orders tied teams, the order is saved through the store and comes back as new standings and
 * seeds. An open tie or an invalid result blocks the start, while unfinished results only bring a
 * warning, here and again in the question before the start.
 */
import type { TeamEvent } from '../../../../engine/model/event';
import { isFirstPhaseComplete } from '../../../../engine/pairing/eventShape';
import { groupLetter } from '../../../../engine/team/groupLetter';
import { isTeamSwiss, qualifiersPerGroup } from '../../../../engine/team/teamGroups';
import { teamKnockoutSeeds } from '../../../../engine/team/teamKnockoutSeeds';
import { activeRows, teamStandings } from '../../../../engine/team/teamStandings';
import { tieAcross } from '../../../../engine/team/tieClasses';
import { Card } from '../../../../kit/layout/Card';
import { errorTextStyle, hintTextStyle, warningTextStyle } from '../../../../kit/style/styleTokens';
import { plural } from '../../../../shared/texts';
import type { TournamentSession } from '../../../store/deskStore';
import { StepTitle } from '../../../views/stepHead';
import { useSyncedAction } from '../../../views/useSyncedAction';
import { entryName, neverPlayed } from '../../official/officialRoster';
import { cutTieOrderPatch, groupTieOrderPatch } from '../../standings/tieOrder';
import { firstPhaseProgress } from '../firstPhaseProgress';
import { NextStep } from '../NextStep';
import { START_KNOCKOUT_ALONE_TEXT } from '../phaseTexts';
import { FinalSeriesSwitch } from './FinalSeriesSwitch';
import { firstPhaseTab, knockoutPlanText, lineTieText, unfinishedText } from './qualifyingTexts';
import { pairLines, SeedPreview } from './SeedPreview';
import { TieBox } from './TieBox';

/** Who has qualified, what only the organizer can decide, and the bracket that comes of it. */
export function KnockoutSetup({ t, store }: { t: TeamEvent; store: TournamentSession }) {
  const { format } = t;
  const action = useSyncedAction();
  const isSwiss = isTeamSwiss(t);
  const progress = firstPhaseProgress(t);
  const standings = teamStandings(t);
  const { seeds, cutTie, rematches } = teamKnockoutSeeds(t);
  // Until the first phase has a round, the ties, the seeds and the withdrawn teams stay hidden and
  // the start is shut.
  const hasStarted = progress.rounds.length > 0;

  // Places are counted over activeRows instead of being read from a row's rank, so the label
  // follows the position among those rows. The second of them in the second bracket reads B2, in a
  // Swiss #2.
  const places = new Map(
    standings.flatMap((group) =>
      activeRows(group).map(({ teamId }, index) => [
        teamId,
        isSwiss ? `#${index + 1}` : `${groupLetter(group.group)}${index + 1}`,
      ]),
    ),
  );
  // A team without a place gets an empty label, so the texts don't read "undefined".
  const labelOf = (id: string) => places.get(id) ?? '';
  const textOf = (id: string) => `${labelOf(id)} ${entryName(t, id)}`;

  // How many go through from each group; a tie matters below only when it lies across this line.
  const line = qualifiersPerGroup(t);
  // Looks for one tie per group and drops the groups without any. Ties already decided stay in the
  // list with open false, so their order can still be changed. The group's standings travel along
  // as "of", because saving an order needs them.
  const lineTies = standings.flatMap((group) => {
    const tie = tieAcross(group, line);
    return tie ? [{ ...tie, of: group }] : [];
  });
  // No tie at the cut gives undefined and a decided one gives true, so neither counts as open.
  const isCutOpen = cutTie?.decided === false;
  const unfinished = unfinishedText(t, progress);
  // Names the withdrawn teams that did take part; one that never played is left out, such as a
  // double entry dropped before round 1. Brackets get their letter in front, a Swiss has only one
  // table and needs none.
  const withdrawn = standings.flatMap(({ group, rows }) =>
    rows
      .filter(({ withdrawn: isOut, teamId }) => isOut && !neverPlayed(t, teamId))
      .map(({ teamId }) => (isSwiss ? entryName(t, teamId) : `${groupLetter(group)} · ${entryName(t, teamId)}`)),
  );
  // Either kind of tie holds up the start: one at a group's own line, or one across the knockout
  // cut between teams of different groups.
  const hasOpenTie = isCutOpen || lineTies.some((tie) => tie.open);
  // Unfinished results are missing here on purpose of the rule above: they warn but don't block.
  // At least two seeds are needed, or there would be no match to play.
  const canStart = hasStarted && progress.invalid.length === 0 && !hasOpenTie && seeds.length > 1;

  async function start() {
    // Stays falsy when nothing is unfinished, and the filter below then drops it, so the question
    // has no empty paragraph. Otherwise "not final" is put in capitals to stand out.
    const warning = unfinished && `⚠ ${unfinished.replace(' not final', ' NOT final')}`;
    const question = [`Start the ${seeds.length}-team knockout?`, warning, pairLines(seeds, textOf)];
    // Cancelling returns false before anything reaches the store.
    if (!window.confirm(question.filter(Boolean).join('\n\n'))) return false;
    // Sends the very seeds whose pairings the question listed, not a list worked out afresh after
    // the answer.
    return action.run((options) => store.team.startKnockout(seeds, options), START_KNOCKOUT_ALONE_TEXT);
  }

  return (
    <div className="bx-stack">
      <Card title={<StepTitle>{hasStarted ? `Knockout · ${plural(seeds.length, 'team')}` : 'Knockout'}</StepTitle>}>
        <div className="bx-stack">
          <p className="bx-hint">{knockoutPlanText(t)}</p>
          <FinalSeriesSwitch t={t} store={store} isHeld={action.isBusy} />
          {!hasStarted && <p style={errorTextStyle}>The {isSwiss ? 'Swiss' : 'round robin'} has not started.</p>}
          {hasStarted && unfinished && <p style={warningTextStyle}>⚠ {unfinished}</p>}
          {progress.invalid.length > 0 && (
            <p style={errorTextStyle}>
              {plural(
                progress.invalid.length,
                `${isSwiss ? 'Swiss' : 'group'} result is`,
                `${isSwiss ? 'Swiss' : 'group'} results are`,
              )}{' '}
              invalid — fix them on the {firstPhaseTab(t)} tab first.
            </p>
          )}
          {hasStarted && (
            <>
              {lineTies.map(({ of, ...tie }) => (
                <TieBox
                  key={tie.key}
                  t={t}
                  isOpen={tie.open}
                  ids={tie.rows.map((row) => row.teamId)}
                  labelOf={labelOf}
                  goesThrough={(id) => tie.rows.some((row) => row.teamId === id && row.qualifies)}
                  onOrder={(ids) => store.team.setTieOrder(groupTieOrderPatch(format, of, tie.key, ids))}
                >
                  {lineTieText(t, { ...tie, group: of.group }, isFirstPhaseComplete(t))}
                </TieBox>
              ))}
              {cutTie && (
                <TieBox
                  t={t}
                  isOpen={isCutOpen}
                  ids={cutTie.ids}
                  labelOf={labelOf}
                  goesThrough={(id) => seeds.includes(id)}
                  onOrder={(ids) => store.team.setTieOrder(cutTieOrderPatch(format, cutTie.key, ids))}
                >
                  {isCutOpen
                    ? `Tied across the knockout cut (${cutTie.ids.filter((id) => !seeds.includes(id)).length} of them miss out): same place in their group, win %, board difference and point difference. TO decides — put them in order with ▲▼.`
                    : 'The knockout cut was decided by the TO (▲▼ to change it).'}
                </TieBox>
              )}
              {rematches.length > 0 && (
                <p style={warningTextStyle}>
                  ⚠ Group rematch in round 1 (the seeding could not avoid it):{' '}
                  {rematches.map(([a, b]) => `${textOf(a)} vs ${textOf(b)}`).join(' · ')}
                </p>
              )}
              {withdrawn.length > 0 && (
                <p style={hintTextStyle}>
                  Withdrawn — never qualify (the next team in their {isSwiss ? 'table' : 'group'} moves up):{' '}
                  {withdrawn.join(', ')}
                </p>
              )}
              <SeedPreview t={t} seeds={seeds} labelOf={labelOf} />
            </>
          )}
        </div>
      </Card>
      <NextStep
        note={hasStarted && (hasOpenTie ? 'Tied teams wait for your order.' : (unfinished ?? 'Every result is in.'))}
        action={action}
        label="Start knockout"
        isReady={canStart}
        onStart={start}
      />
    </div>
  );
}
