import { useSyncExternalStore } from 'react';
import type { EventState, Match, Stage } from '../../../engine/model/event';
import { findEntry, findTeamNote } from '../../../engine/model/findInEvent';
import {
  matchBoardRules,
  matchGamePoints,
  teamResultLegality,
  type MatchBoardRules,
} from '../../../engine/team/teamScoreLegality';
import { classNames } from '../../../kit/classNames';
import { injectStyleOnce } from '../../../kit/injectStyleOnce';
import type { TournamentSession } from '../../store/deskStore';
import { EntryLabel } from '../../views/EntryLabel';

const SHEET = `
.bx-tmrow {
  display: grid; grid-template-columns: minmax(0, 1fr) auto minmax(0, 1fr); align-items: center; gap: 4px var(--space-3);
  width: 100%; min-height: 56px; padding: var(--space-2) var(--space-3); border: 1px solid var(--line); border-radius: var(--radius-md);
  background: var(--surface-raised); color: var(--text-1); font-size: var(--text-base); line-height: 1.3; text-align: left; cursor: pointer;
}
.bx-tmrow--final { border-color: var(--line-strong); }
.bx-tmrow--live { border-color: var(--accent); }
.bx-tmrow--short { border-color: var(--draw); }
.bx-tmrow--invalid { border-color: var(--loss); }
.bx-tmrow--hit { box-shadow: 0 0 0 2px var(--accent); }
.bx-tmrow:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
@media (hover: hover) { .bx-tmrow:hover { background: var(--ink-500); } }
.bx-tmrow > :nth-child(1) { justify-self: end; text-align: right; }
.bx-tmrow__score { min-width: 52px; font-family: var(--font-display); font-size: var(--text-xl); font-weight: var(--weight-bold); font-variant-numeric: tabular-nums; text-align: center; white-space: nowrap; }
.bx-tmrow__score--open { color: var(--text-quiet); font-size: var(--text-sm); }
.bx-tmrow__notes { grid-column: 1 / -1; color: var(--text-quiet); font-size: var(--text-xs); text-align: center; overflow-wrap: anywhere; }
`;

type Note = { text: string; color?: string; bold?: true };

type TeamMatchButtonProps = {
  t: EventState;
  match: Match;
  regNo: ReadonlyMap<string, number>;
  /** For the judge of the match. */
  store: TournamentSession;
  /** Found by the search: ringed. */
  hit?: boolean;
  onOpen: () => void;
  stage?: Stage;
};

/** One match of a round; pressed, it opens. */
export function TeamMatchButton(props: TeamMatchButtonProps) {
  injectStyleOnce('bx-team-match-row-style', SHEET);
  const { t, match, regNo, store, hit = false, onOpen, stage = 'swiss' } = props;
  const { judges } = store;
  const judge = useSyncExternalStore(judges.subscribeMatchJudges, judges.getMatchJudges).get(match.id);
  const rules = matchBoardRules(t, match.id);
  const legality = teamResultLegality(rules, stage, t, match);
  const { a, b, winnerId } = matchGamePoints(t, match);
  const isFinal = match.status === 'final';
  const isUnplayed = match.status === 'upcoming' && a + b === 0;
  const look = legality === 'invalid' || legality === 'short' ? legality : match.status;

  return (
    <button
      type="button"
      className={classNames('bx-tmrow', `bx-tmrow--${look}`, hit && 'bx-tmrow--hit')}
      onClick={onOpen}
    >
      <EntryLabel t={t} id={match.playerAId} regNo={regNo} strong={isFinal && winnerId === match.playerAId} />
      <span className={classNames('bx-tmrow__score', isUnplayed && 'bx-tmrow__score--open')}>
        {match.isBye ? '' : match.wo ? 'W/O' : isUnplayed ? 'vs' : `${a}–${b}`}
      </span>
      {match.isBye ? (
        <span />
      ) : (
        <EntryLabel t={t} id={match.playerBId} regNo={regNo} strong={isFinal && winnerId === match.playerBId} />
      )}
      <span className="bx-tmrow__notes">
        {notesOf(t, match, rules, stage, match.claimedBy?.name ?? judge?.name).map(({ text, color, bold }, index) => (
          <span key={text}>
            {index > 0 && ' · '}
            <span style={{ color, fontWeight: bold && 700 }}>{text}</span>
          </span>
        ))}
      </span>
    </button>
  );
}

function notesOf(
  t: EventState,
  match: Match,
  rules: MatchBoardRules,
  stage: Stage,
  judgeName: string | undefined,
): Note[] {
  if (match.isBye) return [{ text: 'bye — straight through' }];
  if (match.wo) {
    const loserId = match.winnerId === match.playerAId ? match.playerBId : match.playerAId;
    const loser = findEntry(t, loserId ?? '')?.displayName ?? '—';
    return [{ text: `walkover · ${loser} withdrew — the win, no boards`, color: 'var(--loss-300)' }];
  }
  const { a, b } = matchGamePoints(t, match);
  const legality = teamResultLegality(rules, stage, t, match);
  const { forfeit, boards = {} } = findTeamNote(t, match.id) ?? {};
  const recorded = Object.keys(boards).length;
  const notes: (Note | false | undefined)[] = [
    match.status !== 'final' && { text: judgeName ? `📱 Judge: ${judgeName}` : 'No judge yet' },
    rules.repick && { text: 'best of 5', color: 'var(--accent)' },
    match.status === 'live' && { text: 'live', color: 'var(--accent)' },
    match.status === 'final' && { text: 'final' },
    recorded > 0 && { text: `${recorded} ${recorded === 1 ? 'board' : 'boards'} recorded` },
    forfeit && { text: `forfeit · ${forfeit.reason}`, color: 'var(--loss-300)' },
    legality === 'invalid' && { text: 'invalid — re-enter', color: 'var(--loss-300)', bold: true },
    legality === 'short' && { text: `${boardsAfter(a + b, rules.boards)} missing`, color: 'var(--draw)' },
    legality === 'ok' &&
      stage === 'swiss' &&
      !forfeit &&
      a + b < rules.boards && { text: `ended at ${Math.max(a, b)} — ${boardsAfter(a + b, rules.boards)} skipped` },
  ];
  return notes.filter((note) => note !== false && note !== undefined);
}

/** "board 5", "boards 4–5" */
function boardsAfter(played: number, boards: number): string {
  return played + 1 === boards ? `board ${boards}` : `boards ${played + 1}–${boards}`;
}
