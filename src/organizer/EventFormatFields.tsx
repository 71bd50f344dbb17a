/*
 * Offers selects for the first and second phase and joins both picks into the one format key that
 * the form stores. The key is split again at each render, so the selects hold no state of their
 * own. Kinds that are not ready stay in the list but can't be chosen.
 */
import {
  formatKey,
  hasSecondPhase,
  isFormatReady,
  isPhase1Ready,
  nearestReadyFormat,
  parseFormatKey,
  PHASE1_KINDS,
  PHASE1_LABELS,
  PHASE2_KINDS,
  PHASE2_LABELS,
  type EntryType,
  type Phase1Kind,
  type Phase2Kind,
} from '../engine/presets/formatChoices';
import { SelectField } from '../kit/fields/SelectField';
import { pickEventFormat, type BoardEventForm } from './boardEventForm';

type EventFormatFieldsProps = {
  /**
   * Decides which kinds are ready. A change of it calls no onChange; the stored format is just
   * fitted to it again by pickEventFormat at the next render.
   */
  who: EntryType;
  format: BoardEventForm['format'];
  disabled: boolean;
  onChange: (format: BoardEventForm['format']) => void;
};

/** Both phases of the event that a post will start. */
export function EventFormatFields({ who, format, disabled, onChange }: EventFormatFieldsProps) {
  const { phase1, phase2 } = parseFormatKey(pickEventFormat(who, format));

  // The second phase chosen so far may not be ready beside the new first one, so a ready pair is
  // looked up. Both phases are taken from that pair, not only the second.
  function pickFirst(kind: Phase1Kind) {
    const nearest = nearestReadyFormat(who, kind, phase2);
    onChange(formatKey(nearest.phase1, nearest.phase2));
  }

  return (
    <>
      <SelectField
        label="First phase"
        value={phase1}
        disabled={disabled}
        onChange={(event) => pickFirst(event.target.value as Phase1Kind)}
      >
        {PHASE1_KINDS.map((kind) => (
          <PhaseOption key={kind} value={kind} label={PHASE1_LABELS[kind]} ready={isPhase1Ready(who, kind)} />
        ))}
      </SelectField>
      {hasSecondPhase(phase1) && (
        <SelectField
          label="Second phase"
          value={phase2}
          disabled={disabled}
          onChange={(event) => onChange(formatKey(phase1, event.target.value as Phase2Kind))}
        >
          {PHASE2_KINDS.map((kind) => (
            <PhaseOption key={kind} value={kind} label={PHASE2_LABELS[kind]} ready={isFormatReady(who, phase1, kind)} />
          ))}
        </SelectField>
      )}
    </>
  );
}

/**
 * An option that isn't ready stays visible with a note: a label "Swiss" would read "Swiss — coming
 * soon".
 */
function PhaseOption({ value, label, ready }: { value: string; label: string; ready: boolean }) {
  return (
    <option value={value} disabled={!ready}>
      {ready ? label : `${label} — coming soon`}
    </option>
  );
}
