/*
 * Shows the matches of one entry in an overlay: a head with desk number and name, a summary line,
 * then one row per match. The rows come from playerHistory and the win and loss counts are taken
 * from them, while points and Buchholz come from the standing that the caller passes in. The
 * result of a row picks its mark and colour, and two helpers turn the row into opponent and score
 * text. The component holds no state of its own, so the caller decides when it is shown and must
 * take it away on onClose.
 */
import { playerHistory, type PlayerHistoryRow } from '../../engine/bracket/playerHistory';
import type { EventState } from '../../engine/model/event';
import { findEntry } from '../../engine/model/findInEvent';
import { registrationNumbers } from '../../engine/roster/registrationNumbers';
import type { StandingsEntry } from '../../engine/standings/rankStandings';
import { Overlay } from '../../kit/dialogs/Overlay';
import { Badge } from '../../kit/layout/Badge';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import {
  capsLabelStyle,
  iconButtonStyle,
  monoDigitsStyle,
  mutedTextStyle,
  panelTitleStyle,
} from '../../kit/style/styleTokens';
import { formatTieValue } from './formatTieValue';

/**
 * The box itself scrolls, and its head sticks to the top of it. The head needs its own opaque
 * background, or the rows would show through as they pass beneath.
 */
const SHEET = `
.bx-history {
  display: flex; flex-direction: column; width: min(460px, 100%); max-height: calc(var(--screen-height) * 0.82); overflow-y: auto; overscroll-behavior: contain;
  border: 1px solid var(--line-strong); border-radius: var(--radius-lg); background: var(--surface-card);
  box-shadow: var(--shadow-lg); animation: bx-history-in 0.3s var(--ease-out);
}
@keyframes bx-history-in { from { opacity: 0; transform: translateY(8px) scale(0.96); } }
.bx-history__head {
  position: sticky; top: 0; display: flex; align-items: center; gap: var(--space-3); padding: var(--space-2) var(--space-2) var(--space-2) var(--space-4);
  border-bottom: 1px solid var(--line); background: var(--surface-card);
}
.bx-history__row {
  display: grid; grid-template-columns: 40px minmax(0, 1fr) auto; align-items: center; gap: var(--space-3);
  padding: 9px var(--space-4); border-bottom: 1px solid var(--line);
}
`;

/**
 * Keyed by the result type, so a new kind of result does not compile until it has a mark and a
 * colour here.
 */
const MARKS: Record<PlayerHistoryRow['result'], { mark: string; color: string }> = {
  win: { mark: 'W', color: 'var(--win)' },
  loss: { mark: 'L', color: 'var(--loss-300)' },
  draw: { mark: 'D', color: 'var(--text-2)' },
  bye: { mark: 'BYE', color: 'var(--accent-text)' },
  pending: { mark: '—', color: 'var(--text-quiet)' },
};

type MatchHistoryPopupProps = {
  tournament: EventState;
  playerId: string;
  /**
   * Without it the summary shows wins and losses alone, with no points and no Buchholz.
   */
  standing?: StandingsEntry;
  onClose: () => void;
};

/** Every match of one entry in this event, knockout included. */
export function MatchHistoryPopup({ tournament, playerId, standing, onClose }: MatchHistoryPopupProps) {
  injectStyleOnce('bx-history-style', SHEET);
  const history = playerHistory(tournament, playerId);
  // A bye counts as a win here, while draws and pending matches enter neither count. One loss and
  // one bye therefore read "1–1".
  const wins = history.filter(({ result }) => result === 'win' || result === 'bye').length;
  const losses = history.filter(({ result }) => result === 'loss').length;
  // An id that is not on the roster is shown as it stands, so the popup still has a heading and a
  // label.
  const name = findEntry(tournament, playerId)?.displayName ?? playerId;
  // The number is worked out from the whole player list, not from this entry alone; without one
  // the head leaves it out.
  const deskNumber = registrationNumbers(tournament.players).get(playerId);
  // Undefined both without a standing and without this tiebreaker. The summary tests for undefined
  // and not for truth, so that a Buchholz of 0 is still shown.
  const buchholz = standing?.tiebreakers.buchholz;

  return (
    <Overlay
      label={`Match history of ${name}`}
      layer={90}
      escapeCloses
      style={{ backdropFilter: 'blur(2px)' }}
      onClose={onClose}
    >
      <div className="bx-history">
        <div className="bx-history__head">
          {deskNumber !== undefined && (
            <span style={{ ...monoDigitsStyle, color: 'var(--accent-text)', fontWeight: 700 }}>#{deskNumber}</span>
          )}
          <h3
            style={{ ...panelTitleStyle, flex: 1, minWidth: 0, fontSize: 'var(--text-lg)', overflowWrap: 'anywhere' }}
          >
            {name}
          </h3>
          <button type="button" aria-label="Close" style={iconButtonStyle} onClick={onClose}>
            ×
          </button>
        </div>
        <p
          style={{
            display: 'flex',
            flexWrap: 'wrap',
            gap: 'var(--space-2)',
            margin: 0,
            padding: 'var(--space-3) var(--space-4)',
          }}
        >
          <Badge dot>Registered</Badge>
          <span style={monoDigitsStyle}>
            {wins}–{losses}
            {standing && ` · ${standing.standing.score} pts`}
            {buchholz !== undefined && ` · Buch ${formatTieValue(buchholz)}`}
          </span>
        </p>
        {history.length === 0 && (
          <p style={{ margin: 0, padding: 'var(--space-4)', color: 'var(--text-2)' }}>No matches played yet.</p>
        )}
        {history.map((row, index) => (
          <div key={index} className="bx-history__row">
            <b style={{ color: MARKS[row.result].color, fontFamily: 'var(--font-display)' }}>
              {MARKS[row.result].mark}
            </b>
            <div style={{ minWidth: 0 }}>
              <div style={capsLabelStyle}>{row.roundLabel}</div>
              <div style={{ overflowWrap: 'anywhere' }}>{opponentText(tournament, row)}</div>
            </div>
            <span style={{ ...monoDigitsStyle, fontWeight: 700 }}>{scoreText(row)}</span>
          </div>
        ))}
        <p style={{ ...mutedTextStyle, padding: 'var(--space-3) var(--space-4)' }}>
          Career stats across events arrive with admin-verified player accounts.
        </p>
      </div>
    </Overlay>
  );
}

function opponentText(event: EventState, { result, opponentId }: PlayerHistoryRow): string {
  if (result === 'bye') return 'Bye';
  // Either lookup can come up empty, for want of an opponent id or of a roster entry, and the name
  // then falls back to "Bye".
  return `vs ${(opponentId && findEntry(event, opponentId)?.displayName) || 'Bye'}`;
}

/**
 * The order of the tests matters: a bye has no score to show, and a walkover reads "W/O" whatever
 * its points or status. Otherwise an upcoming match shows a dot, and the rest show this entry's
 * points first, so a 4–1 defeat reads "1–4".
 */
function scoreText({ result, wo, status, pointsFor, pointsAgainst }: PlayerHistoryRow): string {
  if (result === 'bye') return '—';
  if (wo) return 'W/O';
  return status === 'upcoming' ? '·' : `${pointsFor}–${pointsAgainst}`;
}
