/*
 * Shows the lineup on record for one match and gives way to LineupForm while somebody edits it.
 * The lineup on record and a later one from a judge's phone both arrive as props, and neither is
 * copied into state here. LaterLineup shows the later one underneath, and its button hands both
 * lists to the same onSave that the form uses. Until that button is pressed, the later lineup
 * changes nothing here.
 */
import { useState } from 'react';
import type { EventState, Match, TeamNote } from '../../../engine/model/event';
import type { MatchBoardRules } from '../../../engine/team/teamScoreLegality';
import { Button } from '../../../kit/controls/Button';
import { mutedTextStyle, noticeBoxStyle, subheadStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { takeFocusBack } from './formFocus';
import { LineupForm } from './LineupForm';
import { LineupLines } from './LineupLines';
import { extendsLineup, type Lineup } from './lineupOfMatch';
import type { OnUnsaved } from '../../../kit/hooks/useUnsavedNotice';

export type LineupEditorProps = {
  t: EventState;
  m: Match;
  /** The board rules of the match. */
  shape: MatchBoardRules;
  lineup: Lineup | undefined;
  /** A different lineup that a judge's phone sent later. */
  reentry: TeamNote['reentry'];
  nameA: string;
  nameB: string;
  onSave: (a: string[], b: string[]) => void;
  onUnsaved: OnUnsaved;
};

/** Which member plays which board. For the desk only: the public feed never shows it. */
export function LineupEditor(props: LineupEditorProps) {
  const { t, m, shape, lineup, reentry, onSave } = props;
  // null means the form has not been open yet, so the button gets no ref callback when the dialog
  // first appears. After 'closed' the button mounts again with takeFocusBack as its ref. Starting
  // at 'closed' would run that callback as soon as the match is opened.
  const [form, setForm] = useState<'open' | 'closed' | null>(null);
  if (form === 'open') return <LineupForm {...props} onClose={() => setForm('closed')} />;
  return (
    <section className="bx-stack bx-stack--tight">
      <div className="bx-row bx-row--apart">
        <h4 style={subheadStyle}>
          Lineup <span className="bx-tmatch__rule">(desk only — never shown on the feed)</span>
        </h4>
        <Button type="button" variant="secondary" size="sm" ref={form && takeFocusBack} onClick={() => setForm('open')}>
          {lineup ? 'Change' : 'Set lineup'}
        </Button>
      </div>
      {lineup ? (
        <LineupLines t={t} m={m} shape={shape} lineup={lineup} />
      ) : (
        <p style={mutedTextStyle}>
          Not on record yet — the judge's phone sends it with Confirm result (each board names its players as it is
          played).
        </p>
      )}
      {reentry && <LaterLineup {...props} reentry={reentry} onTake={() => onSave(reentry.a, reentry.b)} />}
    </section>
  );
}

const warningBoxStyle = { ...noticeBoxStyle, border: '1px solid var(--draw)' };

type LaterLineupProps = LineupEditorProps & { reentry: NonNullable<TeamNote['reentry']>; onTake: () => void };

function LaterLineup({ t, m, shape, lineup, reentry, onTake }: LaterLineupProps) {
  // The later lineup counts as picks only if the rules allow a repick, a lineup is on record, and
  // the later one extends it. With three boards on record the list then starts at index 3, which
  // is board 4. Otherwise the whole later lineup is listed from board 1.
  const isPicks = shape.repick && lineup !== undefined && extendsLineup(lineup, reentry);
  return (
    <div className="bx-stack bx-stack--tight" style={isPicks ? noticeBoxStyle : warningBoxStyle}>
      {isPicks ? (
        <b>Picks for boards 4–5 from {reentry.by || 'the judge'}'s phone:</b>
      ) : (
        <p style={warningTextStyle}>
          ⚠ {reentry.by || 'A judge'} sent a DIFFERENT lineup (a take-over re-asked the captains). The one above stays —
          check with the captains.
        </p>
      )}
      <LineupLines t={t} m={m} shape={shape} lineup={reentry} from={isPicks ? lineup.a.length : 0} />
      <div>
        <Button type="button" variant="secondary" size="sm" onClick={onTake}>
          {isPicks ? 'Add these picks to the lineup' : 'Use this lineup instead'}
        </Button>
      </div>
    </div>
  );
}
