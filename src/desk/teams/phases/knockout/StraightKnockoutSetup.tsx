/*
 * Sets up and starts a knockout that has no phase before it. The active teams are put in
 * registration order or in a random one, and that one list of seeds feeds the bye count, the
 * preview, the question and the start itself. The random order lives in a small hook that draws
 * again when the teams change. Starting needs at least 2 seeds and a confirmed question; the
 * action state is shared with the series switch, which is held while a sync runs.
 */
import { useState } from 'react';
import { firstRoundPairings } from '../../../../engine/bracket/bracketSeedOrder';
import { shuffleFiveTimes } from '../../../../engine/bracket/shuffleFiveTimes';
import type { TeamEvent } from '../../../../engine/model/event';
import { registrationNumbers } from '../../../../engine/roster/registrationNumbers';
import { activeTeamIds } from '../../../../engine/team/teamGroups';
import { Button } from '../../../../kit/controls/Button';
import { Card } from '../../../../kit/layout/Card';
import { errorTextStyle } from '../../../../kit/style/styleTokens';
import { plural } from '../../../../shared/texts';
import type { TournamentSession } from '../../../store/deskStore';
import { StepTitle } from '../../../views/stepHead';
import { useSyncedAction } from '../../../views/useSyncedAction';
import { entryName } from '../../official/officialRoster';
import { ChipChoice } from '../ChipChoice';
import { NextStep } from '../NextStep';
import { START_KNOCKOUT_ALONE_TEXT } from '../phaseTexts';
import { PresentCount } from '../PresentCount';
import { finalSeriesNote } from './finalSeries';
import { FinalSeriesSwitch } from './FinalSeriesSwitch';
import { pairLines, SeedPreview } from './SeedPreview';

/**
 * The const assertion keeps the first items as literal types, so a picked value fits the seeding
 * state without a cast.
 */
const SEEDINGS = [
  ['registration', 'Desk-number order'],
  ['random', 'Random draw'],
] as const;

/** Before an event that is a knockout from the first match on. */
export function StraightKnockoutSetup({ t, store }: { t: TeamEvent; store: TournamentSession }) {
  const action = useSyncedAction();
  const [seeding, setSeeding] = useState<'registration' | 'random'>('registration');
  const regNo = registrationNumbers(t.players);
  // Sorting works on a copy. The non-null assertions rely on registrationNumbers having a number
  // for each active team, withdrawn or not being decided by activeTeamIds.
  const teams = activeTeamIds(t).toSorted((a, b) => regNo.get(a)! - regNo.get(b)!);
  // Called whichever seeding is chosen, as a hook must be. A draw therefore survives a switch to
  // desk-number order and back.
  const { order, drawAgain } = useRandomOrder(teams);
  const seeds = seeding === 'random' ? order : teams;
  // A bye is a pair without a second team: 3 teams make one pair and one bye.
  const byes = firstRoundPairings(seeds).filter(({ playerBId }) => playerBId === null).length;

  async function start() {
    // Built from the same seeds that go to the store below, so the order confirmed is the order
    // started.
    const pairs = pairLines(seeds, (id) => entryName(t, id));
    // A declined question returns false before anything is synced; otherwise the caller gets what
    // the action run returns.
    if (!window.confirm(`Start the ${seeds.length}-team knockout? The team list locks.\n\n${pairs}`)) return false;
    return action.run((options) => store.team.startStraightKnockout(seeds, options), START_KNOCKOUT_ALONE_TEXT);
  }

  return (
    <div className="bx-stack">
      <Card title={<StepTitle>Knockout · {plural(seeds.length, 'team')}</StepTitle>}>
        <div className="bx-stack">
          <p className="bx-hint">
            No groups: every team goes straight into a single-elimination bracket, first to {t.format.toWin} boards
            {finalSeriesNote(t)}. The two semifinal losers play for 3rd place.
            {seeds.length > 1 && byes === 1 && ' 1 bye goes to the top seed.'}
            {byes > 1 && ` ${byes} byes go to the top seeds.`}
          </p>
          <FinalSeriesSwitch t={t} store={store} isHeld={action.isBusy} />
          <ChipChoice label="Seeding" options={SEEDINGS} value={seeding} onPick={setSeeding}>
            {seeding === 'random' && (
              <Button variant="ghost" size="sm" onClick={drawAgain}>
                Draw again
              </Button>
            )}
          </ChipChoice>
          {seeds.length < 2 ? (
            <p style={errorTextStyle}>Add at least 2 teams on the Teams tab.</p>
          ) : (
            <SeedPreview t={t} seeds={seeds} labelOf={(id) => `S${seeds.indexOf(id) + 1}`} />
          )}
        </div>
      </Card>
      <NextStep
        note={<PresentCount t={t} />}
        action={action}
        label="Start knockout"
        isReady={seeds.length >= 2}
        onStart={start}
      />
    </div>
  );
}

/** One draw of these teams; other teams are drawn anew. */
function useRandomOrder(teams: string[]) {
  // The key holds the ids in their sorted order, so a team added, removed or renumbered to another
  // place makes a new key.
  const key = teams.join();
  // Order and key are stored together, which lets a later render tell whether the draw still
  // belongs to its teams.
  const draw = () => ({ key, order: shuffleFiveTimes(teams, Math.random) });
  const [drawn, setDrawn] = useState(draw);
  // Setting state while rendering makes React render this component again at once. The comparison
  // ends that loop: the new draw carries the current key.
  if (drawn.key !== key) setDrawn(draw());
  // In the pass that has just found an outdated draw, the state still holds the old order. Falling
  // back to the teams keeps departed ids out of the seeds and new ones in.
  return { order: drawn.key === key ? drawn.order : teams, drawAgain: () => setDrawn(draw()) };
}
