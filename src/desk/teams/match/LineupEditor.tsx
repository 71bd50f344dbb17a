import { useState } from 'react';
import type { EventState, Match, Side, TeamNote } from '../../../engine/model/event';
import { isValidLineup, repickCandidates } from '../../../engine/team/lineupRules';
import type { MatchBoardRules } from '../../../engine/team/teamScoreLegality';
import { Button } from '../../../kit/Button';
import { mutedTextStyle, noticeBoxStyle, subheadStyle, warningTextStyle } from '../../../kit/styleTokens';
import { showForm, takeFocusBack } from './formFocus';
import { extendsLineup, memberName, type Lineup } from './lineupOfMatch';
import { MemberSelect } from './MemberSelect';
import { useUnsavedNotice, type OnUnsaved } from './useUnsavedNotice';

type LineupEditorProps = {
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
  const [form, setForm] = useState<'open' | 'closed' | null>(null);
  if (form === 'open') return <LineupForm {...props} onClose={() => setForm('closed')} />;
  return (
    <section className="bx-stack bx-stack--tight">
      <div className="bx-row bx-row--apart">
        <h4 style={subheadStyle}>Lineup (desk only — never shown on the feed)</h4>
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

const boardLabel = (index: number, { lineup }: MatchBoardRules) =>
  index < lineup ? `Board ${index + 1}` : `Board ${index + 1} pick`;

type LineupLinesProps = Pick<LineupEditorProps, 't' | 'm' | 'shape'> & { lineup: Lineup; from?: number };

function LineupLines({ t, m, shape, lineup, from = 0 }: LineupLinesProps) {
  return (
    <ul className="bx-tmatch__lines">
      {Array.from({ length: Math.max(lineup.a.length, lineup.b.length) - from }, (_, offset) => {
        const index = from + offset;
        return (
          <li key={index}>
            <span style={{ color: 'var(--text-quiet)' }}>{boardLabel(index, shape)}:</span>{' '}
            {memberName(t, m.playerAId, lineup.a[index])} vs {memberName(t, m.playerBId, lineup.b[index])}
          </li>
        );
      })}
    </ul>
  );
}

const warningBoxStyle = { ...noticeBoxStyle, border: '1px solid var(--draw)' };

type LaterLineupProps = LineupEditorProps & { reentry: NonNullable<TeamNote['reentry']>; onTake: () => void };

function LaterLineup({ t, m, shape, lineup, reentry, onTake }: LaterLineupProps) {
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

/** What is saved: the lineup, and the picks up to the first gap. */
function cutPicks(picks: readonly string[], { lineup, boards }: MatchBoardRules): string[] {
  const end = picks.findIndex((mid, index) => index >= lineup && !mid);
  return picks.slice(0, end < 0 ? boards : end);
}

function LineupForm({
  t,
  m,
  shape,
  lineup,
  nameA,
  nameB,
  onSave,
  onUnsaved,
  onClose,
}: LineupEditorProps & { onClose: () => void }) {
  const [start] = useState<Lineup>(lineup ?? { a: [], b: [] });
  const [picks, setPicks] = useState(start);
  useUnsavedNotice(picks !== start, onUnsaved);
  const [cutA, cutB] = [cutPicks(picks.a, shape), cutPicks(picks.b, shape)];
  const isValid = isValidLineup(shape, cutA) && isValidLineup(shape, cutB);

  function pick(side: Side, index: number, mid: string) {
    const list = Array.from({ length: Math.max(index + 1, picks[side].length) }, (_, at) => picks[side][at] ?? '');
    list[index] = mid;
    setPicks({ ...picks, [side]: list.slice(0, shape.boards) });
  }

  /** Everybody for a board of the lineup; for a pick, who has not played twice yet. */
  function choicesFor(side: Side, index: number): string[] | null {
    if (index < shape.lineup) return null;
    return repickCandidates(
      picks[side].slice(0, shape.lineup).filter(Boolean),
      picks[side].slice(shape.lineup, index).filter(Boolean),
    );
  }

  const names = { a: nameA, b: nameB };
  const teamIds = { a: m.playerAId, b: m.playerBId };
  const select = (side: Side, index: number) => (
    <MemberSelect
      t={t}
      teamId={teamIds[side]}
      value={picks[side][index] ?? ''}
      among={choicesFor(side, index)}
      nobody="—"
      label={`${boardLabel(index, shape)}, ${names[side]}`}
      onChange={(mid) => pick(side, index, mid)}
    />
  );
  return (
    <section ref={showForm} tabIndex={-1} className="bx-tmatch__lineup bx-stack bx-stack--tight">
      <h4 style={subheadStyle}>Lineup — board order (the player left out is the reserve)</h4>
      <div className="bx-tmatch__pick bx-tmatch__pick--head">
        <span />
        <span>{nameA}</span>
        <span />
        <span>{nameB}</span>
      </div>
      {Array.from({ length: shape.boards }, (_, index) => (
        <div key={index} className="bx-tmatch__pick">
          <span className="bx-tmatch__label">
            {boardLabel(index, shape)}
            {index >= shape.lineup && <span style={{ color: 'var(--text-quiet)' }}> optional</span>}
          </span>
          {select('a', index)}
          <span className="bx-tmatch__vs">vs</span>
          {select('b', index)}
        </div>
      ))}
      {shape.repick && (
        <p style={mutedTextStyle}>
          Boards 4 and 5 (if the final gets there): each captain picks again from their 3 players — the reserve can't
          come in, nobody plays more than twice.
        </p>
      )}
      {!isValid && (
        <p style={warningTextStyle}>
          Each side needs {shape.lineup} different players
          {shape.repick && '; a pick is one of them, nobody more than twice'}.
        </p>
      )}
      <div className="bx-row bx-row--end">
        <Button type="button" variant="ghost" size="sm" onClick={onClose}>
          Cancel
        </Button>
        <Button
          type="button"
          size="sm"
          disabled={!isValid}
          title={`${nameA} and ${nameB}: one player per board`}
          onClick={() => {
            onSave(cutA, cutB);
            onClose();
          }}
        >
          Save lineup
        </Button>
      </div>
    </section>
  );
}
