/*
 * Lets a team change its size, after a confirmation. The selected tab follows the size from the
 * parent, not the press, so it moves once the parent passes in the new size.
 */
import { useState } from 'react';
import { setTeamSize, whenFound } from '../../backend/teams/playerTeams';
import type { TeamSize } from '../../engine/model/event';
import { asTeamSize } from '../../engine/team/teamFormatPreset';
import { Tabs } from '../../kit/controls/Tabs';
import { TEAM_SIZE_TABS } from './MakeTeamForm';
import { teamRefusal } from './teamTexts';

type TeamSizeSwitchProps = { teamId: string; size: TeamSize; onChanged: (text: string, ok: boolean) => void };

export function TeamSizeSwitch({ teamId, size, onChanged }: TeamSizeSwitchProps) {
  const [isBusy, setBusy] = useState(false);

  async function change(next: TeamSize) {
    const question = `Make your team a ${next}v${next} team (${next} players + a reserve)?\n\nIt then signs up for ${next}v${next} events only.`;
    // The question comes last in this chain, so neither a press while busy nor one on the current
    // size opens a dialog: at size 3, pressing 3 does nothing.
    if (isBusy || next === size || !window.confirm(question)) return;
    setBusy(true);
    // Shared by the normal path and by `whenFound`, which may call it after the refusal was
    // reported; the parent then hears a failure first and a success later.
    const done = () => onChanged(`Your team is a ${next}v${next} team now.`, true);
    try {
      await setTeamSize(teamId, next);
      done();
    } catch (error) {
      onChanged(teamRefusal(error), false);
      whenFound(error, done);
    }
    setBusy(false);
  }

  return (
    <div className="bx-row">
      <span className="kvt-formnote" style={{ flex: 'none' }}>
        Team size
      </span>
      <Tabs items={TEAM_SIZE_TABS} value={String(size)} onChange={(id) => void change(asTeamSize(id))} />
    </div>
  );
}
