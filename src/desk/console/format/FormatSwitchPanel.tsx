/*
 * Shows the event's present format in a card and, once opened, lets it be switched to another solo
 * format or turned into a team event. What is shown is derived from `t` on each render, while the
 * picker edits a separate `choice` that reaches no action until the apply button is pressed. A
 * choice with a team size goes through `applyTeams`, the others through `applySolo` and
 * `switchSolo`. An empty answer from an action means it was done, and other answers are shown as
 * an error, except 'sync-failed' on the solo path, which leads to a question and a forced retry.
 */
import { useState } from 'react';
import { eliminationMode } from '../../../engine/bracket/eliminationMode';
import type { EventState, TeamSize } from '../../../engine/model/event';
import {
  ENTRY_TYPE_INFO,
  FORMAT_LABELS,
  formatKey,
  formatLabel,
  parseFormatKey,
  type FormatKey,
} from '../../../engine/presets/formatChoices';
import { formatShape, isSoloShape } from '../../../engine/presets/soloDefaults';
import { isRoundRobinGroups } from '../../../engine/standings/roundRobinGroups';
import { teamSizeLabel } from '../../../engine/team/teamSizeLabel';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { errorTextStyle } from '../../../kit/style/styleTokens';
import { formatLabelInSentence } from '../../../shared/texts';
import type { BracketActions, SoloPhaseActions, SwitchResult } from '../../store/actions/solo/formatSwitches';
import type { TeamEventActions } from '../../store/actions/team/teamEventActions';
import { FormatPicker, type FormatChoice } from './FormatPicker';

const HAS_ROSTER = 'Only while the roster is empty — a solo entry cannot become a team.';

type FormatSwitchPanelProps = {
  t: EventState;
  rosterEmpty: boolean;
  setShape: BracketActions['setShape'];
  setRoundRobin: SoloPhaseActions['setRoundRobin'];
  teams: {
    convertToTeams: TeamEventActions['convertToTeams'];
    setPhases: TeamEventActions['setPhases'];
    onConverted: () => void;
  };
};

/** The event's format, and the way to another one while nothing is paired. */
export function FormatSwitchPanel({ t, rosterEmpty, setShape, setRoundRobin, teams }: FormatSwitchPanelProps) {
  const current = currentFormat(t);
  const start: FormatChoice = { who: 'solo', ...parseFormatKey(current.key) };
  const [open, setOpen] = useState(false);
  const [choice, setChoice] = useState(start);
  const [error, setError] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);

  const { who, phase1, phase2 } = choice;
  const { teamSize } = ENTRY_TYPE_INFO[who];
  const chosenKey = formatKey(phase1, phase2);
  // A Swiss event with a double elimination cut shares the key 'swiss' with the single elimination
  // one. Picking 'swiss' there is a real change, so it must not count as unchanged and disable the
  // button.
  const isUnchanged = chosenKey === current.key && !current.doubleCut;

  // Opening and cancelling both go back to the format the event has now, so an abandoned pick or
  // an old error doesn't show up again.
  function toggle() {
    setOpen(!open);
    setChoice(start);
    setError(null);
  }

  // Answers null when the switch went through, otherwise the first refusal. Round robin is turned
  // on and off by `setRoundRobin`, the other solo formats are set by `setShape`.
  async function switchSolo(force: boolean): Promise<SwitchResult> {
    const toGroups = phase1 === 'groups';
    if (toGroups) return setRoundRobin(true, { force, ko: phase2 === 'se' });
    // Leaving round robin comes first, and `setShape` runs only if that wasn't refused. From
    // groups to 'swiss' that makes two calls, from 'single' to 'swiss' just one.
    const refusal = isRoundRobinGroups(t) ? await setRoundRobin(false, { force }) : null;
    return refusal ?? (isSoloShape(chosenKey) ? setShape(chosenKey, { force }) : null);
  }

  // With `force` the same switch is sent again after a failed sync. If the forced try also answers
  // 'sync-failed', the question is asked once more.
  async function applySolo(force = false): Promise<void> {
    setError(null);
    setBusy(true);
    const result = await switchSolo(force).finally(() => setBusy(false));
    if (result !== 'sync-failed') {
      setError(result);
      // Null closes the panel; a refusal keeps it open, because the error is drawn inside it.
      setOpen(result !== null);
      return;
    }
    const question =
      "Couldn't sync with the other desks.\n\nChange the format from THIS laptop anyway?\n\nIf another desk has already paired round 1, that round stands and this change is dropped once the desks sync.";
    // Declining leaves the panel open with the choice intact and no error, ready for another try.
    if (window.confirm(question)) await applySolo(true);
  }

  // Asks before anything is sent. The conversion must succeed before phases are set or
  // `onConverted` is called; a refusal ends here with its text in the panel.
  async function applyTeams(size: TeamSize) {
    setError(null);
    const label = formatLabelInSentence(formatLabel(phase1, phase2));
    if (!window.confirm(`Make “${t.name}” a ${teamSizeLabel(size)} team event (${label})?`)) return;
    setBusy(true);
    const result = await teams.convertToTeams({ koOnly: phase1 === 'single', size }).finally(() => setBusy(false));
    if (result) {
      setError(result);
      return;
    }
    // Phases are set only for formats that differ from what the conversion gives by itself; for
    // the others `teamPhases` answers null.
    const phases = teamPhases(chosenKey);
    if (phases) teams.setPhases(phases);
    teams.onConverted();
  }

  const applyLabel = teamSize
    ? `Make it ${teamSizeLabel(teamSize)} teams`
    : `Use ${formatLabelInSentence(FORMAT_LABELS[chosenKey])}`;
  return (
    <Card>
      <div className="bx-row bx-row--apart">
        <span>
          <strong>Format:</strong> {current.label}{' '}
          <span style={{ color: 'var(--text-quiet)' }}>· {current.detail}</span>
        </span>
        <Button variant={open ? 'ghost' : 'secondary'} size="sm" aria-expanded={open} onClick={toggle}>
          {open ? 'Cancel' : 'Change'}
        </Button>
      </div>
      {open && (
        <div className="bx-stack" style={{ marginTop: 'var(--space-4)' }}>
          <FormatPicker {...choice} onChange={setChoice} whyNoTeams={rosterEmpty ? undefined : HAS_ROSTER} />
          {current.doubleCut && !teamSize && chosenKey === 'swiss' && (
            <p className="bx-hint">
              This event’s top cut is double elimination. Applying this makes it single elimination, the cut size kept.
            </p>
          )}
          {error && (
            <p role="alert" style={errorTextStyle}>
              {error}
            </p>
          )}
          <div className="bx-row bx-row--end">
            <Button
              disabled={busy || (!teamSize && isUnchanged)}
              onClick={() => void (teamSize ? applyTeams(teamSize) : applySolo())}
            >
              {busy ? 'Syncing every desk…' : applyLabel}
            </Button>
          </div>
        </div>
      )}
    </Card>
  );
}

/**
 * Turns the event's state into a format key plus the texts for the card. Round robin is tested
 * first, since it is read from the event as a whole and `formatShape` sees only the configuration.
 */
function currentFormat(event: EventState) {
  const { config, phases } = event;
  const { topCut } = config;
  if (isRoundRobinGroups(event)) {
    const key: FormatKey = phases?.ko ? 'groups' : 'groups_only';
    const brackets = phases?.brackets ?? 1;
    // The cut is named only when a knockout follows. Two brackets with a knockout and a top cut of
    // 8 read "2 brackets, top 8"; without the knockout the same event reads "2 brackets".
    const cut = key === 'groups' && topCut > 0 ? `, top ${topCut}` : '';
    const detail = `${brackets > 1 ? `${brackets} brackets` : 'one bracket'}${cut}`;
    return { key, doubleCut: false, label: FORMAT_LABELS[key], detail };
  }
  const key = formatShape(config);
  const doubleCut = key === 'swiss' && eliminationMode(config) === 'double';
  const details = {
    swiss: config.autoTopCut ? 'cut from turnout' : `Top ${topCut}`,
    swiss_only: 'no cut',
    single: 'no Swiss rounds',
    double: 'no Swiss rounds',
  };
  // The double elimination cut has no format key of its own, so its label is written here instead
  // of coming from `FORMAT_LABELS`.
  const label = doubleCut ? 'Swiss rounds → double elimination' : FORMAT_LABELS[key];
  return { key, doubleCut, label, detail: details[key] };
}

/** A round robin with a knockout, and a plain knockout, are what a team event is without phases. */
function teamPhases(key: FormatKey) {
  // 'swiss' gives Swiss rounds with a knockout, 'swiss_only' the same rounds without one.
  if (key === 'swiss' || key === 'swiss_only') return { first: 'swiss' as const, ko: key === 'swiss' };
  return key === 'groups_only' ? { first: 'rr' as const, ko: false } : null;
}
