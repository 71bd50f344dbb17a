/*
 * A select for one member of a team, in which the current value keeps an option even when the
 * member is no longer offered or has left the team.
 */
import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import { SelectField } from '../../../kit/fields/SelectField';

type MemberSelectProps = {
  t: EventState;
  teamId: string | null;
  /** Member id, or "" for nobody. */
  value: string;
  onChange: (mid: string) => void;
  /** The members to choose from; the whole team without it. */
  among?: readonly string[] | null;
  nobody: string;
  label: string;
};

export function MemberSelect({ t, teamId, value, onChange, among, nobody, label }: MemberSelectProps) {
  const members = (teamId && findTeam(t, teamId)?.members) || [];
  // The current value passes even if it is not in among. Otherwise a choice made earlier would
  // drop out of the list as soon as the candidates change. A null or missing among lets the whole
  // team through.
  const choices = members.filter(({ mid }) => !among || mid === value || among.includes(mid));
  return (
    <SelectField aria-label={label} value={value} onChange={(event) => onChange(event.target.value)}>
      <option value="">{nobody}</option>
      {choices.map(({ mid, name }) => (
        <option key={mid} value={mid}>
          {name}
        </option>
      ))}
      {value && !choices.some(({ mid }) => mid === value) && <option value={value}>— (no longer in the team)</option>}
    </SelectField>
  );
}
