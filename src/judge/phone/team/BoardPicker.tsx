import { useState } from 'react';
import { repickCandidates } from '../../../engine/team/lineupRules';
import type { JudgeRoster } from '../../channel/judgeSnapshot';
import { CaptainScreen } from './CaptainScreen';

type BoardPickerProps = {
  team: string;
  logo?: string;
  roster: JudgeRoster;
  n: number;
  /** The players of the lineup's boards, in order; empty where nobody knows. */
  first: readonly string[];
  /** Who was picked for the boards since. */
  picks: readonly string[];
  initial?: string;
  onDone: (mid: string) => void;
  onCancel: () => void;
  onBack: () => void;
};

/** The long final's extra boards: a captain picks again, from those who have played. */
export function BoardPicker(props: BoardPickerProps) {
  const { team, logo, roster, n, first, picks, initial, onDone, onCancel, onBack } = props;
  // Where the phone can't tell who played, any member may: the final must go on.
  const played = first.every((mid) => mid)
    ? first
    : [...new Set([...first, ...roster.m.map(({ mid }) => mid)])].filter((mid) => mid);
  const candidates = repickCandidates(played, picks);
  const [picked, setPicked] = useState(() => candidates.find((mid) => mid === initial) ?? null);
  const nameOf = (mid: string) => roster.m.find((member) => member.mid === mid)?.name ?? '?';
  return (
    <CaptainScreen
      title={`Board ${n} · ${team}`}
      team={team}
      logo={logo}
      secret="pick"
      isComplete={picked !== null}
      onDone={() => picked && onDone(picked)}
      onCancel={onCancel}
      onBack={onBack}
    >
      <p className="kvt-captain__text">
        Only <b>{team}</b>'s captain should see this screen. Pick who plays board {n} — one of the 3 who played boards
        1–3. The reserve can't come in. Nobody plays more than twice.
      </p>
      <div className="bx-stack bx-stack--tight">
        {[...new Set(played)].map((mid) => (
          <button
            key={mid}
            type="button"
            className="kvt-pick"
            aria-pressed={mid === picked}
            disabled={!candidates.includes(mid)}
            onClick={() => setPicked(mid)}
          >
            {mid === picked && '✓ '}
            {nameOf(mid)}
            {mid === roster.cap && ' ★'}
            {first.includes(mid) && ` · board ${first.indexOf(mid) + 1}`}
            {!candidates.includes(mid) && ' · played twice'}
          </button>
        ))}
      </div>
    </CaptainScreen>
  );
}
