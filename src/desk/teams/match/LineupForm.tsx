/*
 * Edits the lineup of both sides in a local copy and hands it over only on Save. The copy starts
 * from the lineup that was on record when the form opened, and a later change from another device
 * shows up as a warning and leaves the copy alone. Before checking and saving, each side goes
 * through cutPicks, so the validity shown is that of the lists that would really be saved. Cancel
 * closes the form without calling onSave.
 */
import { useState } from 'react';
import type { Side } from '../../../engine/model/event';
import { isValidLineup, repickCandidates } from '../../../engine/team/lineupRules';
import type { MatchBoardRules } from '../../../engine/team/teamScoreLegality';
import { Button } from '../../../kit/controls/Button';
import { mutedTextStyle, subheadStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { jsonEqual } from '../../../shared/jsonEqual';
import { showForm } from './formFocus';
import type { LineupEditorProps } from './LineupEditor';
import { boardLabel, LineupLines } from './LineupLines';
import type { Lineup } from './lineupOfMatch';
import { MemberSelect } from './MemberSelect';
import { useUnsavedNotice } from '../../../kit/hooks/useUnsavedNotice';

/**
 * One shared object, because the form compares by identity to see whether anything was picked. A
 * fresh literal on each render would make an untouched form count as unsaved.
 */
const NOBODY: Lineup = { a: [], b: [] };

/** What is saved: the lineup, and the picks up to the first gap. */
function cutPicks(picks: readonly string[], { lineup, boards }: MatchBoardRules): string[] {
  // Only a gap after the lineup boards cuts the list. With lineup 3 and boards 5, ['x', 'y', 'z',
  // '', 'w'] has its gap at index 3 and becomes ['x', 'y', 'z']. In ['x', '', 'z'] the gap lies
  // inside the lineup, so it stays for isValidLineup to judge. No gap gives -1, and then the limit
  // is the number of boards.
  const end = picks.findIndex((mid, index) => index >= lineup && !mid);
  return picks.slice(0, end < 0 ? boards : end);
}

export function LineupForm({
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
  // Keeps the first value for as long as the form is mounted. It is the base for the unsaved check
  // and for noticing that another device has set a different lineup since.
  const [opened] = useState(lineup);
  const [picks, setPicks] = useState<Lineup>(opened ?? NOBODY);
  useUnsavedNotice(picks !== (opened ?? NOBODY), onUnsaved);
  const [cutA, cutB] = [cutPicks(picks.a, shape), cutPicks(picks.b, shape)];
  const isValid = isValidLineup(shape, cutA) && isValidLineup(shape, cutB);

  function pick(side: Side, index: number, mid: string) {
    // Fills skipped boards with '' so that the list has no holes: picking board 3 first gives ['',
    // '', mid]. The new list leaves the old state untouched.
    const list = Array.from({ length: Math.max(index + 1, picks[side].length) }, (_, at) => picks[side][at] ?? '');
    list[index] = mid;
    setPicks({ ...picks, [side]: list.slice(0, shape.boards) });
  }

  /** Everybody for a board of the lineup; for a pick, who has not played twice yet. */
  function choicesFor(side: Side, index: number): string[] | null {
    if (index < shape.lineup) return null;
    // Only the picks before this board count, so the choices for board 5 depend on board 4 but not
    // the other way round. An earlier pick that is changed afterwards is judged by isValidLineup.
    // Empty entries are dropped first, since '' stands for nobody.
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
      <h4 style={subheadStyle}>
        Lineup <span className="bx-tmatch__rule">— board order (the player left out is the reserve)</span>
      </h4>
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
      {lineup && !jsonEqual(opened, lineup) && (
        <div>
          <p style={warningTextStyle}>Meanwhile another device set this lineup. Saving replaces it:</p>
          <LineupLines t={t} m={m} shape={shape} lineup={lineup} />
        </div>
      )}
      {!isValid && (
        <p style={warningTextStyle}>
          Each side needs {shape.lineup} different players
          {shape.repick && '; a pick is one of them, nobody more than twice'}.
        </p>
      )}
      <div className="bx-tmatch__end bx-row bx-row--end">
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
