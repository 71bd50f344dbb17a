/*
 * Shows the round chips and the team search above the matches. Both values live in the board view,
 * so this component only passes changes on. The chips are built from the rounds that exist, which
 * means a round appears here as soon as it is paired.
 */
import { TextField } from '../../../kit/fields/TextField';
import { ChipChoice } from './ChipChoice';
import type { FirstPhaseProgress } from './firstPhaseProgress';
import type { BoardView } from './useBoardView';

/** Which round is shown, and which team is looked for in it. */
export function RoundPicker({ view, rounds }: { view: BoardView; rounds: FirstPhaseProgress['rounds'] }) {
  return (
    <div className="bx-phase__picker">
      <ChipChoice
        label="Show round"
        reads
        options={rounds.map(({ roundNumber }) => [roundNumber, String(roundNumber)] as const)}
        value={view.shownRound}
        onPick={view.showRound}
      />
      <TextField
        type="search"
        aria-label="Find a team"
        placeholder="Find a team…"
        value={view.search}
        onChange={(event) => view.setSearch(event.target.value)}
      />
    </div>
  );
}
