/*
 * Reads pasted lines into teams and adds them to the event in one go. The text is parsed again on
 * each render against the current event, so the preview follows both the typing and what other
 * laptops save. Lines that can't be read are listed with their error and skipped. On Add the same
 * text is parsed once more against the newest event, and the teams go in only if none of those
 * previewed has dropped out.
 */
import { useState } from 'react';
import type { EventState } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { useAskBeforeLeaving } from '../../../kit/hooks/useAskBeforeLeaving';
import { errorTextStyle, monoDigitsStyle, textInputStyle } from '../../../kit/style/styleTokens';
import type { NewTeam } from '../../store/actions/team/teamRoster';
import type { TournamentSession } from '../../store/deskStore';
import { teamLineFormat } from '../draft/parseTeamLine';
import { readTeamList, type PastedTeam } from '../draft/readTeamList';
import { TOO_LATE_TEXT } from '../draft/teamDraft';

/**
 * Names for the placeholder. A row holds six, so an example line is complete up to a size of 6.
 */
const PLAYERS = [
  ['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay'],
  ['Gil', 'Hal', 'Ida', 'Jon', 'Kim', 'Leo'],
];

/**
 * In the example, size counts the names on a line, captain included; the parser and the format
 * hint get the same number.
 */
type PasteTeamsDialogProps = { t: EventState; store: TournamentSession; size: number; onClose: () => void };

/** A list from a chat or a sheet becomes teams. */
export function PasteTeamsDialog({ t, store, size, onClose }: PasteTeamsDialogProps) {
  const [text, setText] = useState('');
  const [isAdding, setAdding] = useState(false);
  // Not kept in state: a stored result would go stale as soon as the event changes.
  const lines = readTeamList(t, text, size);
  const teams = teamsOf(lines);
  // Another laptop may have paired round 1 while this was open.
  const isTooLate = t.rounds.length > 0;
  // With 5 lines read and 3 of them teams, this is 2 and the footer says that 2 lines will be
  // skipped.
  const skipped = lines.length - teams.length;
  // For a size of 4 the first line becomes "Storm; *Ana; Ben; Cem; Dia".
  const example = ['Storm', 'Dragon Fist'].map((team, index) =>
    [team, `*${PLAYERS[index]![0]}`, ...PLAYERS[index]!.slice(1, size)].join('; '),
  );

  // Spaces and empty lines alone are nothing to lose, so they raise no question on closing.
  const hasText = text.trim() !== '';
  useAskBeforeLeaving(hasText);
  function closeFromOutside() {
    // For closing the dialog itself; the Cancel button calls onClose directly and doesn't ask.
    if (!hasText || window.confirm('Close this list? Its teams are not added yet.')) onClose();
  }
  /** Another laptop may have added some of them just now: then the list says so, and nothing is added yet. */
  async function add() {
    // Locks the text and the Add button during the wait, so what is added is the text in the
    // preview and a second press can't add it twice.
    setAdding(true);
    const event = await store.newestEvent();
    setAdding(false);
    // Here teams still comes from the render in which Add was pressed. If that showed 3 and one
    // has been saved elsewhere since, 2 are left and nothing is added; the dialog stays open for
    // another look.
    const stillNew = teamsOf(readTeamList(event, text, size));
    if (event.rounds.length > 0 || stillNew.length < teams.length) return;
    store.team.addTeams(stillNew);
    void store.sync();
    onClose();
  }

  return (
    <ModalDialog title="Paste a team list" width={760} onClose={closeFromOutside}>
      <div className="bx-stack">
        <p className="bx-hint">
          One line per team: <code>{teamLineFormat(size)}</code>. Put <strong>*</strong> before the captain. The reserve
          and the logo are optional. A player can carry a handle: <code>Ana @storm_ana</code>. Decks are added on each
          team card afterwards.
        </p>
        <textarea
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- opened to be typed into
          autoFocus
          rows={8}
          aria-label="One team per line"
          readOnly={isAdding}
          placeholder={example.join('\n')}
          value={text}
          style={{ ...textInputStyle, ...monoDigitsStyle, padding: '10px 13px', lineHeight: 1.5, resize: 'vertical' }}
          onChange={(event) => setText(event.target.value)}
        />
        {lines.length > 0 && (
          <ul className="bx-scroll-list bx-pasted" aria-label="Preview">
            {lines.map((line, index) => (
              <PastedLine key={index} {...line} />
            ))}
          </ul>
        )}
        <div className="bx-row bx-row--end">
          {isTooLate && <span style={errorTextStyle}>{TOO_LATE_TEXT}</span>}
          {!isTooLate && skipped > 0 && (
            <span style={errorTextStyle}>
              {skipped} line{skipped === 1 ? '' : 's'} will be skipped
            </span>
          )}
          <Button variant="ghost" onClick={onClose}>
            Cancel
          </Button>
          <Button disabled={isTooLate || isAdding || teams.length === 0} onClick={() => void add()}>
            Add {teams.length} team{teams.length === 1 ? '' : 's'}
          </Button>
        </div>
      </div>
    </ModalDialog>
  );
}

/**
 * Keeps the order of the lines and drops those with an error. flatMap also narrows the type, which
 * a plain filter on the key might not.
 */
const teamsOf = (lines: readonly PastedTeam[]) => lines.flatMap((line) => ('team' in line ? [line.team] : []));

function PastedLine(line: PastedTeam) {
  if ('error' in line) {
    return (
      <li>
        <span style={errorTextStyle}>✗</span> <code>{line.text}</code>{' '}
        <span style={errorTextStyle}>— {line.error}</span>
      </li>
    );
  }
  return (
    <li>
      <span style={{ color: 'var(--win)' }}>✓</span> <strong>{line.team.name}</strong> — {membersText(line.team)}
      {line.team.logoUrl && ' · logo'}
    </li>
  );
}

/**
 * Both captain and reserve are positions in members. Ana, Ben, Cem with captain 0 and reserve 2
 * gives "★Ana, Ben, (R) Cem". The captain is tested first, so the star wins if both point to the
 * same player.
 */
function membersText({ members, captain, reserve }: NewTeam): string {
  return members
    .map(({ name }, index) => (index === captain ? `★${name}` : index === reserve ? `(R) ${name}` : name))
    .join(', ');
}
