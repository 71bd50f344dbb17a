/*
 * Lets the organizer choose between Best of 3 and Best of 5 for the final of a three-player team
 * event with a knockout. The current choice is read from the format, and a lock replaces the
 * switch with a line of text. A press asks first, then goes through the synced action, whose
 * refusal appears underneath.
 */
import type { TeamEvent } from '../../../../engine/model/event';
import { isFinalBestOf5 } from '../../../../engine/team/boardRules';
import { mutedTextStyle } from '../../../../kit/style/styleTokens';
import type { TournamentSession } from '../../../store/deskStore';
import { Refusal } from '../../../views/Refusal';
import { useSyncedAction } from '../../../views/useSyncedAction';
import { ChipChoice } from '../ChipChoice';
import { finalSeriesLock, finalSeriesQuestion } from './finalSeries';

/**
 * The const assertion keeps the values as the literals 3 and 5, which is what pick accepts.
 */
const OPTIONS = [
  [3, 'Best of 3'],
  [5, 'Best of 5'],
] as const;

const ALONE_TEXT = "Couldn't sync with the other desks.\n\nChange the final's series from THIS laptop anyway?";

type FinalSeriesSwitchProps = {
  t: TeamEvent;
  store: TournamentSession;
  /** The knockout is being started or advanced: the store would refuse a press, and this view may be gone by then. */
  isHeld: boolean;
};

/** How long the final of a 3v3 event is, until it starts. */
export function FinalSeriesSwitch({ t, store, isHeld }: FinalSeriesSwitchProps) {
  const { isBusy, refusal, run } = useSyncedAction();
  // Has to stay below the hook call, because React needs the same hooks on every render.
  if (t.format.teamSize !== 3 || t.phases?.ko === false) return null;

  const current = isFinalBestOf5(t.format) ? 5 : 3;
  // A lock is the reason as text and is shown in brackets; a falsy one leaves the switch open.
  const lock = finalSeriesLock(t, store.championId !== null);
  if (lock) {
    return (
      <p style={mutedTextStyle}>
        Final: Best of {current}
        {current === 5 && ' (first to 3 boards)'} — locked ({lock}).
      </p>
    );
  }

  function pick(series: 3 | 5) {
    const question = finalSeriesQuestion(series, store.judges.getHubStatus());
    // The promise is not awaited: progress and refusal come back through the hook's state.
    if (window.confirm(question)) void run((options) => store.team.setFinalBo(series, options), ALONE_TEXT);
  }

  return (
    <div className="bx-stack bx-stack--tight">
      <ChipChoice label="Final" options={OPTIONS} value={current} disabled={isBusy || isHeld} onPick={pick}>
        {isBusy && <span style={mutedTextStyle}>Syncing every desk…</span>}
      </ChipChoice>
      <p className="bx-hint">
        Best of 5 = first to 3 boards (3–0, 3–1, 3–2). Boards 4 and 5: each captain picks again from their 3 players —
        the reserve can't come in, nobody plays more than twice.
      </p>
      <Refusal text={refusal} />
    </div>
  );
}
